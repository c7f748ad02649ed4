/*
 * Judges a played shift by comparing `scenario.work` with what the portal holds. The phone first
 * reads its refusals and syncs once more; then `listStoredPieces` flattens the stored executions
 * into the same strings that `listEntries` gives for the phone. The result is a text rather than a
 * boolean, so that a failed `toBeNull` prints the whole finding.
 */
import { questionsIn } from '../../src/app/runner/state/runnerState';
import { parseFormSnapshot } from '../../src/form/records/formRecords';
import type { Execution } from '../../standins/backend/data/executions';
import { listEntries } from './entries';
import { FILES, type Scenario } from './scenarios';
import type { SimulatedShift } from './simulatedShift';

/**
 * Returns null if the server holds all expected content exactly once, and the phone knows that. For refused parts, the
 * phone must show the reason in a sentence instead. Otherwise returns what was found.
 */
export async function findUploadFault(
  shift: SimulatedShift,
  scenario: Scenario,
  refused: readonly string[] = [],
): Promise<string | null> {
  if (refused.length === 0) await shift.verifyShown(scenario);
  const shown = await shift.retryUntilDone('reads what was refused', scenario.readRefused);
  const { answerOutbox } = shift.phone.app.stores;
  const sync = () => answerOutbox.sync(shift.identity);
  const { pending, conflicts } = await shift.retryUntilDone('sends the rest', sync);
  const { execucoes } = shift.portal;
  const held = [...execucoes.values()].flatMap(listStoredPieces);
  // A second execution is a duplicate even if its pieces differ. Within one, a piece that is
  // stored twice makes the set smaller than the list.
  const isOnce = execucoes.size <= 1 && new Set(held).size === held.length;
  const missing = scenario.work.filter((piece) => !held.includes(piece));
  // Each reason must start with a capital, contain a space and end with a full stop. A null reason
  // fails, and so does an empty list.
  const isInView = shown.length > 0 && shown.every((reason) => /^\p{Lu}.* .*\.$/u.test(reason ?? ''));
  // A refused piece that has arrived anyway is no fault. As soon as one piece is missing, the
  // reasons must be in view; if none is, nothing may be left unsent or in conflict.
  const isWell =
    isOnce &&
    missing.every((piece) => refused.includes(piece)) &&
    (missing[0] ? isInView : pending + conflicts === 0);
  return isWell
    ? null
    : `The server lacks [${missing}]. It holds [${held}], and the phone says [${shown}], with ${pending} unsent and ${conflicts} in conflict.`;
}

/** Recognises a file by its content, so that a partly uploaded one doesn't count. */
function listStoredPieces({ record, midias, campo }: Execution): string[] {
  const { secoes: sections } = parseFormSnapshot(record.formulario_snapshot);
  const files = midias.flatMap(({ resposta_id, client_upload_id, arquivo }) => {
    const answer = record.respostas.find(({ id }) => id === resposta_id);
    const { titulo } = questionsIn(sections).find(({ id }) => id === answer?.pergunta_id) ?? {};
    const isWhole = FILES.some(({ question, bytes }) => question === titulo && arquivo.bytes.equals(bytes));
    // The title is withheld for such a file, so the expected piece stays missing.
    if (!isWhole || !titulo) return 'broken';
    const upload = campo.envios_midia.find((each) => each.client_upload_id === client_upload_id);
    return upload?.captured_at ? [titulo, `${titulo}: ${upload.captured_at}`] : titulo;
  });
  return [...listEntries({ execution: record, sections }), ...files, record.status];
}
