/*
 * Gives the state of an import batch and the switch of a source their label and tone, both by way
 * of codeEntry.
 */
import { ACQUISITION_LABELS } from '@/api/sales/acquisition-rules';
import { codeEntry } from '@/shared/crm-enum';
import type { CrmEnumEntry, SemanticTone } from '@/shared/crm-enum';

const IMPORT_TONES: Readonly<Record<string, SemanticTone>> = {
  CANCELLED: 'neutral',
  DONE: 'success',
  PREVIEW: 'warning',
  RUNNING: 'info',
};

/**
 * The same codes as in the tones above; a state added to one needs adding to the other.
 */
export const IMPORT_STATES = ['PREVIEW', 'RUNNING', 'DONE', 'CANCELLED'];

export const importBatchStatusEntry = (state: unknown): CrmEnumEntry =>
  codeEntry(state, ACQUISITION_LABELS, IMPORT_TONES);

/** True and false as codes, so that anything else is unknown. */
export const inboundSourceStatusEntry = (enabled: unknown): CrmEnumEntry =>
  codeEntry(
    typeof enabled === 'boolean' ? String(enabled) : '',
    { false: '已停用', true: '已启用' },
    { false: 'neutral', true: 'success' },
  );
