/*
 * Shows the integration guide and published forms of an inbound source, and publishes or revokes
 * such forms. A change of the source's id runs `open`, which clears the state, brings back what
 * was typed and reads anew. `publish` and `revoke` both go through `write`, which decides whether
 * a failure locks further writes. Such a lock ends when `check` has read the forms again or
 * another opening resets it. Reading and writing share one failure text and one set of turns.
 */
import { computed, reactive, ref, shallowRef, watch } from 'vue';

import { publicGatewayOrigin } from '@/api/public-request';
import type { InboundSource } from '@/api/sales/acquisition-records';
import {
  createInboundSourceFormApi,
  getInboundIntegrationGuideApi,
  listInboundSourceFormsApi,
  revokeInboundSourceFormApi,
} from '@/api/sales/inbound-forms';
import type { InboundIntegrationGuide, InboundSourceForm } from '@/api/sales/inbound-forms';
import { describeMarketingFailure } from '@/api/sales/marketing-rules';
import { definiteFailureStatus } from '@/api/failures/write-outcome';
import { ask } from '@/components/desktop/confirm';
import { useOnceShownLink } from '@/records/desktop/use-once-shown-link';
import { useStep } from '@/records/use-step';

export type SourceAccess = ReturnType<typeof useSourceAccess>;

const ENDS_TEXT = '持有旧链接的客户将不能继续提交或查询回执。';
/**
 * In milliseconds: 86,400,000.
 */
const DAY = 24 * 60 * 60 * 1000;

const emptyInput = () => ({
  consentNotice: '',
  formCode: '',
  noticeVersion: '1',
  title: '',
  validDays: 7,
});

