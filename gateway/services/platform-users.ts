import { readFileSync } from 'node:fs';

import type { SelfProfile } from '../../src/api/self-profile';
import { conflict, invalid, notFound } from '../core/error';
import { tenants } from '../core/people';
import type { Gateway, GatewayUser } from '../core/types';

type OwnProfile = Pick<SelfProfile, 'email' | 'introduction' | 'nickname' | 'phone'>;

const avatarPath = '/admin/sys-file/avatars';

/** What people say of themselves, kept by the user centre. */
function profileBook() {
  const profiles = new Map<string, OwnProfile>();
  return (user: GatewayUser) => {
    const known = profiles.get(user.id) ?? {
      email: `${user.username}@example.com`,
      introduction: user.department ? `${user.department}，负责本区域客户的日常联络。` : '',
      nickname: user.name,
      phone: `1380013${user.id}`,
    };
    profiles.set(user.id, known);
    return known;
  };
}

const tenantName = ({ tenantId }: GatewayUser) =>
  tenants.find(({ id }) => id === tenantId)?.name ?? '';

/** The platform's user centre, answering in its envelope. */
export function registerPlatformUsers(gateway: Gateway) {
  const profileOf = gateway.part(profileBook);
  const envelope = <T>(data: T) => ({ code: 0, data });

  gateway.get('/admin/user/info', ({ user }) => {
    const { nickname } = profileOf(user);
    return envelope({
      authorities: user.roles.map(({ code }) => ({ authority: `ROLE_${code}` })),
      avatar: `${avatarPath}/${user.username}.png`,
      dataScopes: user.dataScopes,
      name: user.name,
      nickname,
      permissions: [],
      roleList: user.roles.map(({ code, name }) => ({ roleCode: code, roleName: name })),
      scopeDepartments: user.department ? [{ name: user.department }] : [],
      staff: user.tenantId ? { name: nickname } : null,
      tenant: user.tenantId ? { name: tenantName(user) } : null,
      tenantId: user.tenantId,
      userId: user.id,
      username: user.username,
    });
  });

  gateway.get(`${avatarPath}/:file`, ({ params }) => {
    const owner = gateway.users.find(({ username }) => `${username}.png` === params.file);
    if (!owner) throw notFound();
    const image = readFileSync(new URL(`../assets/avatar-${owner.username}.png`, import.meta.url));
    return new Response(new Uint8Array(image), { headers: { 'Content-Type': 'image/png' } });
  });

  const selfProfile = (user: GatewayUser): SelfProfile => ({
    ...profileOf(user),
    introductionEditable: user.tenantId !== null,
    roleNames: user.roles.map(({ name }) => name),
    tenantName: tenantName(user),
    username: user.username,
  });

  gateway.get('/admin/user/self-profile', ({ user }) => envelope(selfProfile(user)));

  gateway.put<Record<string, string>, unknown>('/admin/user/self-profile', ({ body, user }) => {
    const profile = profileOf(user);
    const { expectedIntroduction, expectedNickname, introduction = '', nickname = '' } = body;
    if (!nickname.trim() || nickname.length > 32)
      throw invalid({ nickname: '请输入 1 至 32 个字' });
    if (expectedNickname !== profile.nickname || expectedIntroduction !== profile.introduction) {
      throw conflict('资料已被修改，请刷新后重试。');
    }
    Object.assign(profile, { introduction, nickname });
    return envelope(selfProfile(user));
  });

  gateway.get('/admin/release/current', ({ query }) => {
    const version = query.get('version') ?? '';
    return envelope({
      changes: ['客户列表支持按最近跟进排序', '手机端写跟进时保留未提交的内容', '修复已知问题'],
      publishedAt: '2026-12-03',
      title: 'CorvaneCRM 版本说明',
      version: version.split('-')[0],
    });
  });
}
