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
    const { state, started, illustrationsReady } = localProgress[id] ?? {};
    const status = statusById[id];
    // an execution that was begun on this phone can be continued without its images
    const isPrepared = status === 'PENDENTE' && illustrationsReady !== false;
    const isBegun = started && (status === 'PENDENTE' || status === 'EM_ANDAMENTO');
    return state === 'EM_PREENCHIMENTO_LOCAL' && (isBegun || isPrepared);
  });
  const others = ids.filter((id) => !localProgress[id]);
  for (const id of await answers.listReadyExecutionIds(identity, others, statusById)) {
    const { execution } = await answers.readPreparedRunnerStructureLocally(identity, id);
    if (!hasIllustrations(execution)) ready.push(id);
  }
  return ready;
}
