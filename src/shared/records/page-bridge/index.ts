export { notifyRecordDrawerOpen, setRecordDrawerOpenHandler } from './drawer-open';
