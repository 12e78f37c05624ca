const MISSING = '未填写';

/** All but the last four characters become stars. */
export function maskPhone(phone: null | string | undefined): string {
  return phone ? phone.replace(/.(?=.{4})/gs, '*') : MISSING;
}

export function maskEmail(email: null | string | undefined): string {
  if (!email) return MISSING;
  const at = email.lastIndexOf('@');
  return at < 0 ? email : `${email.slice(0, 1)}***${email.slice(at)}`;
}
