/*
 * Validates and writes replacements for a lead's masked contact values, and finds out whether an
 * unanswered write took effect. The callbacks of `leadContactWrite` share two versions:
 * `updatedAt` goes out with the next write, and `sent` is the one the last write started from.
 */
import {
  getLeadContactValuesApi,
  updateLeadContactValuesApi,
  type LeadContactValues,
} from '@/api/sales/lead-files';
import { fieldRule, type MobileFormOptions } from '@/components/mobile/form';
import { validateContactValues } from '@/records/sales';

interface LeadContactModel {
  email: string;
  mobile: string;
  purpose: string;
  replaceEmail: boolean;
  replaceMobile: boolean;
}

/** A value is written only when its box is ticked; empty, it clears the stored one. */
export function leadContactRules(model: LeadContactModel) {
  // Each value is validated alone with a filled-in purpose, so a fault of the other value or a
  // missing purpose does not show up at the wrong field.
  return {
    email: fieldRule(() =>
      model.replaceEmail ? validateContactValues('', model.email, '已填写') : '',
    ),
    mobile: fieldRule(() =>
      model.replaceMobile ? validateContactValues(model.mobile, '', '已填写') : '',
    ),
    purpose: fieldRule(() => {
      if (!model.replaceMobile && !model.replaceEmail) return '请至少选择一项要修改的联系方式。';
      const { length } = model.purpose.trim();
      if (length === 0) return '请写明使用目的和修改依据。';
      return length > 500 ? '使用目的和修改依据最多500字。' : '';
    }, true),
  };
}

/** Whether a value may be the one behind a mask, of which stars hide any part. */
export function fitsMask(mask: null | string | undefined, value: string): boolean {
  const bare = (text: string) => text.replace(/[\s()-]/g, '');
  const shown = bare(mask ?? '').split(/\*+/);
  const wanted = bare(value);
  // Without stars the whole value must match. A null mask becomes an empty text and so fits only
  // an empty value.
  if (shown.length === 1) return wanted === shown[0];
  const [first = '', last = ''] = [shown[0], shown.at(-1)];
  // Keeps the two visible ends from overlapping: `123` starts and ends like `12*23`, but has three
  // characters where four are shown.
  const covered = wanted.length >= first.length + last.length;
  return covered && wanted.startsWith(first) && wanted.endsWith(last);
}

export function leadContactWrite(options: {
  /** As the form shows them */
  contacts: LeadContactValues;
  leadId: string;
  model: LeadContactModel;
  onRead: (contacts: LeadContactValues) => void;
}): Pick<MobileFormOptions<LeadContactValues>, 'onConflict' | 'submit' | 'verify'> {
  const { leadId, model, onRead } = options;
  let { updatedAt } = options.contacts;
  let sent = updatedAt;

  const read = () => getLeadContactValuesApi(leadId);
  // Null stands for a box that is not ticked; a ticked, blank one gives an empty string.
  const valueOf = (text: string, replaced: boolean) => (replaced ? text.trim() : null);

  return {
    async onConflict() {
      const fresh = await read();
      // The next submit must go out with the version just read, or it would conflict again.
      ({ updatedAt } = fresh);
      onRead(fresh);
    },
    submit() {
      // Remembered before sending, so `verify` can tell whether the stored version has moved
      // since.
      sent = updatedAt;
      return updateLeadContactValuesApi(
        leadId,
        valueOf(model.mobile, model.replaceMobile),
        valueOf(model.email, model.replaceEmail),
        model.purpose.trim(),
        updatedAt,
      );
    },
    async verify() {
      const now = await read();
      onRead(now);
      // A colleague may have changed the values as well, or instead.
      const saved =
        now.updatedAt !== sent &&
        (!model.replaceMobile || fitsMask(now.mobileMask, model.mobile)) &&
        (!model.replaceEmail || fitsMask(now.emailMask, model.email));
      // Taken over even when the write was not saved, so that a new attempt starts from the
      // current version.
      ({ updatedAt } = now);
      return saved ? 'saved' : 'not-saved';
    },
  };
}
