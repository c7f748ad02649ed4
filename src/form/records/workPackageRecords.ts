/** The day's work as the phone downloads it: what is open for the worker, page by page, with forms and structures. */
import type { ExecutionRecord, RoutineRow } from './executionRecords';
import type { FormSection, FormSnapshot } from './formRecords';
import type { PreparationContext } from './uploadRecords';

export type OpenExecutionStatus = 'PENDENTE' | 'EM_ANDAMENTO' | 'CORRECAO_SOLICITADA';

/** READY can be filled without a connection; the others can only be seen. */
export type OperationalState = 'READY' | 'RECEIVED_ONLY';

export interface WorkPackageEntry {
  id: string;
  /** The digest of the item: equal content, equal version. */
  version: string;
  status: OpenExecutionStatus;
  operational: OperationalState;
}

export interface WorkPackageManifest {
  contract: 'tovalin.mobile.work-package';
  version: 1;
  context: { server_id: string; usuario_id: string; empresa_id: string; device_id: string };
  hash: string;
  total: number;
  changed_total: number;
  notification_view?: unknown;
  /** These two stand on the first page only. */
  entries?: WorkPackageEntry[];
  /** What the phone holds and the worker no longer has. */
  removed?: string[];
}

export interface PreparationBlock {
  contract: 1;
  execution_id: string;
  snapshot_digest: string;
  question_ids: string[];
  base_revision: string;
  receipt_budget: { estimator_version: 1; limit_bytes: number; upper_bound_bytes: number };
  preparation_context: PreparationContext;
}

export interface WorkPackageItem {
  id: string;
  version: string;
  status: OpenExecutionStatus;
  operational: { state: OperationalState; code?: string; preparation?: PreparationBlock };
  /** Without its form, and without sections when there is a snapshot: the page holds both once for all its items. */
  structure: { execution: Omit<ExecutionRecord, 'formulario_snapshot'>; sections: FormSection[] };
  routine: RoutineRow;
  snapshot_ref?: string;
  review_context?: unknown;
  hash: string;
}

export interface WorkPackagePage {
  manifest: WorkPackageManifest;
  items: WorkPackageItem[];
  snapshots: Record<string, FormSnapshot>;
  structures: Record<string, FormSection[]>;
  /** The cursor of the next page. */
  next: string | null;
  page_hash: string;
  metrics?: { byte_count: number };
}

export interface WorkPackageRequest {
  version: 1;
  /** What the phone holds. */
  known: { id: string; version: string }[];
  cursor?: string;
}