/** The published forms of a source and its guide, read anew at each opening. */
export function useSourceAccess(source: () => InboundSource | undefined) {
  const guide = shallowRef<InboundIntegrationGuide>();
  const forms = shallowRef<readonly InboundSourceForm[]>([]);
  const link = ref('');
  const shownLink = useOnceShownLink('公开表单链接', () => link.value);
  /** Whose link it is */
  let linkedForm: InboundSourceForm | undefined;
  /** Whether the last write took effect is not known. */
  const doubtful = ref(false);
  /** The same where the published forms tell */
  const unanswered = ref(false);
  const checked = ref('');
  const input = reactive(emptyInput());
  /** The source for which something may be typed but not published */
  let typedFor = '';
  /** The same for those that were open before */
  const drafts = new Map<string, ReturnType<typeof emptyInput>>();
  const failure = ref('');
  const reading = useStep({ describe: describeMarketingFailure, failure });
  const writing = useStep({ describe: describeMarketingFailure, failure, turns: reading.turns });
  const { busy: saving } = writing;

  // Without a source both rights default to false. Each text must hold more than spaces.
  const publishable = computed(() => {
    const { enabled = false, manage = false } = source() ?? {};
    const filled = [input.formCode, input.title, input.consentNotice, input.noticeVersion];
    return enabled && manage && filled.every((text) => text.trim());
  });
  // An open outcome locks as well, since another write on top of it would start from a list that
  // may be out of date.
  const locked = computed(() => reading.busy.value || saving.value || doubtful.value);

  // `immediate` runs `open` right here, so all that it uses must be declared above this line. Only
  // the id is watched: a newer object of the same source does not open it again.
  watch(() => source()?.id, open, { immediate: true });

  return {
    check,
    checked,
    doubtful,
    failure,
    forms,
    guide,
    input,
    link,
    locked,
    publish,
    publishable,
    revoke,
    saving,
    shownLink,
    unanswered,
  };

  async function open() {
    reading.stop();
    saving.value = false;
    doubtful.value = false;
    unanswered.value = false;
    checked.value = '';
    guide.value = undefined;
    forms.value = [];
    link.value = '';
    const opened = source();
    // Closing leaves `input` and `typedFor` alone, so the same source finds its typed text again,
    // while link and forms are already gone.
    if (!opened) return;
    const [firstCode = ''] = opened.formCodes;
    // Going from A to B, A's input is stored as a draft, and B gets its own earlier draft or a
    // fresh form. The spread makes a copy, which is needed because the one `input` object is
    // overwritten next. B's draft is then deleted, as `input` now holds it.
    if (typedFor !== opened.id) {
      if (typedFor) drafts.set(typedFor, { ...input });
      const fresh = { ...emptyInput(), title: `${opened.name}需求登记` };
      Object.assign(input, drafts.get(opened.id) ?? fresh);
      drafts.delete(opened.id);
    }
    // A draft may name a code that the source no longer has. The first code takes its place, or an
    // empty text if there are none.
    if (!opened.formCodes.includes(input.formCode)) input.formCode = firstCode;
    typedFor = opened.id;
    await reading.start(async (isCurrent) => {
      const [manual, published] = await Promise.all([
        getInboundIntegrationGuideApi(opened.id),
        listInboundSourceFormsApi(opened.id),
      ]);
      if (!isCurrent()) return;
      guide.value = manual;
      forms.value = published;
    });
  }

  async function publish(): Promise<void> {
    const { id, updatedAt } = source() ?? {};
    if (!id || !updatedAt || !publishable.value || locked.value) return;
    const { consentNotice, formCode, noticeVersion, title, validDays } = input;
    // Taken before the questions, so that the check after them notices if the source was changed
    // while one stood open.
    const isCurrent = writing.visit();
    // Publishing the same form code replaces the shown link anyway; only the link of another form
    // calls for the question about leaving it.
    const replaces = linkedForm?.formCode === formCode;
    if (!replaces && !(await shownLink.mayGo('发布新链接'))) return;
    const rotates = forms.value.some((form) => form.active && form.formCode === formCode);
    if (rotates && !(await ask('轮换此表单的链接？', ENDS_TEXT, { danger: true }))) return;
    // The answers may take long, so both conditions are looked at again just before writing.
    if (!isCurrent() || locked.value) return;
    // Emptied before sending: if the answer is lost, the old link may be dead and must not stay on
    // show.
    link.value = '';
    await write(async (isCurrent) => {
      // The end is counted from the moment of sending: 7 valid days give 7 × 86,400,000 =
      // 604,800,000 ms from now.
      const answer = await createInboundSourceFormApi(id, {
        consentNotice: consentNotice.trim(),
        expectedUpdatedAt: updatedAt,
        expiresAt: new Date(Date.now() + validDays * DAY).toISOString(),
        formCode,
        noticeVersion: noticeVersion.trim(),
        title: title.trim(),
      });
      if (!isCurrent()) return;
      // What was typed is published now; `open` would otherwise store it as a draft.
      typedFor = '';
      linkedForm = answer.form;
      // The token stands behind `#`, a part of the address that browsers do not send to the
      // server.
      link.value = `${publicGatewayOrigin()}${answer.entryPath}#${answer.publicToken}`;
      // The new form takes the place of those with its code and moves to the top.
      const others = forms.value.filter((form) => form.formCode !== answer.form.formCode);
      forms.value = [answer.form, ...others];
    });
  }

  async function revoke(formId: string): Promise<void> {
    const { id, manage, updatedAt } = source() ?? {};
    if (!id || !updatedAt || !manage || locked.value) return;
    const isCurrent = writing.visit();
    const agreed = await ask('撤销此公开表单？', ENDS_TEXT, { danger: true });
    if (!agreed || !isCurrent() || locked.value) return;
    await write(async () => {
      await revokeInboundSourceFormApi(id, formId, updatedAt);
      if (!isCurrent()) return;
      // The form stays in the list as inactive. The link is emptied only if it belonged to this
      // form.
      forms.value = forms.value.map((form) =>
        form.id === formId ? { ...form, active: false } : form,
      );
      if (linkedForm?.id === formId) link.value = '';
    });
  }

  /** After a lost answer: the new link cannot be had any more, but an old one may be dead. */
  async function check(): Promise<void> {
    const { id } = source() ?? {};
    if (!id || reading.busy.value) return;
    await reading.start(async (isCurrent) => {
      const published = await listInboundSourceFormsApi(id);
      if (!isCurrent()) return;
      // Has to be worked out before `forms` is replaced. With 1 and 2 known, an answer of 1, 2 and
      // 3 is new; 1 and 2 alone is not.
      const isNew = published.some((form) => !forms.value.some((known) => known.id === form.id));
      forms.value = published;
      doubtful.value = false;
      unanswered.value = false;
      checked.value = isNew
        ? '已核对：表单已发布，此表单的旧链接已失效。新链接未能显示，请再次发布后获取。'
        : '已核对：以下为最新的已发布表单，可以继续操作。';
    });
  }

  function write(job: (isCurrent: () => boolean) => Promise<unknown>) {
    checked.value = '';
    // No definite status sets both flags, a 409 sets `doubtful` alone, and any other definite
    // status clears both, so the user can correct the input and try again.
    return writing.run(job, (error) => {
      const status = definiteFailureStatus(error);
      unanswered.value = status === undefined;
      // What others changed in the source shows when it is opened anew.
      doubtful.value = status === undefined || status === 409;
      failure.value = describeMarketingFailure(error);
    });
  }
}
