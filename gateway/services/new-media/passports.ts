/*
 * Keeps the visual passports of a tenant: the texts that describe a cast, its avatar pictures by
 * slot and one reference image. Every route finds the stored passport in the tenant's desk,
 * changes or reads it in place, and the JSON routes answer through passportAnswer, while the
 * pictures have routes of their own. Uploaded avatars are checked by checkedPicture, and reference
 * images are drawn by scenePicture. Several routes set referenceImageMode together with the
 * pictures, so a change to one of them has to consider the other.
 */
import type {
  VisualPassport,
  VisualPassportCreate,
  VisualPassportUpdate,
} from '../../../src/api/agent/new-media/passports';
import { invalid, notFound } from '../../core/error';
import type { Gateway, GatewayCall } from '../../core/types';
import { mediaPage, mediaRoot, mediaWriters } from './media-access';
import { passportAnswer } from './media-answers';
import { entryOf, mediaBook } from './media-book';
import type { StoredPassport } from './media-book';
import { checkedPicture, scenePicture } from './picture-file';

const passports = `${mediaRoot}/visual-passports`;
/**
 * Default descriptions for slots 1 to 3, read at slot number minus one. Slot 4 finds nothing here
 * and gets null.
 */
const LOOKS = ['短发，深蓝色工装，胸前有胸牌', '灰色夹克，戴细框眼镜', '浅色衬衫，袖口挽起'];

/** The casts and sets of series of videos, with their pictures */
export function registerPassports(gateway: Gateway): void {
  const book = gateway.part(mediaBook);

  // Returns the stored object itself, so what a route assigns to it is saved without a further
  // step.
  const passportOf = ({ params, tenantId }: Pick<GatewayCall, 'params' | 'tenantId'>) =>
    entryOf(book.deskOf(tenantId).passports, params.id);

  gateway.post<VisualPassportCreate, VisualPassport>(
    passports,
    ({ body, tenantId }) => {
      // The request id and the picture switch steer the call and must not end up as fields of the
      // stored passport.
      const { generateReferenceImageNow, requestId: _requestId, ...fields } = body;
      if (!fields.passportName || !fields.protagonistPrompt) {
        throw invalid({ passportName: '请填写护照名称与主角色。' }, '请填写护照名称与主角色。');
      }
      const desk = book.deskOf(tenantId);
      const stored: StoredPassport = { ...fields, avatars: [], id: crypto.randomUUID() };
      // The tint is the number of passports before this one is added, so neighbours differ in
      // colour: the first gets 0, the second 1.
      if (generateReferenceImageNow) stored.referenceImage = scenePicture(desk.passports.length);
      desk.passports.unshift(stored);
      return passportAnswer(stored);
    },
    mediaWriters,
  );

  gateway.post<VisualPassportUpdate, VisualPassport>(
    `${passports}/:id`,
    (call) => {
      const { requestId: _requestId, ...fields } = call.body;
      // Fields that were not sent keep their stored value.
      return passportAnswer(Object.assign(passportOf(call), fields));
    },
    mediaWriters,
  );

  gateway.post<Record<string, string>, VisualPassport>(
    `${passports}/:id/avatars`,
    async (call) => {
      const passport = passportOf(call);
      const { body } = call;
      // All files are checked before the first is stored, so one refused picture rejects the whole
      // upload and leaves the avatars untouched. The results keep the order of the files, which
      // the loop below relies on when it pairs them by index.
      const pictures = await Promise.all(
        [...call.files.values()].map((file) => checkedPicture(file)),
      );
      if (pictures.length === 0) throw invalid({ file: '请选择图片。' }, '请选择头像图片。');
      [...call.files.values()].forEach((file, at) => {
        // Without a slot in the request the files take 1, 2, 3 in their order. A slot that was
        // sent holds for each file of the call, so the last file is the one that stays.
        const slotNo = Number(body.slotNo ?? at + 1);
        const { mimeType, picture, ...size } = pictures[at] ?? {};
        if (!picture) return;
        // Taking the old avatar of the slot out first keeps slot numbers unique, so an upload to
        // slot 2 replaces what was there. Sorting keeps the list in slot order whatever the order
        // of uploads.
        passport.avatars = [
          ...passport.avatars.filter((avatar) => avatar.slotNo !== slotNo),
          {
            ...size,
            avatarMime: mimeType,
            characterDesc: body.characterDesc ?? LOOKS[slotNo - 1] ?? null,
            id: crypto.randomUUID(),
            originalFilename: file.name,
            picture,
            roleLabel: body.roleLabel ?? body[`roleLabel${slotNo}`] ?? `参演角色 #${slotNo}`,
            slotNo,
          },
        ].sort((one, other) => one.slotNo - other.slotNo);
      });
      // A single avatar leaves the mode as it was; the second one turns the passport into a cast.
      if (passport.avatars.length > 1) passport.referenceImageMode = 'MULTI_AVATAR_CAST';
      return passportAnswer(passport);
    },
    mediaWriters,
  );

  gateway.get(
    `${passports}/:id/avatars/:slotNo`,
    (call) => {
      const { avatars } = passportOf(call);
      // The path holds text, so the number is turned into text for the comparison: "1" finds slot
      // 1, "01" does not.
      const avatar = avatars.find(({ slotNo }) => String(slotNo) === call.params.slotNo);
      if (!avatar) throw notFound();
      return new Response(avatar.picture, { headers: { 'Content-Type': avatar.avatarMime ?? '' } });
    },
    mediaPage,
  );

  gateway.post<never, VisualPassport>(
    `${passports}/:id/avatars/:slotNo/delete`,
    (call) => {
      const passport = passportOf(call);
      // Deleting a slot that holds nothing is no error and answers with the passport as it is.
      passport.avatars = passport.avatars.filter(
        ({ slotNo }) => String(slotNo) !== call.params.slotNo,
      );
      return passportAnswer(passport);
    },
    mediaWriters,
  );

  gateway.post<never, VisualPassport>(
    `${passports}/:id/reference-image`,
    (call) => {
      const passport = passportOf(call);
      // Here the tint is the length of the name, so drawing again for an unchanged name gives the
      // same picture.
      passport.referenceImage = scenePicture(passport.passportName.length);
      passport.referenceImageMode = 'SCENE_ENVIRONMENT';
      return passportAnswer(passport);
    },
    mediaWriters,
  );

  gateway.post<never, VisualPassport>(
    `${passports}/:id/clear-reference-image`,
    (call) => {
      const passport = passportOf(call);
      // Picture and mode go together: a passport without its picture must not stay in a mode that
      // expects one.
      passport.referenceImage = undefined;
      passport.referenceImageMode = 'TEXT_ONLY';
      return passportAnswer(passport);
    },
    mediaWriters,
  );

  gateway.get(
    `${passports}/:id/reference-image`,
    (call) => {
      const { referenceImage } = passportOf(call);
      if (!referenceImage) throw notFound();
      // The type is fixed because scenePicture produces PNG files.
      return new Response(referenceImage, { headers: { 'Content-Type': 'image/png' } });
    },
    mediaPage,
  );
}
