/*
 * Manages the visual passports that keep a series of videos consistent, with their avatar pictures
 * and reference image. Writes answer with the whole passport, so a change to an avatar or the
 * image also brings back the current state of the rest. Pictures are read separately as bytes.
 * Avatars are addressed by passport and slot number together, not by their own id.
 */
import { encodePathSegment } from '../../path-segment';
import { filledTexts, MEDIA_PATIENCE, postForAnswer, readMediaBytes } from './media-request';

export type VideoTemplate = 'SHORT_DRAMA_REVERSAL' | 'WORKPLACE_RESTRAINED_DEMO';

/** What keeps the faces: the picture of the empty scene with texts, uploaded faces, or texts alone. */
export type ReferenceImageMode = 'MULTI_AVATAR_CAST' | 'SCENE_ENVIRONMENT' | 'TEXT_ONLY';

export interface CharacterAvatar {
  avatarMime?: null | string;
  /** What the service has read from the picture */
  characterDesc?: null | string;
  heightPx?: null | number;
  id: string;
  originalFilename: string;
  previewDataUrl?: null | string;
  roleLabel: string;
  slotNo: number;
  widthPx?: null | number;
}

/** The cast and the set of a series of videos */
export interface VisualPassport {
  characterAvatars: CharacterAvatar[];
  hasReferenceImage: boolean;
  id: string;
  passportName: string;
  protagonistPrompt: string;
  /** No form offers the character card. */
  referenceImageMode: 'PORTRAIT_CHARACTER_CARD' | ReferenceImageMode;
  sceneLightingPrompt?: null | string;
  supportingRolePrompt?: null | string;
  templateStyle: VideoTemplate;
}

export interface VisualPassportCreate {
  generateReferenceImageNow: boolean;
  passportName: string;
  productLineCode: string;
  protagonistPrompt: string;
  referenceImageMode: ReferenceImageMode;
  requestId: string;
  sceneLightingPrompt?: string;
  supportingRolePrompt?: string;
  templateStyle: VideoTemplate;
}

/**
 * Both prompts that are optional at creation are required here and go out unfiltered, so a field
 * that was cleared reaches the service as an empty text.
 */
export interface VisualPassportUpdate {
  passportName: string;
  protagonistPrompt: string;
  /**
   * Wider than at creation: a passport that already has PORTRAIT_CHARACTER_CARD can be saved with
   * its mode unchanged.
   */
  referenceImageMode: VisualPassport['referenceImageMode'];
  requestId: string;
  sceneLightingPrompt: string;
  supportingRolePrompt: string;
  templateStyle: VideoTemplate;
}

/**
 * Serves two kinds of upload: one picture in file, or several in files. The type does not enforce
 * the choice; uploadPassportAvatarsApi settles it in favour of files.
 */
export interface AvatarUpload {
  characterDesc?: string;
  /** One picture; with several it is left out. */
  file?: File;
  /** In the order of their places */
  files?: readonly File[];
  roleLabel?: string;
  roleLabel1?: string;
  roleLabel2?: string;
  roleLabel3?: string;
  slotNo?: number;
}

const passportPath = (id: string) => `visual-passports/${encodePathSegment(id)}`;
const avatarPath = (id: string, slotNo: number) =>
  `${passportPath(id)}/avatars/${encodePathSegment(slotNo)}`;

export function createVisualPassportApi(passport: VisualPassportCreate): Promise<VisualPassport> {
  const { long, standard } = MEDIA_PATIENCE;
  // Drawing the image within the same request raises the wait from 35 s to 95 s.
  const patience = passport.generateReferenceImageNow ? long : standard;
  return postForAnswer('visual-passports', passport, patience);
}

export function updateVisualPassportApi(
  passportId: string,
  passport: VisualPassportUpdate,
): Promise<VisualPassport> {
  // An update is a POST to the passport's own path; the longer paths below it stand for single
  // commands.
  return postForAnswer(passportPath(passportId), passport);
}

export function uploadPassportAvatarsApi(
  passportId: string,
  upload: AvatarUpload,
): Promise<VisualPassport> {
  // The default makes a missing list and an empty one alike, so the length test below covers both.
  const { file, files = [], slotNo, ...texts } = upload;
  const { characterDesc, roleLabel, roleLabel1, roleLabel2, roleLabel3 } = texts;
  const form = new FormData();
  // Compared with undefined rather than tested for truth, so that a slot number of 0 would still
  // be sent.
  if (slotNo !== undefined) form.append('slotNo', String(slotNo));
  const named = { roleLabel, roleLabel1, roleLabel2, roleLabel3, characterDesc };
  // Labels left empty add no field, so labels 1 and 3 can arrive without label 2; the field names
  // keep them apart.
  Object.entries(filledTexts(named)).forEach(([name, text]) => form.append(name, text));
  // All pictures share the field name files, and FormData keeps the order of appending, so the
  // array order is what carries their places.
  if (files.length > 0) files.forEach((picture) => form.append('files', picture));
  else if (file) form.append('file', file);
  return postForAnswer(`${passportPath(passportId)}/avatars`, form, MEDIA_PATIENCE.long);
}

export function getPassportAvatarApi(passportId: string, slotNo: number): Promise<ArrayBuffer> {
  return readMediaBytes(avatarPath(passportId, slotNo));
}

export function deletePassportAvatarApi(
  passportId: string,
  slotNo: number,
): Promise<VisualPassport> {
  // Removal is a POST to a command path, not an HTTP DELETE, and answers with the remaining
  // passport.
  return postForAnswer(`${avatarPath(passportId, slotNo)}/delete`);
}

/** A picture of the scene without people */
export function generatePassportReferenceImageApi(passportId: string): Promise<VisualPassport> {
  // The empty body is spelled out only to reach the timeout argument behind it.
  return postForAnswer(`${passportPath(passportId)}/reference-image`, {}, MEDIA_PATIENCE.long);
}

export function clearPassportReferenceImageApi(passportId: string): Promise<VisualPassport> {
  return postForAnswer(`${passportPath(passportId)}/clear-reference-image`);
}

export function getPassportReferenceImageApi(passportId: string): Promise<ArrayBuffer> {
  // Same path as for generating the image; only GET instead of POST tells reading from drawing.
  return readMediaBytes(`${passportPath(passportId)}/reference-image`);
}
