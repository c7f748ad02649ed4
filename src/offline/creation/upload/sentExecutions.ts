/** What has yet to be done for created executions that the server has; it holds back nothing that must still get there. */
import { isOpenExecutionStatus } from '../../../form/access/executionAccess';
import { isExecutionGone, refusalOf } from '../../refusals';
import type { OfflineIdentity } from '../../vault/offlineAvailability';
import { sentAtOf } from '../createdRefusals';
import type { CreationDeps } from '../creationDeps';
import type { OfflineCreatedExecution, RefusedAnswer } from '../creationRecords';
import { inVault } from '../creationVault';
import { handOverFiles } from './answerNotes';

export async function followSentExecutions(
  deps: CreationDeps,
  identity: OfflineIdentity,
  entries: readonly OfflineCreatedExecution[],
): Promise<void> {
  const waiting = await deps.evidence.waitingExecutions();
  for (const { syncState, localId, serverExecutionId, sentAt } of entries) {
    if (syncState !== 'SYNCED' || serverExecutionId === null) continue;
    // a screen that was opened before the execution was sent still takes photos under its local id; what the server
    // refuses for good comes back there
    if (waiting.has(localId) || waiting.has(serverExecutionId))
      await handOverFiles(deps, identity, localId, serverExecutionId).catch(() => {});
    if (sentAt) continue;
    await noteEnd(deps, identity, localId, serverExecutionId).catch((failure) => {
      // the others would meet the same silence
      if (refusalOf(failure).blocks === 'everything') throw failure;
    });
  }
}

/** The worker finishes it in the server's form; until then, this phone alone has the closing remark. */
async function noteEnd(
  deps: CreationDeps,
  identity: OfflineIdentity,
  localId: string,
  executionId: string,
): Promise<void> {
  const period = deps.period(identity);
  const execution = await deps.server.read(executionId).catch((failure) => {
    if (!isExecutionGone(failure)) throw failure;
    return null;
  });
  period.assertCurrent();
  if (execution && isOpenExecutionStatus(execution.status)) return;
  const isAnsweredAnew = ({ questionId, standingSince }: RefusedAnswer) => {
    const present = execution?.respostas.find(({ pergunta_id }) => pergunta_id === questionId);
    return present && standingSince !== undefined && present.updated_at !== standingSince;
  };
  await inVault(deps, identity, 'local', (vault) =>
    vault.changeExecution(localId, ({ refusedAnswers: refused = [] }) => {
      const refusedAnswers = refused.filter((answer) => !isAnsweredAnew(answer));
      return { refusedAnswers, sentAt: sentAtOf({ refusedAnswers }, vault.now) };
    }),
  );
}
