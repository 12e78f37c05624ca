import type { BackPlan } from '@/shell/back-planner';

/** What the container does with the running application. */
export interface BusinessBridge {
  back: () => void;
  /** True when a sheet was open. */
  closeTopLayer: () => boolean;
  currentRoute: () => { fullPath: string; name?: string; path: string };
  hasSession: () => boolean;
  mobileLayout: () => boolean;
  /** Null on the desktop face. */
  mobilePlan: () => BackPlan | null;
  /** Rejects when the navigation did not succeed. */
  replace: (location: string) => Promise<void>;
  /** Whether the open page stays: it goes on with this sign-in, or its user is signed in already. */
  takeSignIn: (callback: string) => boolean;
}

/** Built on the application's own modules, once they are loaded anyway. */
export async function createBusinessBridge(): Promise<BusinessBridge> {
  const [{ router }, stores, navigation, layout, planner, sheets, signIn] = await Promise.all([
    import('@/router'),
    import('@/framework/stores'),
    import('@/shell/navigation'),
    import('@/shell/layout-decision'),
    import('@/shell/back-planner'),
    import('@/shell/sheet-stack'),
    import('@/framework/session/sign-in-elsewhere'),
  ]);
  const access = stores.useAccessStore();

  const currentRoute = () => {
    const { fullPath, name, path } = router.currentRoute.value;
    return { fullPath, name: textName(name), path };
  };

  const hasSession = () => Boolean(access.accessToken) && !access.loginExpired;

  return {
    back: () => router.back(),
    closeTopLayer() {
      const top = sheets.topSheet();
      top?.close('back');
      return top !== undefined;
    },
    currentRoute,
    hasSession,
    mobileLayout: layout.isMobileLayout,
    mobilePlan() {
      if (!layout.isMobileLayout()) return null;
      const { fullPath, name } = currentRoute();
      return planner.planBack({
        currentFullPath: fullPath,
        historyBack: router.options.history.state.back,
        name,
        navigation: navigation.buildMobileNavigation(
          navigation.authorizedPages(access.accessRoutes),
        ),
        resolveName(location) {
          try {
            return textName(router.resolve(location).name);
          } catch {
            return undefined;
          }
        },
      });
    },
    async replace(location) {
      const failure = await router.replace(location);
      if (failure) throw failure;
    },
    takeSignIn(callback) {
      const answer = Object.fromEntries(new URL(callback).searchParams.entries());
      // With a tab that it kept the browser opens an old answer once more.
      return signIn.takeSignIn(answer) || (hasSession() && !signIn.isPending(answer));
    },
  };
}

function textName(name: unknown): string | undefined {
  return typeof name === 'string' ? name : undefined;
}
