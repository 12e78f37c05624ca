/*
 * Decides where a failed request appears on screen and what the screen does alongside.
 * placeFailure picks a rule by the failure's situation, the rule chooses a carrier from the
 * surface and the action, and completePlacement fills in the flags that the rule left open. Rules
 * lean on each other: a missing record, for instance, can end up placed like an ordinary failed
 * read. Within a rule the order of the checks matters, since later branches rely on surfaces and
 * actions already dealt with. Nothing here draws or keeps state; the caller has to carry out the
 * placement it gets back.
 */
import type { FailureAction, FailureSituation } from './request-error';
import { READ_FAILURE_ACTIONS } from './request-error';

export type FailureSurface =
  'desktop-overlay' | 'desktop-page' | 'mobile-page' | 'mobile-sheet' | 'public';

export interface FailureContext {
  action: FailureAction;
  surface: FailureSurface;
}

type FailureCarrier =
  | 'block'
  | 'blocking-dialog'
  | 'carrier-alert'
  | 'empty'
  | 'field'
  | 'footer'
  | 'full-page'
  | 'none'
  | 'notification'
  | 'offline-banner'
  | 'page-alert'
  | 'record-block';

type FailurePage =
  | 'callback-result'
  | 'forbidden'
  | 'login-result'
  | 'not-found'
  | 'offline'
  | 'public-closed'
  | 'unavailable'
  | 'unreadable';

/** Where a failure is shown, and what the screen does besides. */
export interface FailurePlacement {
  /**
   * Off unless a rule asks for it; notificationPlacement does, and its callers can switch it off
   * again through extras.
   */
  autoClose: boolean;
  carrier: FailureCarrier;
  /** The drawer, dialog or sheet closes before the notification shows. */
  closeCarrierFirst: boolean;
  /** State shown in the page's place beside the alert. */
  companion?: 'load-failed' | 'no-permission';
  emptyKind?: 'no-permission';
  /**
   * Defaults to true for `carrier-alert` and `field` only, so a rule that ends in a `page-alert`
   * has to set it itself.
   */
  keepInput: boolean;
  /** Submitting stays locked until the outcome of the earlier request is known. */
  lockSubmit: boolean;
  page?: FailurePage;
  /**
   * Defaults to true for alerts and notifications outside the public surface.
   */
  recordInNotes: boolean;
  refreshList: boolean;
  reread: boolean;
  small: boolean;
  /** Carrier of field errors that match no field. */
  unmatched?: FailureCarrier;
  verify: boolean;
  warning: boolean;
}

/**
 * A rule must name its carrier, because completePlacement derives other defaults from it.
 */
type PlacementRule = Partial<FailurePlacement> & { carrier: FailureCarrier };
type Extras = Partial<FailurePlacement>;

const isRead = (action: FailureAction) => READ_FAILURE_ACTIONS.has(action);
const isOverlay = (surface: FailureSurface) =>
  surface === 'desktop-overlay' || surface === 'mobile-sheet';

/**
 * Makes the same split as formAlertPlacement, so the two have to change together.
 */
export const UNMATCHED_FIELD_CARRIER: Readonly<Record<FailureSurface, FailureCarrier>> =
  Object.freeze({
    'desktop-overlay': 'carrier-alert',
    'desktop-page': 'page-alert',
    'mobile-page': 'carrier-alert',
    'mobile-sheet': 'carrier-alert',
    public: 'carrier-alert',
  });

function fullPagePlacement(page: FailurePage): PlacementRule {
  return { carrier: 'full-page', page, recordInNotes: false };
}

/**
 * Extras come after the two defaults and can override them, but the carrier comes last and cannot
 * be replaced. Only an `action` closes its overlay first; a submit does not.
 */
function notificationPlacement(
  surface: FailureSurface,
  action: FailureAction,
  extras: Extras = {},
): PlacementRule {
  return {
    autoClose: true,
    closeCarrierFirst: action === 'action' && isOverlay(surface),
    ...extras,
    carrier: 'notification',
  };
}

function emptyStatePlacement(emptyKind: 'no-permission'): PlacementRule {
  return { carrier: 'empty', emptyKind, recordInNotes: false, small: true };
}

/** The alert above a form, within the form's own page, dialog or sheet. */
function formAlertPlacement(surface: FailureSurface, extras: Extras): PlacementRule {
  return { ...extras, carrier: surface === 'desktop-page' ? 'page-alert' : 'carrier-alert' };
}

