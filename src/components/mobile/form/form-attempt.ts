import { businessReasonOf, describeRequestFailure } from '@/api/failures/request-failure';
import { createUuid } from '@/shared/random';

import { createFormSnapshot, type FormSnapshot } from './form-snapshot';
import type { MobileFormOptions } from './form-types';

/**
 * The write of a form: its request id, made when it is first sent and kept until the server has said
 * what became of it, and the text that it may have saved meanwhile.
 */
export function createFormAttempt<Result>(
  options: MobileFormOptions<Result>,
  { clean, versioned }: { clean: FormSnapshot; versioned: boolean },
) {
  const { amend } = options;
  const sent = createFormSnapshot(options.model);
  let requestId: string | undefined;
  /** It was sent before and may have been saved. */
  let doubtful = false;
  /** Since then it was looked up: nothing was saved. */
  let cleared = false;
  /** A record came of an earlier text; what is sent now changes it. */
  let amending = false;

  return {
    begin,
    /** Fields that an amendment cannot write. */
    beyondAmendment: () =>
      amending ? laterFields().filter((name) => !amend?.fields.includes(name)) : [],
    laterFields,
    /** Other text must not go out under the same name, nor an edit on its own earlier state. */
    needsLook: () => doubtful && !cleared && (versioned || sent.differs()),
    pending: () => requestId !== undefined,
    open: () => (doubtful = true),
    refused,
    send,
    settle,
    takeUpLater,
    verify,
  };

  /** Throws where the platform has no secure random source. */
  function begin() {
    if (requestId === undefined) doubtful = false;
    requestId ??= createUuid();
  }

  async function send(): Promise<Result> {
    const submit = amending && amend ? amend.submit : options.submit;
    cleared = false;
    try {
      return await submit({ requestId: requestId ?? '' });
    } catch (error) {
      // A used id stands for the text sent with it first.
      if (!amending && businessReasonOf(error) !== 'POOL_REQUEST_REUSED') sent.take();
      throw error;
    }
  }

  /** Whether the text last sent was saved. */
  async function verify(): Promise<boolean> {
    const saved = (await options.verify({ requestId: requestId ?? '' })) === 'saved';
    cleared = !saved;
    return saved;
  }

  function settle() {
    requestId = undefined;
  }

  /** True when the service may have saved although it failed. */
  function refused(error: unknown, { sessionLost }: { sessionLost: boolean }): boolean {
    const context = { action: 'submit', surface: 'mobile-page' } as const;
    const { situation } = describeRequestFailure(error, context, { versioned });
    // A failing service may have saved before it failed, so the next save repeats the same request.
    const unavailable = situation === 'unavailable';
    if (unavailable) doubtful = true;
    // A refused sign-in tells nothing of an earlier try.
    else if (!sessionLost || !doubtful) settle();
    return unavailable;
  }

  function laterFields(): string[] {
    return Object.keys(sent.changes());
  }

  /**
   * An earlier text was saved, that of now was not. Answers whether it can still be written to the
   * same record.
   */
  async function takeUpLater(): Promise<boolean> {
    if (versioned) await rereadKeepingTyped(options, { base: sent, clean });
    else if (amend) amending = true;
    settle();
    return versioned || amending;
  }
}

/** Takes the record as it is now, except for what was typed. Answers what others changed there. */
export async function rereadKeepingTyped(
  { model, onConflict }: Pick<MobileFormOptions, 'model' | 'onConflict'>,
  { base, clean }: { base: FormSnapshot; clean: FormSnapshot },
): Promise<Record<string, unknown>> {
  const typed = base.changes();
  await onConflict?.();
  const fresh = base.changes();
  const replaced = (name: string) => JSON.stringify(fresh[name]) !== JSON.stringify(typed[name]);
  const names = Object.keys(model);
  clean.take(names.filter((name) => !Object.hasOwn(typed, name) || replaced(name)));
  Object.assign(model, typed);
  const contested = Object.entries(fresh).filter(
    ([name]) => Object.hasOwn(typed, name) && replaced(name),
  );
  return Object.fromEntries(contested);
}
