/*
 * Finds the colleagues named in a question and takes their names out of its wording. Names are
 * read from all members of the user's tenant, but found keeps only people whose figures the user
 * may see. Names without found people therefore mean that somebody was named outside that range.
 */
import { directory } from '../../core/directory';
import type { Member } from '../../core/directory';
import { visibleOwners } from '../../core/scope';
import type { Gateway, GatewayUser } from '../../core/types';
import type { Wording } from './wording';

export interface NamedPeople {
  /** Those whose figures the user may see */
  found: Member[];
  /** As they stand in the question */
  names: string[];
}

/** Colleagues by their whole name, or else by the given name alone. */
export function peopleNamed(gateway: Gateway) {
  const people = gateway.part(directory);

  return (wording: Wording, user: GatewayUser): NamedPeople => {
    const colleagues = people.membersOf(user.tenantId ?? '');
    const visible = visibleOwners(user, gateway.users);
    const seen = ({ userId }: Member) => user.dataScopes.includes('TENANT') || visible.has(userId);
    // Given names are tried only if no whole name was found, as the loop returns at the first
    // success. Longer names go first, so that a shorter one contained in them does not match
    // before them.
    for (const nameOf of [wholeName, givenName]) {
      const names = [...new Set(colleagues.map(nameOf))]
        .filter((name) => name.length > 1)
        .sort((one, other) => other.length - one.length)
        .filter((name) => wording.takes(new RegExp(escaped(name))));
      if (names.length === 0) continue;
      const found = colleagues.filter((one) => names.includes(nameOf(one))).filter(seen);
      return { found, names };
    }
    return { found: [], names: [] };
  };
}

const wholeName = ({ displayName }: Member) => displayName;
/**
 * Drops the first character. What remains of a two-character name is too short to be searched for.
 */
const givenName = ({ displayName }: Member) => displayName.slice(1);
/**
 * Names go into a pattern, so characters with a special meaning there must be taken literally.
 */
const escaped = (text: string) => text.replace(/[$()*+.?[\\\]^{|}]/g, '\\$&');
