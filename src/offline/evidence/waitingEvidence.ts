/** The one place that knows what the signed-in person has taken and the server lacks, by execution. */
import type { EvidenceContext } from '../../client/apiClient';
import { endsExecution } from '../outbox/answerSending';
import { evidenceChanged } from './evidenceEvents';
import { askedAgain, type EvidenceQueueItem, sameEvidenceContext } from './evidenceRecords';
import { EvidenceStore } from './evidenceStore';
import type { EvidencePump } from './sending/evidencePump';

export interface WaitingEvidence {
  executionId: string;
  /** The oldest first. */
  items: EvidenceQueueItem[];
  /** Those that the server refuses: all of them once the execution has ended without them. */
  refused: EvidenceQueueItem[];
  /** The server's word on the first that it refuses; `isOver` when the execution has ended without it. */
  refusal: { code: string; sentence: string; isOver: boolean } | null;
}

export function waitingEvidenceOf(
  world: { context(): EvidenceContext | null },
  { wake, whileNotSent }: Pick<EvidencePump, 'wake' | 'whileNotSent'>,
) {
  async function ownItems(): Promise<EvidenceQueueItem[]> {
    const context = world.context();
    return (await EvidenceStore.list())
      .filter((item) => sameEvidenceContext(item, context))
      .sort((one, other) => one.created - other.created);
  }

  async function list(): Promise<WaitingEvidence[]> {
    const items = await ownItems();
    return [...new Set(items.map(({ execution }) => execution))].map((executionId) => {
      const own = items.filter(({ execution }) => execution === executionId);
      const refusal = refusalAmong(own);
      return { executionId, items: own, refusal, refused: refusal?.isOver ? own : own.filter(isRefused) };
    });
  }

  /** Without what came too late: that goes out only if the office takes its execution up again. */
  const unsent = async (): Promise<EvidenceQueueItem[]> =>
    (await list()).flatMap(({ refusal, items }) => (refusal?.isOver ? [] : items));

  /** What the server has refused goes out at once, of these executions or of all. */
  async function askAgain(executionIds?: readonly string[]): Promise<void> {
    for (const { key, execution, refused } of await ownItems()) {
      const isMeant = executionIds?.includes(execution) ?? true;
      if (refused && isMeant) await EvidenceStore.update(key, { refused: askedAgain(refused) });
    }
    evidenceChanged();
    wake();
  }

  /** The worker gives up what the server refuses. */
  async function discard(executionId: string): Promise<void> {
    const given = (await list()).find((waiting) => waiting.executionId === executionId);
    for (const { key } of given?.refused ?? []) {
      await whileNotSent(key, () => EvidenceStore.remove(key));
    }
    evidenceChanged();
  }

  return { list, unsent, askAgain, retry: (executionId: string) => askAgain([executionId]), discard };
}

/** What rests under an id of this phone has its place in the records of the execution that was created here. */
const isRefused = ({ refused, awaitsExecution }: EvidenceQueueItem) =>
  refused !== undefined && !awaitsExecution;

function refusalAmong(items: readonly EvidenceQueueItem[]): WaitingEvidence['refusal'] {
  const refusals = items.filter(isRefused).flatMap(({ refused }) => refused ?? []);
  const isOver = refusals.find(({ code }) => endsExecution(code));
  const told = isOver ?? refusals[0];
  return told ? { code: told.code, sentence: told.sentence, isOver: isOver !== undefined } : null;
}
