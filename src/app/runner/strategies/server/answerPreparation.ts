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

/**
 * Decides whether the next answer to a question goes through the outbox. It always does if the phone knows the revision
 * that the answer is based on.
 */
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
  // sent directly, the answer would be overwritten by the older one in the outbox
  if (mustBeLocal || hasPendingOperation) {
    throw new OutboxError(
      'OFFLINE_PREPARATION_MISSING',
      'Esta resposta segue quando houver conexão com o servidor.',
      true,
    );
  }
  return { mode: 'ONLINE', preparation: null };
}
