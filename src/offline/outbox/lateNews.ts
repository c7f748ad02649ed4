/**
 * Answers and files that the server has accepted while the vault was closed. They are stored encrypted outside the
 * vault, and added to the phone's copy when it opens. Otherwise a form that is opened without a connection would lack
 * them.
 */
import type { ExecutionAnswer, MediaItem } from '../../form/records/executionRecords';
import { recoveryStoreOf } from '../recoveryStore';
import { withAuthorizedOfflineTransaction } from '../vault/authorizedVault';
import type { OfflineIdentity } from '../vault/offlineAvailability';
import { keepSentMedia, type SentEvidence } from './keptMedia';
import { runnerStructureKey } from './outboxRecords';
import { put, writePreparation } from './outboxStorage';
import { findPreparation, findStructure, type OutboxTransaction } from './runnerStructures';

interface NewAnswers {
  execution: string;
  answers: readonly ExecutionAnswer[];
}

type News = NewAnswers | { sent: SentEvidence; media: MediaItem };

/** One key for all executions, as all updates are applied together. */
const PLACE = 'late-news';

export async function layDownNews(identity: OfflineIdentity, news: News): Promise<void> {
  await recoveryStoreOf(identity, null).write(PLACE, news);
}

/** Fails while the vault is closed. The first call creates the key that updates are encrypted with. */
export async function takeInNews(identity: OfflineIdentity): Promise<void> {
  const recoveryStore = recoveryStoreOf(identity, null);
  const news = (await recoveryStore.read(PLACE)) as News[];
  if (news.length === 0) return;
  await tellPhone(identity, news);
  await recoveryStore.write(PLACE, null);
}

/** Fails while the vault is closed. */
export function tellPhone(identity: OfflineIdentity, news: readonly News[]): Promise<void> {
  return withAuthorizedOfflineTransaction(
    identity,
    async (vault, unlock) => {
      const tx = { vault, unlock, identity };
      for (const each of news) {
        await ('sent' in each ? keepSentMedia(tx, each.sent, each.media) : keepAnswers(tx, each));
      }
    },
    'local',
  );
}

/** Only shows the answers: new ones can't be based on them before the server has sent their revisions. */
async function keepAnswers(tx: OutboxTransaction, { execution: id, answers }: NewAnswers): Promise<void> {
  const copy = await findStructure(tx, id);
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
      const next = await findPreparation(tx, id, pergunta_id, protocol);
      const outdated = next && { ...next, response_id, answer: next.answer ?? before };
      if (outdated) await writePreparation(tx, id, pergunta_id, protocol, outdated);
    }
  }
  for (const answer of newer) known.set(answer.pergunta_id, answer);
  const execution = { ...structure.execution, respostas: [...known.values()] };
  await put(tx, runnerStructureKey(id), { ...copy, structure: { ...structure, execution } });
}
