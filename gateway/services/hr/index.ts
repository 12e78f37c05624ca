import type { Gateway } from '../../core/types';
import { registerAttendance } from './attendance';
import { registerHrChoices } from './hr-choices';
import { registerHrMaster } from './hr-master';
import { registerHrRecords } from './hr-records';

/** The HR service: fourteen kinds of records, working days, and what their forms offer. */
export function registerHr(gateway: Gateway): void {
  registerHrRecords(gateway);
  registerHrChoices(gateway);
  registerAttendance(gateway);
  registerHrMaster(gateway);
}
