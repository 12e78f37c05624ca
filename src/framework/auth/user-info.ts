/*
 * Asks the platform who is signed in and turns the loosely filled answer into the user object of
 * the app. Three readers share one address: the full read also sets the session's tenant and loads
 * the picture later, another reads with a token handed to it, and the third takes only the data
 * scopes. Full reads share avatarUrlHolder, whose generation number tells whether a read is still
 * the latest. The functions that build the user from an answer send nothing, so they also work on
 * answers made by hand.
 */
import {
  CRM_SILENT_CONFIG,
  createCrmRequestClient,
  platformFileClient,
  platformRequestClient,
} from '@/api/request';
import { readGatewayOrigin } from '@/framework/runtime-config';
import { normalizeAvatarBlob, safeAvatarPath } from '@/framework/session/avatar';
import { withBasePath } from '@/framework/session/oauth-navigation';
import { avatarUrlHolder, setSessionTenant, tenantLabel } from '@/framework/session/palisk-session';
import type { CrmUserInfo, DataScope } from '@/framework/types';
import { whenIdle } from '@/shared/when-idle';

import { normalizeDataScopes, normalizeScopeDepartments } from './data-scopes';

const USER_INFO_PATH = '/admin/user/info';
/**
 * A picture that takes longer ends in the catch of fetchAvatar and counts as none.
 */
const AVATAR_TIMEOUT = 8000;

/** What the platform's user centre tells of the signed-in user. */
export interface PlatformUserInfo {
  authorities?: { authority?: null | string }[] | null;
  avatar?: null | string;
  dataScopes?: null | string[];
  name?: null | string;
  nickname?: null | string;
  permissions?: null | string[];
  realName?: null | string;
  /**
   * Codes and ids become role keys in mapUserRoles; roleName serves only as text to show.
   */
  roleList?:
    | { roleCode?: null | string; roleId?: null | number | string; roleName?: null | string }[]
    | null;
  scopeDepartments?: { name?: string }[] | null;
  staff?: null | { name?: null | string };
  tenant?: null | { name?: null | string };
  tenantId?: null | number | string;
  userId?: null | number | string;
  username?: null | string;
}

export interface DataScopeSnapshot {
  dataScopes: DataScope[];
  scopeDepartments: string[];
  /**
   * The key is absent when the answer names no tenant.
   */
  tenantId?: string;
  userId: string;
}

/**
 * Reads the signed-in user anew. Only the latest read may finish, and none outlives a sign-out. No
 * page waits for the picture: it is shown once it is there.
 */
export async function fetchCrmUserInfo(
  showPicture: (address: string) => void,
): Promise<CrmUserInfo> {
  // Taken before the request, so that a read started in the meantime makes this one outdated.
  const generation = avatarUrlHolder.begin();
  const answer = await platformRequestClient.get<PlatformUserInfo>(USER_INFO_PATH);
  // Has to stand before the tenant is set, or a late answer could put its tenant over that of a
  // newer read.
  avatarUrlHolder.assertCurrent(generation);
  setSessionTenant(textOf(answer.tenantId));
  whenIdle(async () => {
    const avatar = await fetchAvatar(answer.avatar, generation);
    // Checked again because loading the picture took time; without this, an outdated read could
    // replace a newer picture.
    if (!avatarUrlHolder.isCurrent(generation)) return;
    if (!avatar) avatarUrlHolder.release(generation);
    showPicture(avatar ?? withBasePath('/corvane-crm-user.svg'));
  });
  // The avatar is empty at first; its address reaches the caller later through showPicture.
  return describeUser(answer, '');
}

/** Whose token it is, before anything is done with it. */
export async function fetchUserOf(accessToken: string) {
  // The given token goes into the header by hand, and neither the session's tenant nor the picture
  // generation is touched, so asking about a token leaves the current session as it is.
  const client = createCrmRequestClient('', { responseReturn: 'data' }, true, {
    authenticated: false,
    showErrors: false,
  });
  const answer = await client.get<PlatformUserInfo>(USER_INFO_PATH, {
    headers: { Authorization: `Bearer ${accessToken}` },
  });
  return { tenantId: textOf(answer.tenantId), user: describeUser(answer, '') };
}

/**
 * Begins no new generation, so it can run beside fetchCrmUserInfo without making that read
 * outdated.
 */
export async function fetchDataScopeSnapshot(signal: AbortSignal): Promise<DataScopeSnapshot> {
  const answer = await platformRequestClient.get<PlatformUserInfo>(USER_INFO_PATH, {
    ...CRM_SILENT_CONFIG,
    signal,
  });
  const tenantId = textOf(answer.tenantId);
  return {
    dataScopes: normalizeDataScopes(answer.dataScopes),
    scopeDepartments: normalizeScopeDepartments(answer.scopeDepartments),
    ...(tenantId !== undefined && { tenantId }),
    userId: userIdOf(answer),
  };
}

