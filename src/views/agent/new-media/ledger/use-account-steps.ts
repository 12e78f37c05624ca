import { watch } from 'vue';

import type { Workbench } from '../workbench/use-workbench';
import { useAccountForm } from './use-account-form';
import { useAccountRemoval } from './use-account-removal';
import { useCredentialReveal } from './use-credential-reveal';
import { useInterfaceConfig } from './use-interface-config';

/** What can be done with an account of the ledger, opened as the page asks for it */
export function useAccountSteps(workbench: Workbench) {
  const { accountStep } = workbench;
  const account = useAccountForm(workbench);
  const config = useInterfaceConfig(workbench);
  const credentials = useCredentialReveal(workbench);
  const removal = useAccountRemoval(workbench);

  const drawer = {
    giveWay: async () => {
      await account.close();
      return !account.open.value;
    },
  };
  workbench.join(drawer);

  const steps = {
    delete: removal.startDeletion,
    edit: account.edit,
    interfaces: config.start,
    merge: removal.startMerge,
    reveal: credentials.start,
  };

  watch(
    accountStep,
    async (asked) => {
      if (!asked) return;
      accountStep.value = undefined;
      // What was typed into the drawer beside the list is asked about before it shows another account.
      const replaces = asked.step === 'create' || asked.step === 'edit';
      if (replaces && !((await account.mayDrop()) && (await workbench.makeRoom(drawer)))) return;
      if (asked.step === 'create') account.create();
      else if (asked.account) steps[asked.step](asked.account);
    },
    { immediate: true },
  );

  return { account, config, credentials, removal };
}
