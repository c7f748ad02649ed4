/**
 * Finishes an execution with the answers of both sides, as the worker has decided. If anything is missing, or has
 * changed since the analysis, nothing is stored.
 */
import { isRecord } from '../../../../src/text/data/records';
import type { Caller } from '../../access';
import type { Execution } from '../../data/executions';
import { conflict, forbidden, unreadableRequest } from '../../http/failures';
import type { Service } from '../../service';
import { computeAnswersRevision } from '../cells';
import { digestOf } from '../digest';
import { acceptPackage } from '../packageUpload';
import { type Analysis, analyseConflict, parseAnalysis } from './analysis';
import { listAnswersById } from './baseline';

/**
 * The two expected values come from the plan that the worker saw, and tie the decisions to it.
 */
interface Resolution {
  operation_id: string;
  analysis: Analysis;
  expected_server_revision: string;
  expected_plan_digest: string;
  decisions: { question_id: string; decision: 'USE_LOCAL' | 'KEEP_SERVER' }[];
}

/**
 * Checks only the form of the request. Whether the decisions fit the questions is found out in
 * resolveConflict, against a new plan.
 */
export function parseResolution(body: unknown): Resolution {
  const isReadable =
    isRecord(body) &&
    typeof body.operation_id === 'string' &&
    parseAnalysis(body.analysis) &&
    // phones always finish the execution, too
    body.finish === true &&
    Array.isArray(body.decisions) &&
    body.decisions.every(
      (entry) => isRecord(entry) && ['USE_LOCAL', 'KEEP_SERVER'].includes(String(entry.decision)),
    );
  if (!isReadable) throw unreadableRequest();
  return body as unknown as Resolution;
}

/**
 * All checks come before acceptPackage, the first call that changes the execution.
 */
export function resolveConflict(
  service: Service,
  caller: Caller,
  execution: Execution,
  resolution: Resolution,
): object {
  const { operation_id, analysis, decisions } = resolution;
  const { original_package: packet } = analysis;
  const { record, campo } = execution;
  // Covers the whole body, operation_id included. Only an exact repeat gets the stored receipt;
  // the same package with another operation_id goes on to analyseConflict, which refuses it as
  // already applied.
  const request_hash = digestOf({ execution_id: record.id, body: resolution });
  const known = campo.pacotes.get(packet.package_id)?.reconciliation;
  // Must come before the analysis, which refuses every package that has been accepted.
  if (known?.request_hash === request_hash) return known.receipt;

  const plan = analyseConflict(service, caller, execution, analysis);
  // The plan is computed anew and compared with the one that the worker decided on. An answer
  // saved in between changes it, and the decisions no longer count.
  const isCurrent =
    plan.current_revision === resolution.expected_server_revision &&
    plan.plan_digest === resolution.expected_plan_digest;
  if (!isCurrent) throw conflict('As respostas mudaram desde a análise.', 'RECONCILIATION_PLAN_STALE');
  const divergent = plan.rows.filter(({ classification }) => classification === 'DIVERGENT');
  const choices = new Map(decisions.map(({ question_id, decision }) => [question_id, decision]));
  // Equal numbers and a choice for each divergent question together rule out missing, surplus and
  // repeated decisions. If a and b diverge, the decisions a, a lack b, and a, b, c are one too
  // many.
  const isDecided =
    decisions.length === divergent.length && divergent.every(({ question_id }) => choices.has(question_id));
  if (!isDecided) throw conflict('Decida cada resposta diferente.', 'RECONCILIATION_RESPONSE_DIVERGENT');
  // Without divergent answers there is nothing to decide, and the merge needs no permission to
  // reconcile.
  if (divergent.length > 0 && !plan.capabilities.can_decide) throw forbidden();

  // Answers that only the phone changed are taken without a decision. All others stay as the
  // server has them, unless the worker chose the phone's.
  const taken = plan.rows.filter(
    ({ question_id, classification }) =>
      classification === 'LOCAL_ONLY' || choices.get(question_id) === 'USE_LOCAL',
  );
  const accepted = acceptPackage(
    service,
    caller,
    execution,
    packet,
    taken.map(({ question_id }) => question_id),
  );
  // Read again after the merge, since the rows of the plan still hold the server's earlier
  // answers.
  const answers = listAnswersById(execution);
  const receipt = {
    kind: 'tovalin.mobile.reconciliation-receipt',
    version: 1,
    state: 'CONFIRMED',
    operation_id,
    execution_id: record.id,
    baseline_id: plan.baseline_id,
    original_package_id: plan.original_package_id,
    original_request_hash: plan.original_request_hash,
    request_hash,
    snapshot_digest: plan.snapshot_digest,
    before_revision: plan.current_revision,
    after_revision: computeAnswersRevision(record),
    execution_status: record.status,
    finalized: true,
    changed_answers: taken.length,
    confirmed_at: service.clock.timestamp(),
    result_digest: digestOf(answers.map(({ question_id, cell }) => ({ question_id, cell }))),
    answers: answers.map(({ cell, ...answer }) => ({ ...answer, cell_digest: digestOf(cell) })),
  };
  // This is the object that acceptPackage has put into pacotes, so the stored entry gets the
  // reconciliation as well. The repeat check above and the PACKAGE_ALREADY_APPLIED refusal both
  // depend on it.
  accepted.reconciliation = { request_hash, receipt };
  return receipt;
}
