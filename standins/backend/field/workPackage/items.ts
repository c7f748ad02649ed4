import type { ExecutionRights } from '../../../../src/form/access/executionAccess';
import type { ExecutionRecord } from '../../../../src/form/records/executionRecords';
import { type WorkPackageItem, workPackageItem } from '../../../../src/form/records/workPackageRecords';
import { NO_SCORE } from '../../../../src/form/scores/scoring';
import type { Caller } from '../../access';
import type { Execution } from '../../data/executions';
import { listQuestions } from '../../executions/filling/answers';
import { omitOptionalMembers } from '../../responseVariants/omitOptionalMembers';
import { computeAnswersRevision } from '../cells';
import { digestOf } from '../digest';
import { fitsWorkPackage, formDigest } from '../frozenFormFacts';
import { buildPreparationContext } from '../preparationContext';
import { toRoutineRow } from '../routineRows';
import { getOnlineOnlyReason } from './readiness';

/** Phones can't store larger receipts of uploaded executions. */
export const RECEIPT_BUDGET = {
  estimator_version: 1,
  limit_bytes: 131_072,
  upper_bound_bytes: 131_072,
} as const;

/** An item as it is sent to the phone: members with a default value may be missing. */
export type SentItem = Pick<WorkPackageItem, 'id' | 'version' | 'status'> & {
  operational: Pick<WorkPackageItem['operational'], 'state'>;
  snapshot_ref?: string | null;
};

export function buildPackageItem(
  { portal }: Caller,
  rights: ExecutionRights,
  execution: Execution,
): SentItem {
  const { record } = execution;
  const form = record.formulario_snapshot;
  const reason = getOnlineOnlyReason(portal, rights, execution);
  return withVersion(execution, {
    id: record.id,
    status: record.status,
    operational: {
      state: reason ? 'RECEIVED_ONLY' : 'READY',
      code: reason,
      preparation: reason ? null : buildPreparation(execution),
    },
    structure: { execution: omitAnswers(execution), sections: [] },
    routine: toRoutineRow(rights, record),
    snapshot_ref: fitsWorkPackage(form) ? formDigest(form) : null,
  });
}

const lastItems = new WeakMap<Execution, { json: string; item: SentItem }>();

/**
 * Adds a digest of the content as its version. Unchanged items are reused, as every page builds the whole list again,
 * and comparing the JSON takes only a fifth of the time of a digest.
 */
function withVersion(execution: Execution, content: object): SentItem {
  const json = JSON.stringify(content);
  const before = lastItems.get(execution);
  if (before?.json === json) return before.item;
  const told = omitOptionalMembers(workPackageItem, content) as Omit<SentItem, 'version'>;
  const item = { ...told, version: digestOf(told) };
  lastItems.set(execution, { json, item });
  return item;
}

/** What a phone needs to fill the execution without a connection. */
export function buildPreparation(execution: Execution) {
  const { record } = execution;
  return {
    contract: 1 as const,
    execution_id: record.id,
    snapshot_digest: formDigest(record.formulario_snapshot),
    question_ids: listQuestions(record.formulario_snapshot)
      .map(({ id }) => id)
      .sort(),
    base_revision: computeAnswersRevision(record),
    receipt_budget: RECEIPT_BUDGET,
    preparation_context: buildPreparationContext(execution),
  };
}

/**
 * Leaves out everything that the worker fills in. Otherwise the phone's copy would look outdated after each draft that
 * the phone uploads.
 */
function omitAnswers({ record }: Execution): Omit<ExecutionRecord, 'formulario_snapshot'> {
  const { formulario_snapshot: _, ...execution } = record;
  return {
    ...execution,
    respostas: [],
    observacao_final: null,
    geolocalizacao_inicio: null,
    geolocalizacao_fim: null,
    latitude_inicio: null,
    longitude_inicio: null,
    latitude_fim: null,
    longitude_fim: null,
    resumo_pontuacao: NO_SCORE,
    nota_final: null,
  };
}
