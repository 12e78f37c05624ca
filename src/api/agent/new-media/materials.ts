/*
 * Uploads, reads and archives source materials over the shared media requests. An upload travels
 * as a multipart form and yields the stored record, reading yields raw bytes, and archiving leaves
 * its answer untyped.
 */
import { encodePathSegment } from '../../path-segment';
import type { SourceMaterial } from './content';
import {
  filledTexts,
  MEDIA_PATIENCE,
  postForAnswer,
  postToMedia,
  readMediaBytes,
} from './media-request';

export interface SourceMaterialUpload {
  description?: string;
  file: File;
  productLineCode: string;
  requestId: string;
  title?: string;
  topicBriefId?: string;
  usageRole: string;
}

const materialPath = (id: string) => `source-materials/${encodePathSegment(id)}`;

export function uploadSourceMaterialApi(upload: SourceMaterialUpload): Promise<SourceMaterial> {
  const { description, file, productLineCode, requestId, title, topicBriefId, usageRole } = upload;
  const form = new FormData();
  form.append('file', file);
  const texts = { requestId, productLineCode, usageRole, title, description, topicBriefId };
  // FormData would turn an undefined title into the text "undefined"; filledTexts drops it,
  // together with texts of blanks only, so such fields are absent from the form.
  Object.entries(filledTexts(texts)).forEach(([name, text]) => form.append(name, text));
  return postForAnswer('source-materials', form, MEDIA_PATIENCE.long);
}

export function getSourceMaterialBinaryApi(materialId: string): Promise<ArrayBuffer> {
  return readMediaBytes(`${materialPath(materialId)}/binary`, MEDIA_PATIENCE.long);
}

export function archiveSourceMaterialApi(materialId: string): Promise<unknown> {
  return postToMedia(`${materialPath(materialId)}/archive`);
}
