/*
 * Turns an execution into a flat list of readable strings, so that entered, shown and stored work
 * can be compared by plain equality. `listEntries` builds the list from what `readForm` returns,
 * and `expectShown` looks up the entered pieces in it. The wording is a contract: a piece such as
 * `finished at -23.5, -46.6` must match character by character.
 */
import type { OpenedExecution } from '../../src/app/runner/opened/openedExecution';
import { questionsIn } from '../../src/app/runner/state/runnerState';
import type { GeolocationCapture } from '../../src/form/records/executionRecords';
import type { OfflineAnswerOperation } from '../../src/offline/outbox/outboxRecords';
import { UnexpectedFailure } from '../expectedFailures';
import { readForm } from '../people/notebook';

/** Lists what the form of an execution shows, whether the phone or the server holds it. */
export function listEntries(
  { execution, sections }: OpenedExecution,
  unsent?: readonly OfflineAnswerOperation[],
): string[] {
  const { answers, observation, start, finish } = readForm({ execution, sections }, unsent);
  const { alvo_nome, alvo_codigo_externo, alvo_localizacao: target } = execution;
  const { data_programada, designado_nome } = execution;
  // An unanswered question yields no entry. Only nulls are dropped, so 0 and false still count. If
  // `valor_numero: 7` is the only content, the entry is `Quantos clientes havia? 7`.
  const given = questionsIn(sections).flatMap(({ id, titulo }) => {
    const { pergunta_id: _, ...content } = answers[id] ?? {};
    const values = Object.values(content).filter((value) => value !== null);
    return values.length > 0 ? `${titulo} ${values.join(', ')}` : [];
  });
  // The last five entries appear even without a value: a form that was never started gives
  // `started at null`.
  return [
    ...given,
    ...(observation ? [observation] : []),
    `planned for ${data_programada && new Date(data_programada).toISOString()}`,
    `${alvo_codigo_externo} ${alvo_nome} at ${formatPosition('latitude' in target ? target : null)}`,
    `assigned to ${designado_nome}`,
    `started at ${formatPosition(start)}`,
    `finished at ${formatPosition(finish)}`,
  ];
}

export const formatPosition = (position: Pick<GeolocationCapture, 'latitude' | 'longitude'> | null) =>
  position && `${position.latitude}, ${position.longitude}`;

/** Fails if the form doesn't show everything that the worker has entered when it is opened again. */
export function expectShown(entered: readonly string[], ...opened: Parameters<typeof listEntries>): void {
  const shown = listEntries(...opened);
  // Additional entries in the form are accepted; only missing ones count.
  const lost = entered.filter((entry) => !shown.includes(entry));
  if (lost.length > 0) throw new UnexpectedFailure(`The form lacks [${lost}]. It shows [${shown}].`);
}
