/** The server's list of an execution's photos, files and signatures, stored beside the phone's copy of the form. */
import { type MediaItem, mediaItem } from '../../form/records/executionRecords';
import { list, parse } from '../../text/data/schema';
import type { EvidenceQueueItem } from '../evidence/evidenceRecords';
import { addMedia } from '../evidence/mediaReader';
import { isRecordOwnedBy, pickOwnerIds } from '../vault/transactions/offlineScope';
import { putVaultEntry, writeOfflineAnswerPreparation } from './outboxStorage';
import { replaceCachedAnswer } from './outboxView';
import {
  findCachedExecution,
  findOfflineAnswerPreparation,
  type OutboxTransaction,
} from './runnerStructures';

const cachedMediaKey = (executionId: string) => `runner:v1:media:${executionId}`;

/** Returns undefined if the phone has never received the list. */
export async function readCachedMedia(
  { vault, identity }: OutboxTransaction,
  executionId: string,
): Promise<MediaItem[] | undefined> {
  const record = await vault.get(cachedMediaKey(executionId));
  return isRecordOwnedBy(record, identity) ? parse(list(mediaItem), record.media) : undefined;
}

export const writeCachedMedia = (tx: OutboxTransaction, executionId: string, media: readonly MediaItem[]) =>
  putVaultEntry(tx, cachedMediaKey(executionId), { ...pickOwnerIds(tx.identity), media });

export type SentEvidence = Pick<EvidenceQueueItem, 'execution' | 'question' | 'answer'>;

/** Adds a file that was uploaded from this phone, and the answer that the server may have created for it. */
export async function addSentMediaToCache(
  tx: OutboxTransaction,
  { execution, question, answer }: SentEvidence,
  media: MediaItem,
): Promise<void> {
  const known = await readCachedMedia(tx, execution);
  if (known) await writeCachedMedia(tx, execution, addMedia(known, media));
  const copy = await findCachedExecution(tx, execution);
  const isAnswered = copy?.structure.execution.respostas.some(({ pergunta_id }) => pergunta_id === question);
  if (!copy || isAnswered || !media.resposta_id) return;
  await replaceCachedAnswer(tx, execution, { ...answer, id: media.resposta_id });
  for (const protocol of [1, 2] as const) {
    const next = await findOfflineAnswerPreparation(tx, execution, question, protocol);
    if (next) {
      await writeOfflineAnswerPreparation(tx, execution, question, protocol, {
        ...next,
        response_id: media.resposta_id,
      });
    }
  }
}
