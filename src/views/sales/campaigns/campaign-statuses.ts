/*
 * Turns a raw campaign or sign-up status code into the entry that a page or card shows. Each
 * function hands `codeEntry` the code, the labels of its own kind and the matching tones below.
 */
import { CAMPAIGN_STATUS_LABELS, SUBMISSION_STATUS_LABELS } from '@/api/sales/marketing-rules';
import { codeEntry } from '@/shared/crm-enum';
import type { CrmEnumEntry, SemanticTone } from '@/shared/crm-enum';

const CAMPAIGN_TONES: Readonly<Record<string, SemanticTone>> = {
  ACTIVE: 'success',
  DRAFT: 'neutral',
  ENDED: 'neutral',
  PAUSED: 'warning',
};

const SIGN_UP_TONES: Readonly<Record<string, SemanticTone>> = {
  CONVERTED: 'success',
  LINKED: 'success',
  PENDING: 'warning',
  REJECTED: 'neutral',
};

/**
 * The code is taken as `unknown`, so one outside the tables can be passed too: 'ARCHIVED' comes
 * back as an entry with `known: false`.
 */
export const campaignStatusEntry = (status: unknown): CrmEnumEntry =>
  codeEntry(status, CAMPAIGN_STATUS_LABELS, CAMPAIGN_TONES);

export const signUpStatusEntry = (status: unknown): CrmEnumEntry =>
  codeEntry(status, SUBMISSION_STATUS_LABELS, SIGN_UP_TONES);
