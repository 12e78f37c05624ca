/*
 * Takes uploaded pictures and videos, serves their bytes and archives them. An upload is checked
 * by `factsOf` first; then its description goes into the desk's material list and its bytes into a
 * separate map under the same id. Archiving moves the description to another list and leaves the
 * map alone, so `knownMaterials`, which looks at the map, still accepts the id.
 */
import type { SourceMaterial } from '../../../src/api/agent/new-media/content';
import { isVideoFile, mostMegabytes } from '../../../src/api/agent/new-media/material-rules';
import { invalid, notFound } from '../../core/error';
import type { Gateway } from '../../core/types';
import { mediaPage, mediaRoot, mediaWriters } from './media-access';
import { dropEntry, entryOf, mediaBook, productLineOf } from './media-book';
import { checkedPicture } from './picture-file';
import { checkedVideo } from './video-file';

const materials = `${mediaRoot}/source-materials`;

/** Pictures and recordings that are cut into videos */
export function registerSourceMaterials(gateway: Gateway): void {
  const book = gateway.part(mediaBook);

  gateway.post<Record<string, string>, SourceMaterial>(
    materials,
    async ({ body, files, tenantId, user }) => {
      const desk = book.deskOf(tenantId);
      const file = files.get('file');
      if (!file) throw invalid({ file: '请选择文件。' }, '请选择要上传的图片或视频。');
      const { productLineName } = productLineOf(desk, body.productLineCode);
      // File, product line and contents are all checked before the desk is touched, so a refused
      // upload leaves neither an entry nor bytes behind. The bytes are split off here because
      // `facts` is spread into the answer.
      const { bytes, ...facts } = await factsOf(file);
      const id = crypto.randomUUID();
      const material: SourceMaterial = {
        ...facts,
        createdBy: user.name,
        description: body.description ?? null,
        fileSizeBytes: bytes.length,
        id,
        originalFilename: file.name,
        productLineName,
        title: body.title ?? file.name,
        usageRole: body.usageRole ?? 'PRODUCT_SHOWCASE',
      };
      // Put at the front, so the list runs from the newest upload to the oldest.
      desk.materials.unshift(material);
      desk.materialFiles.set(id, bytes);
      // The link to a brief is optional: with no id, or one that the desk does not have, the
      // upload still succeeds and no brief changes.
      const brief = desk.briefs.find((one) => one.id === body.topicBriefId);
      if (brief) brief.sourceMaterialIds = [...brief.sourceMaterialIds, id];
      return material;
    },
    mediaWriters,
  );

  gateway.get(
    `${materials}/:id/binary`,
    ({ params, tenantId }) => {
      const desk = book.deskOf(tenantId);
      const { id, mimeType } = entryOf(desk.materials, params.id);
      const file = desk.materialFiles.get(id);
      // A listed material without bytes in the map is answered like an unknown id.
      if (!file) throw notFound();
      return new Response(file, { headers: { 'Content-Type': mimeType } });
    },
    mediaPage,
  );

  // Packages keep what they were made of; the file stays for them.
  gateway.post<never, SourceMaterial>(
    `${materials}/:id/archive`,
    ({ params, tenantId }) => {
      const desk = book.deskOf(tenantId);
      const material = entryOf(desk.materials, params.id);
      // Once dropped from the offered list, the entry is no longer found by `entryOf`, so
      // archiving it a second time answers not found instead of adding a duplicate to the archive.
      dropEntry(desk.materials, material.id);
      desk.archivedMaterials.push(material);
      return material;
    },
    mediaWriters,
  );
}

/** What the name promises is checked in the bytes. */
async function factsOf(file: File) {
  // The size limit depends on the file and is handed to whichever check follows. Both branches
  // return the same fields, and a picture counts as lasting 0 seconds, so the upload handler need
  // not tell them apart.
  const megabytes = mostMegabytes(file);
  if (isVideoFile(file)) {
    const { bytes, mimeType, seconds } = await checkedVideo(file, { megabytes });
    return { bytes, durationSeconds: seconds, materialType: 'VIDEO' as const, mimeType };
  }
  const { picture, ...facts } = await checkedPicture(file, megabytes);
  return { ...facts, bytes: picture, durationSeconds: 0, materialType: 'IMAGE' as const };
}
