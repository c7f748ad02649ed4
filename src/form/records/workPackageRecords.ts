/**
 * The day's work as the phone downloads it: what is open for the worker, page by page, with forms and structures.
 * Digests are made of manifests, items, forms and structures: a page brings them as they were sent, and each is read
 * once it is proved.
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
import { sentForm } from './formRecords';
import { preparationContext } from './uploadRecords';

export const workPackagePage = record({
  manifest: dictionary(unchecked),
  items: list(dictionary(unchecked)),
  snapshots: dictionary(sentForm),
  structures: dictionary(unchecked),
  /** The cursor of the next page. */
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
  /** These two stand on the first page only. The version is the digest of the item: equal content, equal version. */
  entries: list(record({ id: text(), version: text(), status: text(), operational: text() })),
  /** What the phone holds and the worker no longer has. */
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

/** READY can be filled without a connection; the others can only be seen. */
const operationalState = required.choice(['READY', 'RECEIVED_ONLY']);
export type OperationalState = Infer<typeof operationalState>;

export const workPackageItem = record({
  id,
  version: id,
  status: openStatus,
  operational: record({
    state: operationalState,
    /** Why it can only be seen. */
    code: text(null),
    preparation: orNull(preparationBlock),
  }),
  /** Without its form, and without sections when there is a snapshot: the page holds both once for all its items. */
  structure: record({ execution: executionRecord, sections: list(unchecked) }),
  routine: routineRow,
  snapshot_ref: text(null),
  review_context: optional(unchecked),
});
export type WorkPackageItem = Infer<typeof workPackageItem>;

/** What has become of an execution that left the worker's list; OTHER while somebody can still fill it. */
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
  /** What the phone holds. */
  known: { id: string; version: string }[];
  cursor?: string;
}
