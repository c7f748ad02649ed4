/** Compares the answers of a finished execution on a phone with those that the server has got since its preparation. */
import type { AnswerCell, LocalPackage } from '../../../../src/form/records/uploadRecords';
import { sameJsonContent } from '../../../../src/text/data/canonicalJson';
import { isRecord } from '../../../../src/text/data/records';
import { type Caller, hasPermission } from '../../access';
import type { Execution, ReconciliationBaseline } from '../../data/executions';
import { findQuestion, parseAnswer } from '../../executions/filling/answers';
import { conflict, unreadableRequest } from '../../http/failures';
import type { Service } from '../../service';
import { computeAnswersRevision, toAnswerCell } from '../cells';
import { digestOf } from '../digest';
import { assertNotEnded, isPhoneCopyCurrent } from '../upload/acceptance';
import { parsePackage } from '../upload/request';
import { listAnswersById } from './baseline';

export interface Analysis {
  baseline_id: string;
  original_package: LocalPackage;
}

/**
 * Returns the body itself and not the result of parsePackage, so the digests made later cover the
 * package as it was sent.
 */
export function parseAnalysis(body: unknown): Analysis {
  // version 2 has files, which would be lost
  const isReadable =
    isRecord(body) &&
    typeof body.baseline_id === 'string' &&
    parsePackage(body.original_package).version === 1;
  if (!isReadable) throw unreadableRequest();
  return body as unknown as Analysis;
}

/**
 * Changes nothing. It also runs again when the decisions are applied, and its plan must then have
 * the same digest, so nothing that differs from call to call, such as the current time, may go
 * into the plan.
 */
export function analyseConflict(
  { clock }: Service,
  caller: Caller,
  execution: Execution,
  { baseline_id, original_package: packet }: Analysis,
) {
  const { record, campo } = execution;
  const known = campo.pacotes.get(packet.package_id);
  // Asked before assertNotEnded, because an accepted package has ended its execution, and the
  // phone should learn that its own package was the cause.
  if (known) refuseAnalysis(known.reconciliation ? 'PACKAGE_ALREADY_APPLIED' : 'PACKAGE_ALREADY_CONFIRMED');
  assertNotEnded(caller.portal, execution);
  if (!isPhoneCopyCurrent(record, packet)) refuseAnalysis('PREPARATION_REPLACED');
  const baseline = campo.bases.get(baseline_id);
  // The baseline must come from the same preparation as the package: same revision, server, user,
  // device, execution and form. An unknown baseline_id fails here as well.
  const isOwn =
    baseline?.base_revision === packet.base_revision && sameJsonContent(baseline.binding, packet.binding);
  // The return is needed for the types: TypeScript doesn't treat a call of this arrow function as
  // the end of the path, and baseline would stay possibly undefined below.
  if (!isOwn) return refuseAnalysis('BASELINE_UNVERIFIABLE');
  if (clock.now() >= Date.parse(baseline.expires_at)) refuseAnalysis('BASELINE_EXPIRED');

  const rows = compareAnswers(execution, baseline, packet);
  const plan = {
    kind: 'tovalin.mobile.reconciliation-plan',
    version: 1,
    baseline_id,
    baseline_digest: baseline.baseline_digest,
    original_package_id: packet.package_id,
    original_request_hash: digestOf(packet),
    snapshot_digest: packet.binding.snapshotDigest,
    preparation_context: baseline.preparation_context,
    current_revision: computeAnswersRevision(record),
    expires_at: baseline.expires_at,
    divergent_count: rows.filter(({ classification }) => classification === 'DIVERGENT').length,
    rows,
  };
  // The capabilities stay outside the digest, so a permission granted after the analysis doesn't
  // make the plan stale.
  return {
    ...plan,
    plan_digest: digestOf(plan),
    capabilities: {
      can_decide: hasPermission('EXECUCOES_RECONCILIAR')(caller),
      can_finish: hasPermission('EXECUCOES_FINALIZAR')(caller),
    },
  };
}

const refuseAnalysis = (reason: string): never => {
  throw conflict('As respostas do aparelho não podem ser conciliadas.', `RECONCILIATION_${reason}`);
};

/**
 * The rows follow the order of listAnswersById, on which plan_digest depends. A question without a
 * cell in the baseline counts as empty at that time.
 */
const compareAnswers = (execution: Execution, { cells }: ReconciliationBaseline, { answers }: LocalPackage) =>
  listAnswersById(execution).map(({ question_id, response_id, cell: server }) => {
    const question = findQuestion(execution.record, question_id);
    const given = answers.find(({ pergunta_id }) => pergunta_id === question_id);
    // Parsed in the same way as when the answer is saved, so that the comparison is made with what
    // would be stored.
    const local = toAnswerCell(question, given && parseAnswer(question, given));
    const base = cells.find((answer) => answer.question_id === question_id)?.cell ?? { state: 'EMPTY' };
    return {
      question_id,
      response_id,
      classification: classifyAnswer(base, server, local),
      base,
      server,
      local,
    };
  });

/**
 * Compares three ways, by digest and so by content. With base A: server A and local B is
 * LOCAL_ONLY, server B and local A is SERVER_ONLY, B on both sides is EQUAL, and server B with
 * local C is DIVERGENT, the only case that needs a decision.
 */
function classifyAnswer(...cells: [base: AnswerCell, server: AnswerCell, local: AnswerCell]) {
  const [base, server, local] = cells.map(digestOf);
  if (server === base) return local === base ? 'UNCHANGED' : 'LOCAL_ONLY';
  if (local === base) return 'SERVER_ONLY';
  return local === server ? 'EQUAL' : 'DIVERGENT';
}
