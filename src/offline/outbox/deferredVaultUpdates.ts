/**
 * Answers and files that the server has accepted while the vault was closed. They are stored encrypted outside the
 * vault, and added to the phone's copy when the vault opens. Otherwise a form that is opened without a connection would
 * lack them.
 */
import type { ExecutionAnswer, MediaItem } from '../../form/records/executionRecords';
import { openRecoveryStore } from '../recoveryStore';
import { withAuthorizedOfflineTransaction } from '../vault/authorizedVault';
import type { OfflineIdentity } from '../vault/offlineAvailability';
import { addSentMediaToCache, type SentEvidence } from './cachedMedia';
import { runnerStructureKey } from './outboxRecords';
import { putVaultEntry, writeOfflineAnswerPreparation } from './outboxStorage';
import {
  findCachedExecution,
  findOfflineAnswerPreparation,
  type OutboxTransaction,
} from './runnerStructures';

interface AnswersUpdate {
  execution: string;
  answers: readonly ExecutionAnswer[];
}

type VaultUpdate = AnswersUpdate | { sent: SentEvidence; media: MediaItem };

/** One key for all executions, as all updates are applied together. */
const PLACE = 'late-news';

export async function deferVaultUpdate(identity: OfflineIdentity, update: VaultUpdate): Promise<void> {
  await openRecoveryStore(identity, null).write(PLACE, update);
}

/** Fails while the vault is closed. The first call creates the key that updates are encrypted with. */
export async function applyDeferredVaultUpdates(identity: OfflineIdentity): Promise<void> {
  const recoveryStore = openRecoveryStore(identity, null);
  const updates = (await recoveryStore.read(PLACE)) as VaultUpdate[];
  if (updates.length === 0) return;
  await applyVaultUpdates(identity, updates);
  await recoveryStore.write(PLACE, null);
}

/** Fails while the vault is closed. */
export function applyVaultUpdates(identity: OfflineIdentity, updates: readonly VaultUpdate[]): Promise<void> {
  return withAuthorizedOfflineTransaction(
    identity,
    async (vault, unlock) => {
      const tx = { vault, unlock, identity };
      for (const each of updates) {
        await ('sent' in each
          ? addSentMediaToCache(tx, each.sent, each.media)
          : updateCachedAnswers(tx, each));
      }
    },
    'local',
  );
}

/** Stores the answers only for display. New ones can't be based on them before the server has sent their revisions. */
async function updateCachedAnswers(
  tx: OutboxTransaction,
  { execution: id, answers }: AnswersUpdate,
): Promise<void> {
  const copy = await findCachedExecution(tx, id);
  if (!copy) return;
  const { structure } = copy;
  const known = new Map(structure.execution.respostas.map((answer) => [answer.pergunta_id, answer]));
  const newer = answers.filter(
    ({ pergunta_id, updated_at }) =>
      // some servers send no date for answers from this phone
      updated_at === '' || updated_at > (known.get(pergunta_id)?.updated_at ?? ''),
  );
  if (newer.length === 0) return;
  for (const { id: response_id, pergunta_id } of newer) {
    const before = { ...known.get(pergunta_id), pergunta_id };
    for (const protocol of [1, 2] as const) {
      const next = await findOfflineAnswerPreparation(tx, id, pergunta_id, protocol);
      const outdated = next && { ...next, response_id, answer: next.answer ?? before };
      if (outdated) await writeOfflineAnswerPreparation(tx, id, pergunta_id, protocol, outdated);
    }
  }
  for (const answer of newer) known.set(answer.pergunta_id, answer);
  const execution = { ...structure.execution, respostas: [...known.values()] };
  await putVaultEntry(tx, runnerStructureKey(id), { ...copy, structure: { ...structure, execution } });
}
