/** Who sells unless the user names somebody else; the forms say so. */
export const operatingUnit = 'Brevlint';
