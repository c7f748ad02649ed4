import type { ExecutionRights } from '../../../../src/form/access/executionAccess';
import type { OpenExecutionStatus, WorkPackageItem } from '../../../../src/form/records/workPackageRecords';
import { NO_SCORE } from '../../../../src/form/scores/scoring';
import type { Caller } from '../../access';
import type { Execution } from '../../data/executions';
import { frozenQuestions } from '../../executions/filling/answers';
import { answersRevision } from '../cells';
import { digestOf } from '../digest';
import { canTravel, formDigest } from '../frozenFormFacts';
import { preparationContext } from '../preparationContext';
import { routineRow } from '../routineRows';
import { reasonToStayOnline } from './readiness';

/** The receipt of a finished execution may not outgrow what the phone can store. */
const RECEIPT_BUDGET = { estimator_version: 1, limit_bytes: 131_072, upper_bound_bytes: 131_072 } as const;

/** Equal content has an equal version, which is all that an unchanged execution costs. */
export function packageItem(
  { portal }: Caller,
  rights: ExecutionRights,
  execution: Execution,
): Omit<WorkPackageItem, 'hash'> {
  const { record } = execution;
  const form = record.formulario_snapshot;
  const reason = reasonToStayOnline(portal, rights, execution);
  const content: Omit<WorkPackageItem, 'hash' | 'version'> = {
    id: record.id,
    status: record.status as OpenExecutionStatus,
    operational: reason
      ? { state: 'RECEIVED_ONLY', code: reason }
      : { state: 'READY', preparation: preparationOf(execution) },
    structure: { execution: withoutFilling(execution), sections: [] },
    routine: routineRow(rights, record),
    ...(canTravel(form) && { snapshot_ref: formDigest(form) }),
  };
  return { ...content, version: versionOf(execution, content) };
}

const versions = new WeakMap<Execution, { json: string; version: string }>();

/** Each page looks at the whole list again. To see that nothing has changed takes a fifth of the time of a digest. */
function versionOf(execution: Execution, content: object): string {
  const json = JSON.stringify(content);
  const known = versions.get(execution);
  if (known?.json === json) return known.version;
  const version = digestOf(content);
  versions.set(execution, { json, version });
  return version;
}

function preparationOf(execution: Execution) {
  const { record } = execution;
  return {
    contract: 1 as const,
    execution_id: record.id,
    snapshot_digest: formDigest(record.formulario_snapshot),
    question_ids: frozenQuestions(record.formulario_snapshot)
      .map(({ id }) => id)
      .sort(),
    base_revision: answersRevision(record),
    receipt_budget: RECEIPT_BUDGET,
    preparation_context: preparationContext(execution),
  };
}

/**
 * The execution without what is filled in: the drafts that a phone sends must not make its own copy look out of date.
 */
function withoutFilling({ record }: Execution): WorkPackageItem['structure']['execution'] {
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
