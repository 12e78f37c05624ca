/*
 * Serves a published form to people without an account, over three routes that find the form by a
 * token in the request header. Reading returns the title and the consent notice. Sending passes
 * the verification, a search for an earlier submission with the same key, the checks of fields and
 * consent and the daily limit before the submission book receives it. The receipt route repeats
 * that search by key, so a sender who lost the answer can still learn whether the data arrived.
 */
import type {
  InboundPublicForm,
  PublicInboundSubmission,
} from '../../../src/api/sales/inbound-forms';
import type { PublicSubmissionReceipt } from '../../../src/api/public-submission';
import { shanghaiToday } from '../../../src/shared/date-range';
import { GatewayError, forbidden, invalid, notFound } from '../../core/error';
import type { Gateway } from '../../core/types';
import { humanVerification } from './human-verification';
import { readIntakeFields } from './intake-fields';
import { sourceBook } from './source-book';
import type { StoredForm } from './source-book';
import { submissionBook } from './submission-book';

const path = '/crm-acquisition/inbound-form';
const anyone = { anonymous: true };

/** What prospects do with a published form: read it, fill it in, ask whether that arrived. */
export function registerPublicForms(gateway: Gateway): void {
  const { forms, isOpen, records: sources } = gateway.part(sourceBook);
  const submissions = gateway.part(submissionBook);
  const verification = gateway.part(humanVerification);

  /** A link that ended says so, also to who asks for a receipt: whoever ends it is told of that. */
  function formOf({ headers }: Request): StoredForm {
    const token = headers.get('X-Inbound-Form-Token');
    const form = forms.find(({ publicToken }) => publicToken === token);
    if (!form) throw forbidden('链接无效。');
    // An unknown token and a closed form both give 403; only the closed form carries a reason by
    // which a page can tell them apart.
    if (isOpen(form)) return form;
    throw new GatewayError(403, {
      code: 'FORBIDDEN',
      message: '该表单已停止收集资料。',
      reason: 'INBOUND_FORM_CLOSED',
    });
  }

  function received(
    { sourceId }: StoredForm,
    key: null | string,
  ): PublicSubmissionReceipt | undefined {
    // Keys count per source: forms of one source share them, while the same key under another
    // source is a different submission.
    const stored = [...submissions.records.values()].find(
      (one) => one.sourceId === sourceId && one.submissionKey === key,
    );
    return stored && { submissionId: stored.submission.id };
  }

  /** Counted by the day in Beijing. */
  function isFull(sourceId: string): boolean {
    // A submission at 17:00 UTC on 1 May falls on 2 May here, at 01:00.
    const today = shanghaiToday(gateway.clock.now());
    const taken = [...submissions.records.values()].filter(
      (stored) =>
        stored.sourceId === sourceId &&
        shanghaiToday(Date.parse(stored.submission.createdAt)) === today,
    );
    // With a limit of 50 the fiftieth is still accepted, as 49 are taken, and the next is refused.
    // All forms of the source draw on the same limit, and a source that is not found counts as
    // full.
    return taken.length >= (sources.get(sourceId)?.source.dailyLimit ?? 0);
  }

  gateway.get<never, InboundPublicForm>(
    path,
    ({ request }) => {
      const { consentNotice, noticeVersion, title } = formOf(request);
      return { consentNotice, noticeVersion, title };
    },
    anyone,
  );

  gateway.post<PublicInboundSubmission, PublicSubmissionReceipt>(
    `${path}/submissions`,
    ({ body, request }) => {
      const form = formOf(request);
      verification.take(request.headers.get('X-Human-Verification'), form.publicToken);
      const submissionKey = body.externalSubmissionId;
      const known = received(form, submissionKey);
      // A repeat gets its first receipt before fields and limit are looked at, so it succeeds even
      // on a day that has become full.
      if (known) return known;
      const { faults, fields } = readIntakeFields(body.fields);
      // readIntakeFields accepts both being empty; a public form needs one way to reach the
      // sender.
      if (!fields.mobile && !fields.email) faults.mobile ??= '请填写手机号或邮箱';
      // The fault of mobile goes out as fields.mobile, the place of the value in the request body.
      const named = Object.entries(faults).map(([name, fault]) => [`fields.${name}`, fault]);
      if (!body.consentGranted) named.push(['consentGranted', '请阅读并同意资料使用说明']);
      // Faults are collected first, so the sender sees them all at once.
      if (named.length > 0) throw invalid(Object.fromEntries(named) as Record<string, string>);
      if (isFull(form.sourceId)) {
        throw new GatewayError(409, {
          code: 'CONFLICT',
          message: '今日提交已达上限。',
          reason: 'INBOUND_DAILY_LIMIT_REACHED',
        });
      }
      // Reference and version of the consent come from the form as it stands now, not from what
      // was sent.
      const { submission } = submissions.receive({
        consentReference: `form:${form.id}`,
        consentVersion: form.noticeVersion,
        fields,
        formCode: form.formCode,
        sourceId: form.sourceId,
        submissionKey,
      });
      return { submissionId: submission.id };
    },
    anyone,
  );

  gateway.get<never, PublicSubmissionReceipt>(
    `${path}/receipt`,
    ({ request }) => {
      // The key is the one sent as externalSubmissionId with the form, here in a header.
      const receipt = received(formOf(request), request.headers.get('X-Submission-Key'));
      if (!receipt) throw notFound('没有收到这份资料。');
      return receipt;
    },
    anyone,
  );
}