/**
 * The checks run from the widest case to the narrowest. A `read-more` ends in the footer on a
 * mobile page, in a block on an overlay and in a page alert on a desktop page.
 */
function readFailurePlacement(surface: FailureSurface, action: FailureAction): PlacementRule {
  if (surface === 'public') {
    return fullPagePlacement(action === 'login' ? 'login-result' : 'unavailable');
  }
  if (action === 'route') return fullPagePlacement('unavailable');
  if (action === 'read-more' && surface === 'mobile-page') return { carrier: 'footer' };
  if (action === 'read-block' || isOverlay(surface)) return { carrier: 'block' };
  return { carrier: 'page-alert', companion: 'load-failed' };
}

/**
 * The parameter desktopSubmitCarrier counts only for a submit on a desktop page. Elsewhere a
 * submit gets a `carrier-alert`, and other actions get a notification.
 */
function writeFailurePlacement(
  surface: FailureSurface,
  action: FailureAction,
  desktopSubmitCarrier: 'notification' | 'page-alert',
  extras: Extras = {},
): PlacementRule {
  if (surface === 'public') return { keepInput: true, ...extras, carrier: 'carrier-alert' };
  if (action !== 'submit') return notificationPlacement(surface, action, extras);
  const carrier = surface === 'desktop-page' ? desktopSubmitCarrier : 'carrier-alert';
  // A refused submit on a desktop page shows both ways: `business-rejected` passes `page-alert`
  // and keeps the input, while `forbidden` passes `notification` and leaves keepInput at its
  // default, false.
  return carrier === 'notification'
    ? notificationPlacement(surface, action, extras)
    : { keepInput: true, ...extras, carrier };
}

function forbiddenPlacement(surface: FailureSurface, action: FailureAction): PlacementRule {
  if (surface === 'public') {
    return fullPagePlacement(action === 'callback' ? 'callback-result' : 'forbidden');
  }
  // Public has already returned, so when this is false the surface is an overlay or a sheet.
  const page = surface === 'desktop-page' || surface === 'mobile-page';
  switch (action) {
    case 'action':
    case 'submit': {
      return writeFailurePlacement(surface, action, 'notification');
    }
    case 'open-record': {
      if (surface === 'desktop-overlay') return { carrier: 'record-block', recordInNotes: false };
      // The desktop overlay is handled above, so the empty state here is for the mobile sheet.
      return page ? fullPagePlacement('unreadable') : emptyStatePlacement('no-permission');
    }
    case 'read-main': {
      return page
        ? { carrier: 'page-alert', companion: 'no-permission' }
        : emptyStatePlacement('no-permission');
    }
    case 'read-more': {
      return surface === 'mobile-page'
        ? { carrier: 'footer' }
        : emptyStatePlacement('no-permission');
    }
    case 'route': {
      return fullPagePlacement('forbidden');
    }
    default: {
      return emptyStatePlacement('no-permission');
    }
  }
}

function notFoundPlacement(surface: FailureSurface, action: FailureAction): PlacementRule {
  if (surface === 'public') {
    return fullPagePlacement(action === 'route' ? 'not-found' : 'public-closed');
  }
  if (action === 'route') return fullPagePlacement('not-found');
  // Both outcomes refresh the list, which may still show the missing record.
  if (surface === 'desktop-overlay') {
    return action === 'action'
      ? notificationPlacement(surface, action, { refreshList: true })
      : { carrier: 'record-block', recordInNotes: false, refreshList: true };
  }
  // Stands before the read check so that opening a record gets the `unreadable` page whether or
  // not it counts as a read. This holds for a mobile sheet too, unlike in forbiddenPlacement.
  if (action === 'open-record') return fullPagePlacement('unreadable');
  if (isRead(action)) return readFailurePlacement(surface, action);
  if (surface === 'mobile-page' && action === 'submit') {
    return { carrier: 'carrier-alert', keepInput: true };
  }
  // The record of a sheet is gone, so the sheet goes too, whatever it was doing.
  const shownAs = surface === 'mobile-sheet' ? 'action' : action;
  // Passing `action` for a sheet is what makes notificationPlacement set closeCarrierFirst, even
  // after a submit.
  return notificationPlacement(surface, shownAs, { refreshList: true });
}

