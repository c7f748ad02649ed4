/**
 * The day's work as the phone downloads it: what is open for the worker, page by page, with forms and structures.
 * Digests are made of manifests, items, forms and structures: a page brings them as they were sent, and each is read
 * once it is proved.
 */
import {
  asSent,
  dictionary,
  id,
  list,
  needed,
  number,
  optional,
  or,
  orNull,
  type Read,
  record,
  text,
  whole,
} from '../../text/data/door';
import { executionRecord, routineRow } from './executionRecords';
import { sentForm } from './formRecords';
import { preparationContext } from './uploadRecords';

export const workPackagePage = record({
  manifest: dictionary(asSent),
  items: list(dictionary(asSent)),
  snapshots: dictionary(sentForm),
  structures: dictionary(asSent),
  /** The cursor of the next page. */
  next: text(null),
  page_hash: text(),
  metrics: whole(record({ byte_count: number() })),
});
export type WorkPackagePage = Read<typeof workPackagePage>;

export const workPackageManifest = record({
  contract: text(),
  version: number(),
  context: whole(record({ server_id: text(), usuario_id: text(), empresa_id: text(), device_id: text() })),
  hash: text(),
  total: number(),
  changed_total: number(),
  notification_view: asSent,
  /** These two stand on the first page only. The version is the digest of the item: equal content, equal version. */
  entries: list(record({ id: text(), version: text(), status: text(), operational: text() })),
  /** What the phone holds and the worker no longer has. */
  removed: list(id),
});
export type WorkPackageManifest = Read<typeof workPackageManifest>;

export const preparationBlock = record({
  contract: number(),
  execution_id: text(),
  snapshot_digest: text(),
  question_ids: list(id),
  base_revision: text(),
  receipt_budget: whole(
    record({ estimator_version: number(), limit_bytes: number(), upper_bound_bytes: number() }),
  ),
  preparation_context: optional(preparationContext),
});
export type PreparationBlock = Read<typeof preparationBlock>;

const openStatus = needed.choice(['PENDENTE', 'EM_ANDAMENTO', 'CORRECAO_SOLICITADA']);
export type OpenExecutionStatus = Read<typeof openStatus>;

/** READY can be filled without a connection; the others can only be seen. */
const operationalState = needed.choice(['READY', 'RECEIVED_ONLY']);
export type OperationalState = Read<typeof operationalState>;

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
  structure: record({ execution: executionRecord, sections: list(asSent) }),
  routine: routineRow,
  snapshot_ref: text(null),
  review_context: optional(asSent),
});
export type WorkPackageItem = Read<typeof workPackageItem>;

/** What has become of an execution that left the worker's list; OTHER while somebody can still fill it. */
export const removedExecution = whole(
  record({
    execution: whole(
      record({
        status: or(
          needed.choice([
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
