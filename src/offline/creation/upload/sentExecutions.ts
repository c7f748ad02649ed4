/**
 * Moves late photos to executions that the server already has, and records which have ended. Runs last, so that it
 * never delays unsent answers.
 */
import { isOpenExecutionStatus } from '../../../form/access/executionAccess';
import { isExecutionNotFoundError, toRefusal } from '../../refusals';
import type { OfflineIdentity } from '../../vault/offlineAvailability';
import { sentDateIfComplete } from '../createdRefusals';
import type { CreationDeps } from '../creationDeps';
import type { OfflineCreatedExecution, RefusedAnswer } from '../creationRecords';
import { withCreationVault } from '../creationVault';
import { moveFilesToServerExecution } from './answerResults';

export async function moveLateFilesAndRecordEndedExecutions(
  deps: CreationDeps,
  identity: OfflineIdentity,
  entries: readonly OfflineCreatedExecution[],
): Promise<void> {
  const waiting = await deps.evidence.listWaitingExecutions();
  for (const { syncState, localId, serverExecutionId, sentAt } of entries) {
    if (syncState !== 'SYNCED' || serverExecutionId === null) continue;
    // forms that were opened before sending still add photos under the local id
    if (waiting.has(localId) || waiting.has(serverExecutionId))
      await moveFilesToServerExecution(deps, identity, localId, serverExecutionId).catch(() => {});
    if (sentAt) continue;
    await recordExecutionEndedOnServer(deps, identity, localId, serverExecutionId).catch((failure) => {
      // without a response, the other requests would fail, too
      if (toRefusal(failure).blocks === 'everything') throw failure;
    });
  }
}

/**
 * Records that the execution has ended on the server, so that the phone may delete its copy. Until then, only this copy
 * has the final observation.
 */
async function recordExecutionEndedOnServer(
  deps: CreationDeps,
  identity: OfflineIdentity,
  localId: string,
  executionId: string,
): Promise<void> {
  const vaultSession = deps.vaultSession(identity);
  const execution = await deps.server.read(executionId).catch((failure) => {
    if (!isExecutionNotFoundError(failure)) throw failure;
    return null;
  });
  vaultSession.assertCurrent();
  if (execution && isOpenExecutionStatus(execution.status)) return;
  const isAnsweredAnew = ({ questionId, standingSince }: RefusedAnswer) => {
    const present = execution?.respostas.find(({ pergunta_id }) => pergunta_id === questionId);
    return present && standingSince !== undefined && present.updated_at !== standingSince;
  };
  await withCreationVault(deps, identity, 'local', (vault) =>
    vault.updateExecution(localId, ({ refusedAnswers: refused = [] }) => {
      const refusedAnswers = refused.filter((answer) => !isAnsweredAnew(answer));
      return { refusedAnswers, sentAt: sentDateIfComplete({ refusedAnswers }, vault.now) };
    }),
  );
}
