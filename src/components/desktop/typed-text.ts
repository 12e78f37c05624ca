type Field = HTMLInputElement | HTMLTextAreaElement;

/** Whether text was typed into a form and would be lost with it; not the words of a search. */
export function useTypedText() {
  /** What stood in each field before */
  const before = new Map<Field, string>();

  return {
    forget: () => before.clear(),
    holds: () => [...before].some(([field, text]) => field.isConnected && field.value !== text),
    note({ target }: Event) {
      if (isField(target) && !before.has(target)) before.set(target, target.value);
    },
  };
}

function isField(target: EventTarget | null): target is Field {
  if (target instanceof HTMLTextAreaElement) return true;
  const searches = '[role="combobox"], .ui-search *, .crm-object-choice *';
  return target instanceof HTMLInputElement && !target.matches(searches);
}