/**
 * Builds two names from the same fields in different orders. displayName may stay empty and never
 * uses the username; realName falls back to the username and then to a fixed text. knownNames
 * keeps each filled name trimmed but otherwise whole, including ids and any part before "@/".
 */
export function describeUser(answer: PlatformUserInfo, avatar: string): CrmUserInfo {
  const { name, nickname, realName, staff, tenant, username } = answer;
  return {
    avatar,
    dataScopes: normalizeDataScopes(answer.dataScopes),
    desc: tenantLabel(tenant),
    displayName: firstPersonName(staff?.name, name, nickname, realName) ?? '',
    homePath: '/overview',
    knownNames: [staff?.name, name, nickname, realName].flatMap((known) => known?.trim() || []),
    permissions: answer.permissions ?? [],
    realName: firstPersonName(staff?.name, nickname, realName, name, username) ?? 'CRM 用户',
    roleNames: (answer.roleList ?? []).flatMap((role) => role.roleName?.trim() || []),
    roles: mapUserRoles(answer),
    scopeDepartments: normalizeScopeDepartments(answer.scopeDepartments),
    tenantName: tenant?.name?.trim() ?? '',
    token: '',
    userId: userIdOf(answer),
    username: username ?? '',
  };
}

/**
 * Gives the keys that permission checks compare: lower-cased codes and unchanged ids of the role
 * list, then the authorities without their "role_" prefix. "ROLE_ADMIN" becomes "admin".
 */
export function mapUserRoles(
  answer: Pick<PlatformUserInfo, 'authorities' | 'roleList'>,
): (number | string)[] {
  const keys = (answer.roleList ?? []).flatMap((role) => [
    role.roleCode?.trim().toLowerCase(),
    role.roleId,
  ]);
  const authorities = (answer.authorities ?? []).map(({ authority }) =>
    authority
      ?.trim()
      .replace(/^role_/i, '')
      .toLowerCase(),
  );
  // Compares with each empty value instead of testing for truth, so a role id of 0 is kept.
  const given = [...keys, ...authorities].filter(
    (key): key is number | string => key !== undefined && key !== null && key !== '',
  );
  // The first occurrence keeps its place; 7 and "7" count as two keys.
  return [...new Set(given)];
}

/** An administrator of the platform itself, who belongs to no tenant and has no business here. */
export function isPlatformSystemAdmin(
  roles: readonly (number | string)[],
  tenantId: null | string | undefined,
): boolean {
  const administrators = ['CORVANE_SYSTEM_ADMIN', 'corvane_system_admin', 'system_admin'];
  // An empty tenant id counts as none, but "0" is a tenant.
  return !tenantId && administrators.some((role) => roles.includes(role));
}

/**
 * Answers undefined for a refused address, a failed request and an unusable image alike, so the
 * caller needs only one fallback.
 */
async function fetchAvatar(address: unknown, generation: number): Promise<string | undefined> {
  const path = safeAvatarPath(address, window.location.origin, [readGatewayOrigin()]);
  if (!path) return undefined;
  try {
    const file = await platformFileClient.get<Blob>(path, {
      responseType: 'blob',
      timeout: AVATAR_TIMEOUT,
    });
    const image = normalizeAvatarBlob(file, path);
    // The generation goes along, so that the holder can tie the image to the read it belongs to.
    return image ? avatarUrlHolder.retain(generation, image) : undefined;
  } catch {
    return undefined;
  }
}

/** A name that people would call somebody by; ids that stand in for one do not count. */
function visiblePersonName(value: null | string | undefined): string | undefined {
  if (!value) return undefined;
  const trimmed = value.trim();
  // For "acme@/销售一组" the marker is at 4, so the name starts at 6; a text without the marker is
  // taken whole.
  const at = trimmed.indexOf('@/');
  const name = at === -1 ? trimmed : trimmed.slice(at + 2).trim();
  // Matches 32 hex digits, or the same digits dashed as 8-4-4-4-12.
  const id = /^(?:[\da-f]{32}|[\da-f]{8}(?:-[\da-f]{4}){3}-[\da-f]{12})$/i;
  return name === '' || id.test(name) ? undefined : name;
}

function firstPersonName(...candidates: (null | string | undefined)[]): string | undefined {
  // The order of the arguments is the order of preference.
  return candidates.map(visiblePersonName).find((name) => name !== undefined);
}

function userIdOf({ userId, username }: PlatformUserInfo): string {
  // An id of 0 becomes "0" and is kept; an empty id gives way to the username.
  return textOf(userId) || username || '';
}

/**
 * Keeps a missing value apart from 0 or an empty text, which a plain String() call would not do
 * for null: it would give "null".
 */
function textOf(value: null | number | string | undefined): string | undefined {
  return value === null || value === undefined ? undefined : String(value);
}
