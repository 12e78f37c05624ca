/*
 * Converts an account between its stored form, the editable form and the request bodies for
 * creating and updating. formOfAccount replaces missing values so that inputs have something to
 * hold. newAccountOf and changedAccountOf build on the same common fields but treat blank texts
 * differently. Neither body has a requestId, which the caller must add.
 */
import type {
  AccountLifecycle,
  AccountTier,
  MediaAccount,
  MediaAccountCreate,
  MediaAccountUpdate,
  MobileCarrier,
  PublishMode,
  SupportedFormats,
} from '@/api/agent/new-media/accounts';
import { filledTexts } from '@/api/agent/new-media/media-request';

export interface MediaAccountForm {
  accountName: string;
  accountTier: AccountTier;
  apiPublishMode: PublishMode;
  /**
   * Id of a stored contact to reuse; an empty string means none is chosen.
   */
  boundEmailId: string;
  boundMobileId: string;
  /**
   * An explicit wish to unbind, needed because a blank boundEmailId or plainEmail leaves the
   * stored address as it is.
   */
  clearBoundEmail: boolean;
  clearBoundMobile: boolean;
  consultationEntry: string;
  entitySubject: string;
  homepageUrl: string;
  lifecycleStatus: AccountLifecycle;
  mobileCarrier: MobileCarrier;
  ownerName: string;
  plainEmail: string;
  plainLoginCredential: string;
  plainMobile: string;
  platformCode: string;
  platformUid: string;
  productLineCode: string;
  remark: string;
  supportedFormats: SupportedFormats;
}

/** Emptied with every other secret of the page */
export const ACCOUNT_SECRETS = ['plainEmail', 'plainLoginCredential', 'plainMobile'] as const;

export const CARRIER_LABELS: Readonly<Record<MobileCarrier, string>> = {
  CHINA_TELECOM: '中国电信',
  CHINA_MOBILE: '中国移动',
  CHINA_UNICOM: '中国联通',
};

/**
 * The entry and the subject start with real texts, which are sent with a new account unless the
 * user clears them.
 */
export const emptyAccountForm = (): MediaAccountForm => ({
  accountName: '',
  accountTier: 'KNOWLEDGE_IP',
  apiPublishMode: 'ASSISTED_PACKAGE',
  boundEmailId: '',
  boundMobileId: '',
  clearBoundEmail: false,
  clearBoundMobile: false,
  consultationEntry: '评论区置顶预约链接',
  entitySubject: '个人实名创作者',
  homepageUrl: '',
  lifecycleStatus: 'ACTIVE',
  mobileCarrier: 'CHINA_TELECOM',
  ownerName: '',
  plainEmail: '',
  plainLoginCredential: '',
  plainMobile: '',
  platformCode: 'XIAOHONGSHU',
  platformUid: '',
  productLineCode: 'CORVANE_CRM',
  remark: '',
  supportedFormats: 'ARTICLE_AND_VIDEO',
});

/**
 * Starts from the empty form, so the secrets are blank and both clear flags are false whenever an
 * account is opened. The carrier is not taken from the account either and shows the default.
 * ownerName is passed in by the caller instead of being read from the account.
 */
export const formOfAccount = (account: MediaAccount, ownerName: string): MediaAccountForm => ({
  ...emptyAccountForm(),
  accountName: account.accountName,
  accountTier: account.accountTier,
  apiPublishMode: account.apiPublishMode ?? 'ASSISTED_PACKAGE',
  boundEmailId: account.boundEmailId ?? '',
  boundMobileId: account.boundMobileId ?? '',
  consultationEntry: account.consultationEntry ?? '',
  entitySubject: account.entitySubject ?? '个人实名创作者',
  homepageUrl: account.homepageUrl ?? '',
  lifecycleStatus: account.lifecycleStatus,
  ownerName,
  platformCode: account.platformCode,
  platformUid: account.platformUid ?? '',
  productLineCode: account.productLineCode,
  remark: account.remark ?? '',
  supportedFormats: account.supportedFormats ?? 'ARTICLE_AND_VIDEO',
});

/** A new mobile number, e-mail address or password; none leaves what is stored. */
function bindingsOf(form: MediaAccountForm) {
  const { boundEmailId, boundMobileId, plainEmail, plainLoginCredential, plainMobile } = form;
  const typed = filledTexts({
    boundEmailId,
    boundMobileId,
    plainEmail,
    plainLoginCredential,
    plainMobile,
  });
  // The carrier goes along only with a newly typed number. Otherwise the form's default,
  // CHINA_TELECOM, would be sent for a stored number that may belong to another carrier. Spreading
  // an empty or undefined plainMobile adds no field.
  return { ...typed, ...(typed.plainMobile && { mobileCarrier: form.mobileCarrier }) };
}

const commonFields = (form: MediaAccountForm) => ({
  accountName: form.accountName.trim(),
  accountTier: form.accountTier,
  apiPublishMode: form.apiPublishMode,
  productLineCode: form.productLineCode,
  supportedFormats: form.supportedFormats,
  ...bindingsOf(form),
});

/**
 * Trimmed but not filtered, so that each caller can decide what a blank text means.
 */
const textFields = (form: MediaAccountForm) => ({
  consultationEntry: form.consultationEntry.trim(),
  entitySubject: form.entitySubject.trim(),
  homepageUrl: form.homepageUrl.trim(),
  ownerName: form.ownerName.trim(),
  platformUid: form.platformUid.trim(),
  remark: form.remark.trim(),
});

/**
 * A new account has nothing to clear, so its blank texts pass through filledTexts and the clear
 * flags and lifecycle are left out.
 */
export const newAccountOf = (form: MediaAccountForm): Omit<MediaAccountCreate, 'requestId'> => ({
  ...commonFields(form),
  ...filledTexts(textFields(form)),
  platformCode: form.platformCode,
});

/**
 * Blank texts are sent as they are: emptying the remark sends an empty string, which tells the
 * server to clear it. The platform is not included.
 */
export const changedAccountOf = (
  form: MediaAccountForm,
): Omit<MediaAccountUpdate, 'requestId'> => ({
  ...commonFields(form),
  ...textFields(form),
  clearBoundEmail: form.clearBoundEmail,
  clearBoundMobile: form.clearBoundMobile,
  lifecycleStatus: form.lifecycleStatus,
});
