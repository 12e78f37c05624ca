import type { Gateway } from '../../core/types';
import { registerAttendance } from './attendance';
import { registerDictionaries } from './dictionaries';
import { registerHrChoices } from './hr-choices';
import { registerHrMaster } from './hr-master';
import { registerHrRecords } from './hr-records';
import { registerWorkContacts } from './work-contacts';

/** The HR service with its fourteen kinds of records, and what the user centre keeps of the staff. */
export function registerHr(gateway: Gateway): void {
  registerHrRecords(gateway);
  registerHrChoices(gateway);
  registerAttendance(gateway);
  registerHrMaster(gateway);
  registerDictionaries(gateway);
  registerWorkContacts(gateway);
}
