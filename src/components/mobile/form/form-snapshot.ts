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
    take() {
      text = modelText(model);
    },
  };
}

function modelText(model: object): string {
  try {
    return JSON.stringify(model);
  } catch {
    return '';
  }
}
