/** A rule of the control kit's form; the fault is looked for at the time of the check. */
export function fieldRule(fault: () => string, required = false) {
  return [
    {
      required,
      validator: () => {
        const message = fault();
        return message ? Promise.reject(new Error(message)) : Promise.resolve();
      },
    },
  ];
}
