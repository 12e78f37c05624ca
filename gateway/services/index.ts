import type { Gateway } from '../core/types';
import { registerAcquisition } from './acquisition';
import { registerApprovals } from './approvals';
import { registerAssignments } from './assignments';
import { registerAssistant } from './assistant';
import { registerCalendar } from './calendar';
import { registerCampaigns } from './campaigns';
import { registerChannels } from './channels';
import { registerCockpit } from './cockpit';
import { registerCommunications } from './communications';
import { registerConfiguration } from './configuration';
import { registerConversations } from './conversations';
import { registerCustomers } from './customers';
import { registerDocuments } from './documents';
import { registerFollowUps } from './follow-ups';
import { registerHr } from './hr';
import { registerIntelligence } from './intelligence';
import { registerLeads } from './leads';
import { registerManagedAi } from './managed-ai';
import { registerNavigation } from './navigation';
import { registerNewMedia } from './new-media';
import { registerNotifications } from './notifications';
import { registerOfficeContent } from './office-content';
import { registerOfficeTasks } from './office-tasks';
import { registerOpportunities } from './opportunities';
import { registerPoolPolicy } from './pool-policy';
import { registerProjects } from './projects';
import { registerQuestions } from './questions';
import { registerRecordFiles } from './record-files';
import { registerRecordPeople } from './record-people';
import { registerReminders } from './reminders';
import { registerRuntimeConfig } from './runtime-config';
import { registerSalesReports } from './sales-reports';
import { registerTenantExports } from './tenant-exports';
import { registerTodos } from './todos';
import { registerTrade } from './trade';
import { registerVirtualOperator } from './virtual-operator';

/** Every service that the business pages call; one line each. */
export const services: readonly ((gateway: Gateway) => void)[] = [
  registerRuntimeConfig,
  registerNavigation,
  registerConfiguration,
  registerPoolPolicy,
  registerCustomers,
  registerAssignments,
  registerFollowUps,
  registerLeads,
  registerAcquisition,
  registerCampaigns,
  registerOpportunities,
  registerDocuments,
  registerTrade,
  registerProjects,
  registerHr,
  registerChannels,
  registerConversations,
  registerCommunications,
  registerRecordFiles,
  registerRecordPeople,
  registerApprovals,
  registerTodos,
  registerSalesReports,
  registerVirtualOperator,
  registerCalendar,
  registerOfficeContent,
  registerOfficeTasks,
  registerReminders,
  registerNotifications,
  registerNewMedia,
  registerManagedAi,
  registerIntelligence,
  registerAssistant,
  registerQuestions,
  registerCockpit,
  registerTenantExports,
];
