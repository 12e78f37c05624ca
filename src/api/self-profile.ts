/*
 * Reads and replaces one profile at a fixed path; no user id is sent, and both calls resolve to a
 * `SelfProfile`.
 */
import { platformRequestClient } from './request';

export interface SelfProfile {
  email: string;
  introduction: string;
  introductionEditable: boolean;
  nickname: string;
  phone: string;
  roleNames: string[];
  tenantName: string;
  username: string;
}

export interface SelfProfileUpdate {
  /**
   * The `expected` pair travels in the same body as the new values; nothing here compares them.
   */
  expectedIntroduction: string;
  expectedNickname: string;
  introduction: string;
  nickname: string;
}

const path = '/admin/user/self-profile';

export function getSelfProfileApi(): Promise<SelfProfile> {
  return platformRequestClient.get<SelfProfile>(path);
}

export function updateSelfProfileApi(update: SelfProfileUpdate): Promise<SelfProfile> {
  return platformRequestClient.put<SelfProfile>(path, update);
}
