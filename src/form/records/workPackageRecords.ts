/**
 * The work package as the phone downloads it, page by page: the worker's open executions with forms and structures.
 *
 * Digests are computed from manifests, items, forms and structures. Pages keep them as sent, and each is parsed after
 * its digest was verified.
 */
import {
  dictionary,
  type Infer,
  id,
  list,
  number,
  optional,
  orDefaults,
  orNull,
  record,
  required,
  text,
  unchecked,
  withDefault,
} from '../../text/data/schema';
import { executionRecord, routineRow } from './executionRecords';
import { rawFormSnapshot } from './formRecords';
import { preparationContext } from './uploadRecords';

export const workPackagePage = record({
  manifest: dictionary(unchecked),
  items: list(dictionary(unchecked)),
  snapshots: dictionary(rawFormSnapshot),
  structures: dictionary(unchecked),
  /** Cursor of the next page. */
  next: text(null),
  page_hash: text(),
  metrics: orDefaults(record({ byte_count: number() })),
});
export type WorkPackagePage = Infer<typeof workPackagePage>;

export const workPackageManifest = record({
  contract: text(),
  version: number(),
  context: orDefaults(
    record({ server_id: text(), usuario_id: text(), empresa_id: text(), device_id: text() }),
  ),
  hash: text(),
  total: number(),
  changed_total: number(),
  notification_view: unchecked,
  /**
   * `entries` and `removed` are on the first page only. `version` is the digest of the item, so it changes with the
   * content.
   */
  entries: list(record({ id: text(), version: text(), status: text(), operational: text() })),
  /** Executions that the phone has, but that are no longer the worker's. */
  removed: list(id),
});
export type WorkPackageManifest = Infer<typeof workPackageManifest>;

export const preparationBlock = record({
  contract: number(),
  execution_id: text(),
  snapshot_digest: text(),
  question_ids: list(id),
  base_revision: text(),
  receipt_budget: orDefaults(
    record({ estimator_version: number(), limit_bytes: number(), upper_bound_bytes: number() }),
  ),
  preparation_context: optional(preparationContext),
});
export type PreparationBlock = Infer<typeof preparationBlock>;

const openStatus = required.choice(['PENDENTE', 'EM_ANDAMENTO', 'CORRECAO_SOLICITADA']);
export type OpenExecutionStatus = Infer<typeof openStatus>;

/** READY: the execution can be filled offline. RECEIVED_ONLY: it can only be viewed. */
const operationalState = required.choice(['READY', 'RECEIVED_ONLY']);
export type OperationalState = Infer<typeof operationalState>;

export const workPackageItem = record({
  id,
  version: id,
  status: openStatus,
  operational: record({
    state: operationalState,
    /** Why the execution can only be viewed. */
    code: text(null),
    preparation: orNull(preparationBlock),
  }),
  /**
   * The form is left out and, if there is a snapshot, so are the sections: the page contains them once for all items.
   */
  structure: record({ execution: executionRecord, sections: list(unchecked) }),
  routine: routineRow,
  snapshot_ref: text(null),
  review_context: optional(unchecked),
});
export type WorkPackageItem = Infer<typeof workPackageItem>;

/** Status of an execution that left the worker's list; OTHER if another worker may still fill it. */
export const removedExecution = orDefaults(
  record({
    execution: orDefaults(
      record({
        status: withDefault(
          required.choice([
            'CANCELADA',
            'FINALIZADA',
            'AGUARDANDO_REVISAO',
            'CORRECAO_SOLICITADA',
            'REPROVADA',
          ]),
          'OTHER' as const,
        ),
      }),
    ),
  }),
);

export interface WorkPackageRequest {
  version: 1;
  /** Executions that the phone already has. */
  known: { id: string; version: string }[];
  cursor?: string;
}
