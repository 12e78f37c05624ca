import { reactive, ref, shallowRef } from 'vue';

import { getSelfProfileApi, updateSelfProfileApi } from '@/api/self-profile';
import type { SelfProfile } from '@/api/self-profile';
import { message } from '@/components/controls';
import { useAuthStore } from '@/framework/auth/auth-store';
import { useUserStore } from '@/framework/stores';

import { useSessionGuard } from './session-guard';

/** The user's own profile with the fields that can be changed. */
export function useBaseProfile() {
  const auth = useAuthStore();
  const users = useUserStore();
  const { isCurrent } = useSessionGuard();

  const profile = shallowRef<SelfProfile>();
  const form = reactive({ introduction: '', nickname: '' });
  const loading = ref(false);
  const saving = ref(false);
  const failure = ref('');

  async function load(withUser = false) {
    loading.value = true;
    failure.value = '';
    try {
      const [read] = await Promise.all([
        getSelfProfileApi(),
        withUser ? auth.fetchUserInfo() : undefined,
      ]);
      if (!isCurrent()) return;
      accept(read);
    } catch {
      if (!isCurrent()) return;
      failure.value = '资料读取失败，请重试。';
    }
    loading.value = false;
  }

  async function save() {
    const held = profile.value;
    if (!held || loading.value || saving.value || !isCurrent()) return;
    const nickname = form.nickname.trim();
    if (!nickname) {
      void message.warning('请输入昵称');
      return;
    }
    saving.value = true;
    failure.value = '';
    try {
      const saved = await updateSelfProfileApi({
        expectedIntroduction: held.introduction,
        expectedNickname: held.nickname,
        introduction: form.introduction,
        nickname,
      });
      if (!isCurrent()) return;
      accept(saved);
      showName(saved);
      void message.success('基本信息已保存');
    } catch {
      if (!isCurrent()) return;
      failure.value = '保存未完成，请核对提示；资料冲突时先刷新核对，勿重复提交。';
    }
    saving.value = false;
  }

  function accept(next: SelfProfile) {
    profile.value = next;
    form.nickname = next.nickname;
    form.introduction = next.introduction;
  }

  function showName({ nickname, tenantName }: SelfProfile) {
    if (!users.userInfo) return;
    users.userInfo = {
      ...users.userInfo,
      desc: tenantName,
      displayName: nickname,
      realName: nickname,
    };
  }

  return { failure, form, load, loading, profile, save, saving };
}
