import type { OfflineProtocol } from '../../../../form/offlineEligibility';
import type { OutboxPreparation } from '../../../../offline/outbox/outboxRecords';
import type { OfflineIdentity } from '../../../../offline/vault/offlineAvailability';
import { OutboxError } from '../../../../text/data/codedErrors';

type PreparationReader = (
  identity: OfflineIdentity,
  executionId: string,
  questionId: string,
  protocol: OfflineProtocol,
) => Promise<OutboxPreparation | null>;

type AnswerPreparation =
  { mode: 'LOCAL'; preparation: OutboxPreparation } | { mode: 'ONLINE'; preparation: null };

/** Whether the next answer to a question goes through the outbox: always when the question is prepared for it. */
export async function resolveAnswerPreparation(
  readPreparation: PreparationReader,
  identity: OfflineIdentity,
  executionId: string,
  questionId: string,
  mustBeLocal: boolean,
  hasPendingOperation: boolean,
  protocol: OfflineProtocol = 1,
): Promise<AnswerPreparation> {
  const preparation = await readPreparation(identity, executionId, questionId, protocol);
  if (preparation) return { mode: 'LOCAL', preparation };
  // sent past the outbox, the answer would be overwritten by the older one that waits in it
  if (mustBeLocal || hasPendingOperation) {
    throw new OutboxError(
      'OFFLINE_PREPARATION_MISSING',
      'Esta resposta segue quando houver conexão com o servidor.',
      true,
    );
  }
  return { mode: 'ONLINE', preparation: null };
}
