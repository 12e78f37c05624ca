/*
 * Joins the parts of a form that is opened by a link: usePublishedPage() provides the token and
 * the content, useHumanVerification() obtains a pass, and usePublicSubmission() sends the values.
 * The callbacks between them pass on the token and what is typed at that moment. Opening a page
 * loads the first challenge; leaving it resets the submission and empties the form.
 */
import { computed, nextTick, reactive } from 'vue';
import type { Reactive } from 'vue';

import type { VerificationTarget } from '@/api/human-verification';
import type { PublicSubmissionReceipt } from '@/api/public-submission';

import type { PublicResultCard } from './public-cards';
import type { PublicTextField } from './public-fields';
import { useHumanVerification } from './use-human-verification';
import { usePublicSubmission } from './use-public-submission';
import { usePublishedPage } from './use-published-page';

/**
 * Leaves out content, whose type differs from form to form.
 */
export type PublishedForm = Pick<
  ReturnType<typeof usePublishedForm<unknown, { consentGranted: boolean }>>,
  | 'consentId'
  | 'disabled'
  | 'failure'
  | 'fields'
  | 'loading'
  | 'retry'
  | 'submission'
  | 'values'
  | 'verification'
  | 'verificationId'
>;

/** A form behind a link: what it asks, what the visitor typed, and the way to the service. */
export function usePublishedForm<Content, Values extends { consentGranted: boolean }>(options: {
  empty: () => Values;
  /** Throws when a receipt is none of what the link opened. */
  ensure?: (receipt: PublicSubmissionReceipt, content: Content) => void;
  /** Those that can be wrong, in the order of the page */
  fieldOrder: readonly string[];
  fields: readonly PublicTextField[];
  /** Begins the ids of the controls */
  idPrefix: string;
  incomplete: PublicResultCard;
  inspect: (token: string, key: string) => Promise<PublicSubmissionReceipt>;
  isToken: (token: string) => boolean;
  keyOf: (values: Values, page: { content: Content; token: string }) => Promise<string>;
  kind: VerificationTarget['kind'];
  read: (token: string) => Promise<Content>;
  send: (
    token: string,
    values: Values,
    sent: { key: string; pass: string },
  ) => Promise<PublicSubmissionReceipt>;
  tokenOf?: (fragment: string) => string;
  validate: (values: Values) => Record<string, string>;
}) {
  const { empty, fieldOrder, fields, idPrefix, kind } = options;
  const values: Reactive<Values> = reactive(empty());
  // A copy, not the reactive object: the submission compares refused values with later ones, and a
  // shared object would always look unchanged.
  const typed = () => ({ ...values }) as Values;
  const consentId = `${idPrefix}-consent`;
  const verificationId = `${idPrefix}-verification`;

  // token is declared further down, so this callback may only be called once the setup has passed
  // that line.
  const verification = useHumanVerification(() =>
    token.value ? { kind, token: token.value } : undefined,
  );
  const submission = usePublicSubmission({
    // Without options.ensure the optional call also skips opened(), which throws when no page is
    // open.
    ensure: (receipt) => options.ensure?.(receipt, opened()),
    erase,
    fieldOf(name) {
      // fields.email becomes email. Object.hasOwn() keeps inherited names such as toString from
      // passing as fields.
      const key = name.replace(/^fields\./, '');
      return Object.hasOwn(values, key) ? key : undefined;
    },
    fieldOrder,
    focusField,
    inspect: (key) => options.inspect(token.value, key),
    keyOf: async () => options.keyOf(typed(), { content: opened(), token: token.value }),
    send: (key, pass) => options.send(token.value, typed(), { key, pass }),
    validate: () => options.validate(typed()),
    values: typed,
    verification,
  });
  const { content, failure, loading, retry, token } = usePublishedPage<Content>({
    incomplete: options.incomplete,
    isToken: options.isToken,
    onLeave() {
      // Also makes a submission still under way drop its result, so its receipt cannot appear on
      // the next page.
      submission.reset();
      erase();
    },
    onOpened: () => void verification.load(),
    read: options.read,
    tokenOf: options.tokenOf,
  });

  return {
    consentId,
    content,
    disabled: computed(() => submission.saving.value || submission.locked.value),
    failure,
    fields,
    loading,
    retry,
    submission,
    values,
    verification,
    verificationId,
  };

  function opened(): Content {
    if (content.value === undefined) throw new Error('The page is not open');
    return content.value;
  }

  function erase() {
    // Writes into the same reactive object, because typed() and the returned values refer to it.
    Object.assign(values, empty());
  }

  /** Brings a field into the middle of the page and the focus into the field, once it takes input again. */
  async function focusField(key: string) {
    // fail() calls this while saving is still set, and a disabled control takes no focus; the wait
    // lets Vue render the change first.
    await nextTick();
    // Consent and verification are not text fields, so their ids come from the prefix; a key found
    // nowhere leads to the verification.
    const other = key === 'consentGranted' ? consentId : verificationId;
    const id = fields.find((field) => field.key === key)?.id ?? other;
    const control = document.getElementById(id);
    control?.focus({ preventScroll: true });
    control?.scrollIntoView({ block: 'center' });
  }
}