function offlinePlacement(surface: FailureSurface, action: FailureAction): PlacementRule {
  if (surface === 'public') {
    return isRead(action)
      ? fullPagePlacement('offline')
      : { carrier: 'carrier-alert', keepInput: true, recordInNotes: false };
  }
  // A route on a desktop page is not caught here and falls through to the offline banner.
  if (action === 'route' && surface === 'mobile-page') return fullPagePlacement('offline');
  if (action === 'submit') {
    // keepInput is spelled out because on a desktop page this becomes a `page-alert`, which would
    // not keep it by default.
    return formAlertPlacement(surface, { keepInput: true, recordInNotes: false });
  }
  if (action === 'action') return notificationPlacement(surface, action, { recordInNotes: false });
  return {
    carrier: surface === 'mobile-sheet' ? 'block' : 'offline-banner',
    recordInNotes: false,
  };
}

/**
 * Keyed by every situation, so a new one does not compile until it has a rule.
 */
const FAILURE_PLACEMENT_TABLE: Record<
  FailureSituation,
  (surface: FailureSurface, action: FailureAction) => PlacementRule
> = {
  aborted: () => ({ carrier: 'none', keepInput: true, recordInNotes: false }),
  'business-rejected': (surface, action) => {
    // Has to come before the read check: readFailurePlacement would answer a public login with the
    // `login-result` page instead of leaving the form in place.
    if (surface === 'public' && action === 'login') {
      return { carrier: 'carrier-alert', keepInput: true };
    }
    return isRead(action)
      ? readFailurePlacement(surface, action)
      : writeFailurePlacement(surface, action, 'page-alert');
  },
  'field-invalid': (surface, action) =>
    surface === 'public' && action === 'login'
      ? { carrier: 'carrier-alert', keepInput: true }
      : {
          carrier: 'field',
          keepInput: true,
          recordInNotes: false,
          unmatched: UNMATCHED_FIELD_CARRIER[surface],
        },
  forbidden: forbiddenPlacement,
  'not-found': notFoundPlacement,
  offline: offlinePlacement,
  'partial-failure': (surface) => {
    if (surface === 'desktop-overlay') {
      return { carrier: 'block', recordInNotes: false, warning: true };
    }
    if (surface === 'public') return { carrier: 'carrier-alert', warning: true };
    // Built by hand rather than with notificationPlacement, so that a sheet closes first whatever
    // the action was.
    return {
      autoClose: false,
      carrier: 'notification',
      closeCarrierFirst: surface === 'mobile-sheet',
      warning: true,
    };
  },
  'session-expired': (surface, action) =>
    surface === 'public'
      ? fullPagePlacement(action === 'callback' ? 'callback-result' : 'login-result')
      : { carrier: 'blocking-dialog', keepInput: true, recordInNotes: false },
  unavailable: (surface, action) =>
    isRead(action)
      ? readFailurePlacement(surface, action)
      : writeFailurePlacement(surface, action, 'notification', { autoClose: false }),
  'unknown-outcome': (surface, action) =>
    surface === 'public' || action === 'submit'
      ? formAlertPlacement(surface, { keepInput: true, lockSubmit: true, verify: true })
      : notificationPlacement(surface, action, { autoClose: false, verify: true }),
};

/**
 * The rule is spread last, so what it states wins over the defaults. For example, `page-alert`
 * with `load-failed` on a desktop page gains recordInNotes true and keepInput false.
 */
function completePlacement(rule: PlacementRule, surface: FailureSurface): FailurePlacement {
  const { carrier } = rule;
  const alerts =
    carrier === 'carrier-alert' || carrier === 'notification' || carrier === 'page-alert';
  return {
    autoClose: false,
    closeCarrierFirst: false,
    keepInput: carrier === 'carrier-alert' || carrier === 'field',
    lockSubmit: false,
    recordInNotes: alerts && surface !== 'public',
    refreshList: false,
    reread: false,
    small: false,
    verify: false,
    warning: false,
    ...rule,
  };
}

/**
 * Example: `unknown-outcome` for a submit on `desktop-page` goes through formAlertPlacement to a
 * `page-alert` with keepInput, lockSubmit and verify set; completePlacement then adds
 * recordInNotes true and leaves autoClose false.
 */
export function placeFailure(
  situation: FailureSituation,
  context: FailureContext,
): FailurePlacement {
  const { action, surface } = context;
  return completePlacement(FAILURE_PLACEMENT_TABLE[situation](surface, action), surface);
}
