/*
 * Keeps the inbound sources of each tenant and the public forms published for them. Sources sit on
 * a shelf seeded from the lead intake, while forms live in a plain array beside it and point back
 * by sourceId. A form stores no final state: whether it is open is worked out on each question
 * from its own revoked flag, the clock and the present state of its source. Changing a source
 * therefore closes its links without touching the forms.
 */
import type { InboundSource } from '../../../src/api/sales/acquisition-records';
import type { InboundSourceForm, InboundPublicForm } from '../../../src/api/sales/inbound-forms';
import { randomToken } from '../../core/random-token';
import { holdsButton, isAdministrator } from '../../core/rights';
import { seedId } from '../../core/seed';
import { shelf } from '../../core/shelf';
import type { Gateway, GatewayUser } from '../../core/types';
import { leadSources } from '../leads/lead-sources';

/**
 * The source is kept without manage, because that answer depends on who is reading and is worked
 * out per user.
 */
export interface StoredSource {
  source: Omit<InboundSource, 'manage'>;
  tenantId: string;
}

/**
 * There is no stored active flag: expiry and changes to the source would make it stale, so readers
 * ask isOpen.
 */
export interface StoredForm extends Omit<InboundSourceForm, 'active'>, InboundPublicForm {
  publicToken: string;
  revoked: boolean;
  sourceId: string;
  /** Of the source: any change to it ends the form. */
  sourceVersion: string;
}

/**
 * Both conditions must hold: the button without the administrator role is not enough, nor the
 * other way round.
 */
export const mayManage = (user: GatewayUser): boolean =>
  isAdministrator(user) && holdsButton(user, 'CRM_INBOUND_MANAGE');

/** Intake sources with the forms that were published for them. */
export function sourceBook(gateway: Gateway) {
  const sources = shelf<StoredSource, 'manage'>(gateway, {
    actionsOf: (_, user) => ({ manage: mayManage(user) }),
    canRead: () => true,
    recordOf: ({ source }) => source,
    refusal: '只有管理员可以维护留资接入。',
    seeds: seedSources(gateway),
  });
  /** Newest first */
  const forms: StoredForm[] = [];

  /** Whether its link still works. */
  function isOpen(form: StoredForm): boolean {
    // A form whose source is not on the shelf counts as closed, since undefined fails the enabled
    // check below.
    const source = sources.records.get(form.sourceId)?.source;
    return (
      !form.revoked &&
      Date.parse(form.expiresAt) > gateway.clock.now() &&
      source?.enabled === true &&
      source.updatedAt === form.sourceVersion
    );
  }

  /** A form has one link: the earlier one ends. */
  function publish(
    { source }: StoredSource,
    wanted: Pick<
      StoredForm,
      'consentNotice' | 'expiresAt' | 'formCode' | 'noticeVersion' | 'title'
    >,
  ): StoredForm {
    // Only forms with the same code at the same source are revoked, so publishing booth leaves the
    // link of seminar working. They stay in the list as revoked.
    for (const form of formsOf(source.id)) {
      if (form.formCode === wanted.formCode) form.revoked = true;
    }
    const form: StoredForm = {
      ...wanted,
      id: crypto.randomUUID(),
      publicToken: randomToken(),
      revoked: false,
      sourceId: source.id,
      sourceVersion: source.updatedAt,
    };
    // Adding at the front keeps the order that the form list relies on to find the newest form of
    // a code.
    forms.unshift(form);
    return form;
  }

  const formsOf = (sourceId: string) => forms.filter((form) => form.sourceId === sourceId);

  return { ...sources, forms, formsOf, isOpen, publish };
}

function seedSources(gateway: Gateway): StoredSource[] {
  const intake = [...gateway.part(leadSources).intake.values()].flat();
  const [first] = gateway.users;
  const tenantId = first?.tenantId ?? '';
  const staff = gateway.users.filter((user) => user.tenantId === tenantId);
  const createdAt = new Date(gateway.clock.now() - 90 * 24 * 60 * 60 * 1000).toISOString();
  // Entries without a sourceId are dropped. If several share one, the Map keeps the last, so
  // formCodes holds just that entry's code.
  const known = new Map<string, { formCodes: string[]; name: string }>(
    intake.flatMap(({ formCode, sourceId, sourceName }) =>
      sourceId ? [[sourceId, { formCodes: [formCode], name: sourceName }] as const] : [],
    ),
  );
  // The size is read before the entry is added: with two known sources the new one gets seed
  // number 2.
  known.set(seedId('inbound-source', known.size), {
    formCodes: ['booth', 'seminar'],
    name: '展会扫码登记',
  });
  // The last entry, the one added just above, starts disabled: of three sources, indexes 0 and 1
  // are enabled and 2 is not. Owners are dealt out in turn among the staff.
  return [...known].map(([id, { formCodes, name }], index) => ({
    source: {
      code: `web.${formCodes[0] ?? 'form'}`,
      createdAt,
      dailyLimit: 200,
      enabled: index < known.size - 1,
      formCodes,
      id,
      name,
      ownerUserId: staff[index % staff.length]?.id ?? '',
      principalUserId: staff.find(isAdministrator)?.id ?? first?.id ?? '',
      updatedAt: createdAt,
    },
    tenantId,
  }));
}
