import { getCurrentScope, shallowReactive } from 'vue';

/**
 * What each record of a list has for itself, made when it is first asked for: one holds up no other.
 *
 *     const commands = perRecord(() => useCommands(workbench));
 *     commands.of(plan.id).publish() · commands.known(plan.id)?.busy.value
 */
export function perRecord<T>(make: (id: string) => T) {
  const scope = getCurrentScope();
  const made = shallowReactive(new Map<string, T>());

  return { known: (id: string) => made.get(id), of };

  function of(id: string): T {
    const known = made.get(id);
    if (known !== undefined || !scope) return known ?? make(id);
    const own = scope.run(() => make(id)) as T;
    made.set(id, own);
    return own;
  }
}
