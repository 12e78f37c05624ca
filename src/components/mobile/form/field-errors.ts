/*
 * Turns a rejected check or a server's answer into messages per field and keeps them until the
 * field's value changes. Showing errors stores the JSON text of each refused value; a watcher
 * compares those texts with the model, which must be reactive for this, and drops the entries that
 * differ. Summary, inline messages and refused texts are replaced by new arrays and maps, because
 * a shallowRef does not notice changes made inside them.
 */
import { computed, shallowRef, watch } from 'vue';

import { fieldErrorsText } from '@/shared/failure-texts';

import type { FormFieldError, MobileFormOptions } from './form-types';

interface FieldMessage {
  field: string;
  message: string;
}

/** The failed fields of a form's check; nothing for any other rejection. */
export function readValidationErrors(rejection: unknown): FieldMessage[] | undefined {
  const failed = (rejection as { errorFields?: unknown } | null | undefined)?.errorFields;
  if (!Array.isArray(failed)) return undefined;
  return failed.flatMap((entry: { errors?: unknown; name?: unknown }) => {
    // A path such as ['contacts', 0, 'name'] becomes 'contacts.0.name'. An entry without a name
    // gives '' and is dropped below.
    const field = Array.isArray(entry.name) ? entry.name.join('.') : String(entry.name ?? '');
    const messages: unknown[] = Array.isArray(entry.errors) ? entry.errors : [];
    const message = messages.find(
      (text): text is string => typeof text === 'string' && text.trim() !== '',
    );
    return field && message ? [{ field, message }] : [];
  });
}

/** JSON text of a member of the model, the path followed member by member. */
function valueText(model: object, path: string): string | undefined {
  let value: unknown = model;
  for (const member of path.split('.')) {
    if (typeof value !== 'object' || value === null) return undefined;
    value = (value as Record<string, unknown>)[member];
  }
  // JSON text compares objects and arrays by content. A member that is not set gives undefined,
  // which still equals itself in the watcher.
  return JSON.stringify(value);
}

/** Errors of single fields: a summary, the same beside each field, gone once corrected. */
export function useFieldErrors(options: Pick<MobileFormOptions, 'fields' | 'model'>) {
  const { fields, model } = options;
  const summary = shallowRef<FormFieldError[]>([]);
  const summaryDetail = shallowRef('');
  const summaryTraceId = shallowRef('');
  const inline = shallowRef(new Map<string, string>());
  /** Value texts that the errors were reported for. */
  const refused = shallowRef(new Map<string, string | undefined>());

  watch(
    () => [...refused.value].filter(([field, text]) => valueText(model, field) !== text),
    (corrected) => forget(corrected.map(([field]) => field)),
  );

  return {
    clear,
    fieldError: (field: string) => inline.value.get(field),
    show,
    summary,
    summaryDetail,
    summaryTitle: computed(() => fieldErrorsText(summary.value.length)),
    summaryTraceId,
  };

  /** Answers the messages that belong to no listed field when nothing else is left to show. */
  function show(
    errors: readonly FieldMessage[],
    shown: { inline: boolean; traceId?: string; unmatched?: readonly string[] },
  ): string {
    const order = Object.keys(fields);
    // The filter makes a new array, so sorting leaves the caller's list as it was.
    const listed = errors
      .filter(({ field }) => Object.hasOwn(fields, field))
      .sort((one, other) => order.indexOf(one.field) - order.indexOf(other.field));
    const others = errors.filter(({ field }) => !Object.hasOwn(fields, field));
    // With only name and owner listed, an error of taxNumber lands here: beside listed errors it
    // becomes the summary's detail, without them it is returned to the caller.
    const rest = [...(shown.unmatched ?? []), ...others.map(({ message }) => message)].join(' ');

    refused.value = new Map(listed.map(({ field }) => [field, valueText(model, field)]));
    summary.value = listed.map((error) => ({ ...error, label: fields[error.field]?.label ?? '' }));
    inline.value = new Map(
      shown.inline ? listed.map(({ field, message }) => [field, message]) : [],
    );
    summaryTraceId.value = (shown.inline && shown.traceId) || '';
    summaryDetail.value = listed.length > 0 ? rest : '';
    return listed.length > 0 ? '' : rest;
  }

  function forget(corrected: readonly string[]) {
    // The watcher's source builds a new array on each run, so this is also called with nothing
    // corrected. Replacing refused even then would set the watcher off again without end.
    if (corrected.length === 0) return;
    const stays = ([field]: readonly [string, unknown]) => !corrected.includes(field);
    refused.value = new Map([...refused.value].filter(stays));
    inline.value = new Map([...inline.value].filter(stays));
    summary.value = summary.value.filter(({ field }) => !corrected.includes(field));
    // The detail and the trace id have no field of their own to be corrected, so they go with the
    // last listed error.
    if (summary.value.length === 0) clear();
  }

  function clear() {
    summary.value = [];
    summaryDetail.value = '';
    summaryTraceId.value = '';
    inline.value = new Map();
    refused.value = new Map();
  }
}
