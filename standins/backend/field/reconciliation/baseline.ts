/** Stores the answers that an execution has when a phone prepares it. A later conflict is analysed against them. */
import { randomUUID } from 'node:crypto';
import { DAY } from '../../clock';
import type { Execution, ReconciliationBaseline } from '../../data/executions';
import { conflict } from '../../http/failures';
import type { GrantPayload } from '../../offlineGrants';
import type { Service } from '../../service';
import { computeAnswersRevision } from '../cells';
import { digestOf } from '../digest';
import { buildPreparationContext } from '../preparationContext';
import { projectAnswers } from '../upload/receipt';

const LIFETIME = 7 * DAY;

/**
 * Each call stores a further baseline under a new id. Its binding is later compared as a whole
 * with the binding of the phone's package, so a field added on one side only would make every
 * baseline unverifiable.
 */
export function createBaseline(
  { serverId, clock }: Service,
  phone: GrantPayload,
  execution: Execution,
  preparation_id: string,
): ReconciliationBaseline {
  const { record, campo } = execution;
  if (record.processo_id !== null) {
    throw conflict('Execuções de processos não são conciliadas.', 'RECONCILIATION_FORM_UNSUPPORTED');
  }
  if (record.status !== 'PENDENTE' && record.status !== 'EM_ANDAMENTO') {
    throw conflict('Esta execução não está aberta.', 'RECONCILIATION_EXECUTION_STATE');
  }
  const preparation_context = buildPreparationContext(execution);
  // Read once, so that issue and expiry are exactly 7 days apart: issued on 1 May at 10:00 UTC, it
  // expires on 8 May at 10:00 UTC, and is refused from that very moment.
  const now = clock.now();
  const content = {
    kind: 'tovalin.mobile.reconciliation-baseline',
    version: 1,
    baseline_id: randomUUID(),
    preparation_id,
    binding: {
      serverId,
      issuer: phone.iss,
      usuarioId: phone.sub,
      empresaId: phone.empresa_id,
      deviceId: phone.device_id,
      executionId: record.id,
      snapshotDigest: preparation_context.snapshot_digest,
    },
    preparation_context,
    base_revision: computeAnswersRevision(record),
    snapshot: record.formulario_snapshot,
    cells: listAnswersById(execution).map((answer) => ({
      ...answer,
      question_revision: digestOf(answer.cell),
    })),
    issued_at: new Date(now).toISOString(),
    expires_at: new Date(now + LIFETIME).toISOString(),
  };
  // The digest covers all the content, ids and times included, but not itself. It goes into each
  // plan made from this baseline.
  const baseline = { ...content, baseline_digest: digestOf(content) };
  campo.bases.set(baseline.baseline_id, baseline);
  return baseline;
}

/** Phones compute digests of these lists, so the order must be the same. */
export const listAnswersById = (execution: Execution) =>
  projectAnswers(execution).sort((a, b) => (a.question_id < b.question_id ? -1 : 1));
