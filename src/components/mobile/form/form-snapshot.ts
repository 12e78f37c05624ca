/** The state of a form's model that counts as unchanged. */
export function createFormSnapshot(model: object) {
  let text = modelText(model);
  return {
    differs: () => modelText(model) !== text,
    /** Puts the model back; members that were empty then are no part of the text. */
    restore() {
      let members: unknown;
      try {
        members = JSON.parse(text);
      } catch {
        return;
      }
      const added = Object.keys(model).filter((key) => !Object.hasOwn(members as object, key));
      Object.assign(model, Object.fromEntries(added.map((key) => [key, undefined])), members);
    },
    /** Of the fields given, else of all. */
    take(fields?: readonly string[]) {
      const taken = fields ? withFields(model, text, fields) : model;
      text = modelText(taken);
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
