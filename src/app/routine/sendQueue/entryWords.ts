import type { LocalQueueEntry } from '../data/routineRows';
import { shownNumber } from '../data/shownNumber';

/** How an entry is called. What the day's download says of it comes first. */
export function entryWords({ id, workItem, execution }: LocalQueueEntry, executionSingular: string) {
  const { routine } = workItem ?? {};
  return {
    title: `${executionSingular} ${shownNumber(routine?.numero_execucao ?? execution.numero_execucao ?? id)}`,
    form: routine?.formulario_nome ?? execution.formulario_nome ?? '',
    target: routine?.alvo_nome ?? execution.alvo_nome ?? '',
  };
}
