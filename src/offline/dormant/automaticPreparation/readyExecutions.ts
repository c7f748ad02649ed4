import type { ExecutionReading } from '../../localFirst/runner/reading';
import type { AnswerOutbox } from '../../outbox/answerOutbox';
import { hasIllustrations } from '../../outbox/outboxFacade';
import type { OfflineIdentity } from '../../vault/offlineAvailability';

interface Stores {
  answers: AnswerOutbox;
  reading: ExecutionReading;
}

/**
 * Returns the prepared executions that can be filled without a connection. `statusById` contains their status on the
 * server.
 */
export async function listReadyExecutionIds(
  { answers, reading }: Stores,
  identity: OfflineIdentity,
  ids: readonly string[],
  statusById: Readonly<Record<string, string>>,
): Promise<string[]> {
  const localProgress = await reading.batchProgress(identity, ids);
  const ready = ids.filter((id) => {
    const { state, illustrationsReady, draftConfirmed } = localProgress[id] ?? {};
    const status = statusById[id];
    return (
      state === 'EM_PREENCHIMENTO_LOCAL' &&
      illustrationsReady !== false &&
      (status === 'PENDENTE' || (status === 'EM_ANDAMENTO' && draftConfirmed === true))
    );
  });
  const others = ids.filter((id) => !localProgress[id]);
  for (const id of await answers.listReadyExecutionIds(identity, others, statusById)) {
    const { execution } = await answers.readPreparedRunnerStructureLocally(identity, id);
    if (!hasIllustrations(execution)) ready.push(id);
  }
  return ready;
}
