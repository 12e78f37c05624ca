/** What is wrong with the names for a conversion into a customer, or the empty text. */
export function validateLeadConversion(
  customerName: string,
  contactName: string,
  contactRole: string,
): string {
  const name = customerName.trim();
  const contact = contactName.trim();
  const role = contactRole.trim();
  if (!name || name.length > 160) return '客户名称需填写1至160个字符。';
  if (contact.length > 160 || role.length > 100) return '联系人姓名或业务角色超过长度限制。';
  return role && !contact ? '填写业务角色时，请同时填写联系人姓名。' : '';
}

/** Where the request ids of a user's lead operations are kept. */
export function leadOperationScope(
  tenantId: null | string | undefined,
  userId: null | string | undefined,
): null | string {
  return tenantId && userId ? `corvane-crm.lead-operation:${tenantId}:${userId}` : null;
}
