/*
 * Joins the label of a contact point's type and its masked value into one line.
 */
import { CONTACT_POINT_TYPE_LABELS } from '@/api/sales/contact-rules';
import type { ContactPoint } from '@/api/sales/contacts';

export function contactPointText({ maskedValue, type }: ContactPoint): string {
  return `${CONTACT_POINT_TYPE_LABELS[type]} · ${maskedValue}`;
}
