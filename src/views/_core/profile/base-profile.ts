/*
 * Reads the user's own profile into a form, saves what was changed and keeps typed text through a
 * second read. The profile holds the state last read or saved, and the form holds what is on
 * screen; the difference between them is what the drop guard protects. A read goes through renew,
 * which spares typed text, while a save and a reset go through accept, which overwrites the form.
 * After each request the session guard decides whether the answer still counts.
 */
import { computed, reactive, ref, shallowRef } from 'vue';

import { getSelfProfileApi, updateSelfProfileApi } from '@/api/self-profile';
import type { SelfProfile } from '@/api/self-profile';
import { message } from '@/components/controls';
import { useAuthStore } from '@/framework/auth/auth-store';
import { onSignedInAgain } from '@/framework/session/signed-in-again';
import { useUserStore } from '@/framework/stores';
import { keepTyped } from '@/records/writes/keep-typed';
import { useDropGuard } from '@/records/desktop/use-drop-guard';

import { useSessionGuard } from './session-guard';

const LABELS = { introduction: '个人简介', nickname: '昵称' };
const fieldsOf = ({ introduction, nickname }: SelfProfile) => ({ introduction, nickname });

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
  /** What was changed elsewhere in the very fields that were typed into */
  const changed = ref('');

  // Before the first read there is no profile, so the form is compared with itself and is not
  // dirty.
  const dirty = computed(() => {
    const { introduction, nickname } = profile.value ?? form;
    return form.nickname !== nickname || form.introduction !== introduction;
  });
  useDropGuard({
    busy: () => saving.value,
    dirty: () => dirty.value,
    open: () => false,
    questions: { drop: ['放弃尚未保存的资料？'], leave: ['放弃尚未保存的资料并离开？'] },
    // Resetting puts the last known profile back into the form; before the first read there is
    // nothing to put back.
    reset: () => profile.value && accept(profile.value),
  });

  // What the lost session kept from being read, or from being saved, can go on.
  onSignedInAgain(() => {
    // When the session ends during a request, load and save return without lowering their flags.
    // Saving is released here for another press, while a read that hangs or failed is started
    // anew.
    saving.value = false;
    if (loading.value || failure.value) void load();
  });

  async function load(withUser = false) {
    loading.value = true;
    failure.value = '';
    changed.value = '';
    try {
      // Both are awaited together: if reading the user fails, the profile just read is not taken
      // over either.
      const [read] = await Promise.all([
        getSelfProfileApi(),
        withUser ? auth.fetchUserInfo() : undefined,
      ]);
      if (!isCurrent()) return;
      renew(read);
    } catch {
      if (!isCurrent()) return;
      failure.value = '资料读取失败，请重试。';
    }
    loading.value = false;
  }

  async function save() {
    const held = profile.value;
    // Nothing is sent before a first read, during another request, or for a session that is no
    // longer the current one.
    if (!held || loading.value || saving.value || !isCurrent()) return;
    // A nickname of blanks only is refused like an empty one. The introduction is sent as it was
    // typed and may be empty.
    const nickname = form.nickname.trim();
    if (!nickname) {
      void message.warning('请输入昵称');
      return;
    }
    saving.value = true;
    failure.value = '';
    changed.value = '';
    try {
      const saved = await updateSelfProfileApi({
        expectedIntroduction: held.introduction,
        expectedNickname: held.nickname,
        introduction: form.introduction,
        nickname,
      });
      if (!isCurrent()) return;
      // The form takes the saved answer, so it shows the nickname as stored, without the blanks
      // around it that were typed, and is no longer dirty.
      accept(saved);
      showName(saved);
      void message.success('基本信息已保存');
    } catch {
      if (!isCurrent()) return;
      failure.value = '保存未完成，请核对提示；资料冲突时先刷新核对，勿重复提交。';
    }
    saving.value = false;
  }

  /** What was typed stays. */
  function renew(next: SelfProfile) {
    // The first read has nothing typed to spare and fills the whole form.
    if (!profile.value) return accept(next);
    const latest = fieldsOf(next);
    // The base has to come from the old profile, before it is replaced below: only against it can
    // a typed field be told from an untouched one.
    const base = fieldsOf(profile.value);
    changed.value = keepTyped({ base, form, intro: '已在别处修改', labels: LABELS, latest });
    profile.value = next;
  }

  function accept(next: SelfProfile) {
    profile.value = next;
    Object.assign(form, fieldsOf(next));
  }

  // Carries the new name into the user store, so that what reads the name there need not wait for
  // another fetch of the user.
  function showName({ nickname, tenantName }: SelfProfile) {
    if (!users.userInfo) return;
    users.userInfo = {
      ...users.userInfo,
      desc: tenantName,
      displayName: nickname,
      realName: nickname,
    };
  }

  return { changed, failure, form, load, loading, profile, save, saving };
}
