export * from './follow-up-labels';
export * from './list-entry';
export * from './member-picks';
export * from './opportunity-stages';
export * from './ownership-labels';
export * from './record-actions';
export * from './record-cards';
export * from './record-menus';
export * from './route-context';
export { provideSalesDirectory, useSalesDirectory, type SalesDirectory } from './sales-directory';
export * from './sales-formats';
export * from './sales-labels';
export { useAssignmentMembers, type AssignmentMembers } from './use-assignment-members';
export { useListLink } from './use-list-link';
export { useSalesPage, type SalesPageTools } from './use-sales-page';
export {
  nextPanelKey,
  useSalesPanels,
  type SalesPanel,
  type SalesPanelStack,
} from './use-sales-panels';
