/*
 * Serves the administration of inbound sources over HTTP: listing, creating, editing, switching on
 * and off, an integration guide, and the publishing and revoking of forms. Changes to an existing
 * source first check the right to manage it, then the version the caller last saw, and then the
 * content. A new source starts disabled, so it has to be enabled before a form can be published
 * for it. When an edit names another owner, the submission book moves the pending submissions
 * along.
 */
import type {
  AcquisitionPage,
  InboundSource,
  InboundSourceBody,
} from '../../../src/api/sales/acquisition-records';
import { validateInboundSourceForm } from '../../../src/api/sales/acquisition-rules';
import type {
  InboundIntegrationGuide,
  InboundSourceForm,
  InboundSourceFormCreate,
  PublishedSourceForm,
} from '../../../src/api/sales/inbound-forms';
import { sameContent } from '../../../src/shared/same-content';
import { asked } from '../../core/asked';
import { checkedReason } from '../../core/checked-reason';
import { CLOCK_SLACK } from '../../core/clock';
import { conflict, expectVersion, forbidden, invalid, notFound } from '../../core/error';
import { keeperOn } from '../../core/page-rights';
import { pageOf } from '../../core/paging';
import { memberOf } from '../../core/rights';
import type { Gateway, GatewayUser } from '../../core/types';
import type { StoredForm, StoredSource } from './source-book';
import { mayManage, sourceBook } from './source-book';
import { intakeFieldNames } from './intake-fields';
import { submissionBook } from './submission-book';

const path = '/crm-api/v1/inbound-sources';
/** Submissions are looked up by their source, too. */
const readers = { pages: ['/sales/inbound-sources', '/sales/inbound'] };
/**
 * These route rights ask for the button and the page. The administrator role is checked in
 * addition by the handlers, through mayManage or the manage action of the book.
 */
const managers = { buttons: ['CRM_INBOUND_MANAGE'], pages: ['/sales/inbound-sources'] };
/** What arrives is left to the owner. */
const sourceKeeper = keeperOn(['/sales/inbound'], '主动留资');
/**
 * Thirty days in milliseconds, 2,592,000,000.
 */
const longestValidity = 30 * 24 * 60 * 60 * 1000;

