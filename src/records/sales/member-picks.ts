import type { SalesAssignmentMember } from '@/api/sales/customer-operations';
import type { MobilePickOption } from '@/components/mobile/pickers';

import { DEPARTMENT_UNAVAILABLE_TEXT } from './sales-labels';

/** The one character that stands for a person; a missing name has none. */
export function memberAvatarText(name: null | string | undefined): string {
  const [first = ''] = name?.trim() ?? '';
  return first === '' || name?.trim().endsWith('暂不可用') ? '—' : first;
}

/** A service that lists nobody else says nothing about it. */
export const isAssignable = ({ assignable }: SalesAssignmentMember) => assignable !== false;

/** The colleagues to choose from, without one of them such as the present owner. */
export function memberPickItems(
  members: readonly SalesAssignmentMember[],
  excludedUserId: null | string | undefined = '',
): MobilePickOption[] {
  return members.flatMap(({ departmentName, displayName, userId }) => {
    const label = displayName?.trim();
    if (!userId || !label || userId === excludedUserId) return [];
    return {
      avatar: memberAvatarText(label),
      description: departmentName?.trim() || DEPARTMENT_UNAVAILABLE_TEXT,
      label,
      value: userId,
    };
  });
}
