type AgentModule = 'channel' | 'office' | 'project' | 'sales';
type AgentFormMode = 'create' | 'edit' | 'none' | 'view';
export type AgentFieldType =
  'boolean' | 'date' | 'datetime' | 'entity_ref' | 'money' | 'select' | 'text' | 'textarea';

export interface AgentFieldMeta {
  key: string;
  label: string;
  readonly?: boolean;
  required?: boolean;
  /** Text when absent. */
  type?: AgentFieldType;
}

/** What a page shows just now. */
export interface AgentSurfaceState {
  /** Upper-case codes, such as `REFRESH_LIST`. */
  availableToolbarActions: string[];
  /** The open form holds input that was not saved. */
  dirtyDraft: boolean;
  drawerOpen: boolean;
  fieldMeta: AgentFieldMeta[];
  filterFields: Record<string, unknown>;
  /** Empty while no form is open. */
  formFields: Record<string, unknown>;
  formMode: AgentFormMode;
  /** By field; an error of the whole form stands under `form`. */
  validationErrors: Record<string, string>;
}

export interface SurfaceCommandResult {
  /** The fields that the page changed. */
  highlightedKeys?: string[];
  message?: string;
  ok: boolean;
  validationErrors?: Record<string, string>;
}

export interface EntityCandidate {
  id: string;
  label: string;
  /** Tells it from others of the same name. */
  subtitle?: string;
}

export interface EntityRefSelection {
  candidates?: EntityCandidate[];
  message?: string;
  selected?: EntityCandidate;
  status: 'AMBIGUOUS' | 'NOT_FOUND' | 'SELECTED';
}

export interface SurfaceSaveResult {
  domain?: AgentModule;
  entityType?: string;
  error?: string;
  ok: boolean;
  recordId?: string;
  /** One sentence for the user. */
  summary?: string;
  /** Where the record opens. */
  targetRoute?: string;
  validationErrors?: Record<string, string>;
  /** The agent service may withdraw the record later as a draft. */
  withdrawable?: boolean;
}

type Answer<T> = Promise<T> | T;

/** What a desktop page lets the assistant do on it; it leaves out what it does not offer. */
export interface AgentSurface {
  applyQueryFilter?: (filters: Record<string, unknown>) => Answer<SurfaceCommandResult>;
  fillFormDraft?: (fields: Record<string, unknown>) => Answer<SurfaceCommandResult>;
  getState: () => AgentSurfaceState;
  /** True while the page loads or writes. */
  isBusy?: () => boolean;
  module: AgentModule;
  /** The higher one is chosen when several surfaces share a route. */
  priority?: number;
  /** The path, without query, on which the surface is live. */
  routePath: string;
  /** The request id is the same in every browser of the user: a service that takes it saves once. */
  saveNewDraftRecord?: (requestId?: string) => Answer<SurfaceSaveResult>;
  selectEntityRef?: (
    selector: string,
    keyword: string,
    targetId?: string,
  ) => Answer<EntityRefSelection>;
  submitConfirmedAction?: (requestId?: string) => Answer<SurfaceSaveResult>;
  /** Area, page and, for a form of its own, the form: `sales.customers.create`. */
  surfaceId: string;
  triggerToolbar?: (code: string) => Answer<SurfaceCommandResult>;
}
