import { shallowRef } from 'vue';

export type FormSnapshot = ReturnType<typeof createFormSnapshot>;

/** A state of a form's model to compare today's with: the unchanged one, or that last sent. */
export function createFormSnapshot(model: object) {
  const text = shallowRef(modelText(model));
  return {
    /** The fields that differ, as they are now. */
    changes(): Record<string, unknown> {
      const before = JSON.parse(text.value || '{}') as Record<string, unknown>;
      const now = Object.entries(model) as [string, unknown][];
      return Object.fromEntries(
        now.filter(([name, value]) => JSON.stringify(value) !== JSON.stringify(before[name])),
      );
    },
    differs: () => modelText(model) !== text.value,
    /** Puts the model back; members that were empty then are no part of the text. */
    restore() {
      let members: unknown;
      try {
        members = JSON.parse(text.value);
      } catch {
        return;
      }
      const added = Object.keys(model).filter((key) => !Object.hasOwn(members as object, key));
      Object.assign(model, Object.fromEntries(added.map((key) => [key, undefined])), members);
    },
    /** Of the fields given, else of all. */
    take(fields?: readonly string[]) {
      const taken = fields ? withFields(model, text.value, fields) : model;
      text.value = modelText(taken);
    },
  };
}

/** The earlier state with today's value in some fields, in the order of the model. */
function withFields(model: object, before: string, fields: readonly string[]): object {
  const earlier = JSON.parse(before || '{}') as Record<string, unknown>;
  const now = Object.entries(model) as [string, unknown][];
  return Object.fromEntries(
    now.map(([name, value]) => [name, fields.includes(name) ? value : earlier[name]]),
  );
}

function modelText(model: object): string {
  try {
    return JSON.stringify(model);
  } catch {
    return '';
  }
}