export function registerInboundSources(gateway: Gateway): void {
  const book = gateway.part(sourceBook);
  const submissions = gateway.part(submissionBook);
  // Adds what this user may do to the stored source, so the answer must be built anew for each
  // reader.
  const recordOf = ({ source }: StoredSource, user: GatewayUser): InboundSource => ({
    ...source,
    manage: mayManage(user),
  });
  // Picks the members one by one, which keeps the public token and the consent notice out of the
  // form list. The active flag is computed at this moment.
  const formOf = (form: StoredForm): InboundSourceForm => {
    const { expiresAt, formCode, id, noticeVersion, title } = form;
    return { active: book.isOpen(form), expiresAt, formCode, id, noticeVersion, title };
  };

  // Shared by creating and editing. It answers only the editable members, so expectedUpdatedAt and
  // anything else in the body never gets into the stored source.
  function checked(body: InboundSourceBody, user: GatewayUser) {
    const { code, dailyLimit, formCodes, name, ownerUserId, principalUserId } = body;
    // The validator takes the form codes as one text, so ['booth', 'seminar'] is handed over as
    // "booth,seminar".
    const fault = validateInboundSourceForm({ ...body, forms: formCodes.join(',') });
    if (fault) throw invalid({ source: fault }, fault);
    // The results of these two calls are not used: they can stop the request only by throwing, and
    // have to run before anything is stored.
    sourceKeeper(gateway, user, ownerUserId);
    memberOf(gateway, user, principalUserId, 'principalUserId');
    return { code, dailyLimit, formCodes, name, ownerUserId, principalUserId };
  }

  gateway.get<never, AcquisitionPage<InboundSource>>(
    path,
    ({ query, tenantId, user }) => {
      const { names } = asked(query);
      // The filter yields a new array, so sorting it leaves the order of the book alone. Newest
      // sources come first.
      const found = book
        .ofTenant(tenantId)
        .filter(({ source }) => names(source.code, source.name))
        .sort((a, b) => b.source.createdAt.localeCompare(a.source.createdAt));
      // Paging comes before recordOf, so the rights are worked out just for the rows that are
      // answered.
      const page = pageOf(found, query);
      return {
        ...page,
        canCreate: mayManage(user),
        items: page.items.map((stored) => recordOf(stored, user)),
      };
    },
    readers,
  );

  gateway.post<InboundSourceBody, InboundSource>(
    path,
    ({ body, tenantId, user }) => {
      if (!mayManage(user)) throw forbidden('只有管理员可以登记留资接入。');
      const fields = checked(body, user);
      // A code has to be unique within its tenant only. Disabled sources count as well.
      if (book.ofTenant(tenantId).some(({ source }) => source.code === fields.code)) {
        const fault = '接入编号已被使用。';
        throw invalid({ code: fault }, fault);
      }
      // Read once, so that createdAt and updatedAt of a new source are equal.
      const now = gateway.clock.iso();
      const source = {
        ...fields,
        createdAt: now,
        enabled: false,
        id: crypto.randomUUID(),
        updatedAt: now,
      };
      return recordOf(book.add({ source, tenantId }), user);
    },
    managers,
  );

  gateway.get<never, InboundSource>(
    `${path}/:id`,
    ({ params, user }) => recordOf(book.readable(params.id, user), user),
    readers,
  );

  gateway.put<InboundSourceBody, InboundSource>(
    `${path}/:id`,
    ({ body, params, user }) => {
      // Rights come before the version check, so a user who may not manage the source is refused
      // before versions are compared.
      const stored = book.allowed(params.id, user, 'manage');
      expectVersion(stored.source.updatedAt, body.expectedUpdatedAt);
      // The code is split off and compared on its own. It is thus missing from fields, and the
      // assignment below cannot change it.
      const { code, ...fields } = checked(body, user);
      if (code !== stored.source.code) throw invalid({ code: '接入编号保存后不可更改。' });
      // Both comparisons must happen before Object.assign overwrites the stored source; afterwards
      // they would find no difference.
      const same = sameContent({ ...stored.source, ...fields }, stored.source);
      const handedOver = fields.ownerUserId !== stored.source.ownerUserId;
      Object.assign(stored.source, fields);
      // Saving identical content leaves updatedAt alone. Since open forms are tied to that
      // version, such a save does not end their links.
      if (!same) book.touch(stored);
      // Has to follow the assignment, because passOn reads the new owner from the stored source.
      if (handedOver) submissions.passOn(stored, user);
      return recordOf(stored, user);
    },
    managers,
  );

  gateway.post<{ enabled: boolean; expectedUpdatedAt: string; reason: string }, InboundSource>(
    `${path}/:id/actions`,
    ({ body, params, user }) => {
      const stored = book.allowed(params.id, user, 'manage');
      expectVersion(stored.source.updatedAt, body.expectedUpdatedAt);
      // Checked before the flag is set, so a refused reason leaves the source as it was.
      checkedReason(body.reason);
      stored.source.enabled = body.enabled;
      // Called even if enabled already had this value, unlike in the edit above, which skips it
      // for unchanged content.
      book.touch(stored);
      return recordOf(stored, user);
    },
    managers,
  );

  gateway.get<never, InboundIntegrationGuide>(
    `${path}/:id/integration-guide`,
    ({ params, user }) => {
      // The guide is the same for all sources but for the id in its two paths. Reading the source
      // first applies the read check to it.
      const { id } = book.readable(params.id, user).source;
      return {
        authentication:
          '使用接入身份的访问令牌调用，令牌放在 Authorization 头；身份须具有 CRM_INBOUND_INGEST 权限。',
        fieldWhitelist: [...intakeFieldNames],
        receiptPath: `${path}/${id}/submissions/{externalSubmissionId}`,
        rules: [
          '同一 externalSubmissionId 重复提交返回首次回执，不会重复建立留资。',
          '超出每日限额的新提交被拒绝，次日（北京时间）恢复。',
        ],
        submissionPath: `${path}/${id}/submissions`,
      };
    },
    readers,
  );

  gateway.get<never, InboundSourceForm[]>(
    `${path}/:id/forms`,
    ({ params, user }) => {
      const published = book.formsOf(book.readable(params.id, user).source.id);
      // A Set keeps the order of insertion and the forms come newest first. From booth 2, seminar
      // 1, booth 1 it makes booth and seminar, and the lookup below picks booth 2 and seminar 1. A
      // newest form that has expired or been revoked is still listed, as inactive.
      const codes = new Set(published.map(({ formCode }) => formCode));
      return [...codes].flatMap((code) => {
        const newest = published.find(({ formCode }) => formCode === code);
        return newest ? formOf(newest) : [];
      });
    },
    readers,
  );

  // Neither of the next two changes the source: its version stays.
  gateway.post<InboundSourceFormCreate, PublishedSourceForm>(
    `${path}/:id/forms`,
    ({ body, params, user }) => {
      const stored = book.allowed(params.id, user, 'manage');
      expectVersion(stored.source.updatedAt, body.expectedUpdatedAt);
      // A form of a disabled source would be closed from the start, as isOpen requires an enabled
      // one.
      if (!stored.source.enabled) throw conflict('来源已停用，不能发布表单。');
      const { consentNotice, expiresAt, formCode, noticeVersion, title } = body;
      if (!stored.source.formCodes.includes(formCode)) {
        throw invalid({ formCode: '请选择已登记的表单。' });
      }
      // An unreadable date makes this NaN.
      const validity = Date.parse(expiresAt) - gateway.clock.now();
      // Written as a negated range on purpose of NaN: every comparison with it is false, so an
      // unreadable date is refused here too. An expiry at this very moment, a validity of 0, is
      // refused as well. CLOCK_SLACK is allowed on top of the thirty days.
      if (!(validity > 0 && validity <= longestValidity + CLOCK_SLACK)) {
        throw invalid({ expiresAt: '有效期最长30天。' });
      }
      // One blank text among the three is enough for a refusal; spaces alone count as blank.
      if (![consentNotice, noticeVersion, title].every((text) => text.trim())) {
        throw invalid({ consentNotice: '请填写表单标题、告知文本和告知版本。' });
      }
      const form = book.publish(stored, {
        consentNotice,
        expiresAt,
        formCode,
        noticeVersion,
        title,
      });
      // The token is handed out here, next to the form, because formOf leaves it out and the form
      // list does not show it.
      return { entryPath: '/inbound/submit', form: formOf(form), publicToken: form.publicToken };
    },
    managers,
  );

  gateway.post<{ expectedUpdatedAt: string; reason: string }>(
    `${path}/:id/forms/:formId/revoke`,
    ({ body, params, user }) => {
      const stored = book.allowed(params.id, user, 'manage');
      expectVersion(stored.source.updatedAt, body.expectedUpdatedAt);
      checkedReason(body.reason);
      // Searching only the forms of this source means that the id of another source's form is
      // answered as not found.
      const form = book.formsOf(stored.source.id).find(({ id }) => id === params.formId);
      if (!form) throw notFound();
      // Revoking a form again changes nothing, so a repeated call succeeds.
      form.revoked = true;
    },
    managers,
  );
}
