/** The one place that knows what the signed-in person has taken and the server lacks, by execution. */
import { isSameServerScope } from '../../boot/selectedServer';
import { groupBy } from '../../text/data/groupBy';
import { endsExecution } from '../outbox/answerSending';
import { evidenceChanged } from './evidenceEvents';
import { askedAgain, type EvidenceQueueItem, sameEvidenceContext } from './evidenceRecords';
import { EvidenceStore } from './evidenceStore';
import type { EvidenceRemoval } from './removalRecords';
import type { EvidencePump } from './sending/evidencePump';
import type { EvidenceDeps } from './sending/evidenceRequests';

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
  deps: Pick<EvidenceDeps, 'context' | 'now'>,
  { hurry }: Pick<EvidencePump, 'hurry'>,
) {
  async function ownItems(): Promise<EvidenceQueueItem[]> {
    const context = deps.context();
    return (await EvidenceStore.list())
      .filter((item) => sameEvidenceContext(item, context))
      .sort((one, other) => one.created - other.created);
  }

  /**
   * What they have removed, and the server may still have. Nobody is kept here for it, or counts it: nothing of theirs
   * is left behind, and it goes on when they are back.
   */
  async function removals(): Promise<EvidenceRemoval[]> {
    const context = deps.context();
    const all = (await EvidenceStore.listAll()).removals;
    return all.filter(({ evidence }) => sameEvidenceContext(evidence, context));
  }

  const list = async (): Promise<WaitingEvidence[]> => byExecution(await ownItems());

  /** Without what came too late: that goes out only if the office takes its execution up again. */
  const unsent = async (): Promise<EvidenceQueueItem[]> => inTime(await list());

  /** The same of everybody who has worked for that server on this device, whoever is signed in now. */
  async function unsentTo(environment: string): Promise<EvidenceQueueItem[]> {
    const all = await EvidenceStore.list();
    const items = all.filter((item) => isSameServerScope(item.environment, environment));
    const owners = groupBy(items, ({ tenant, user }) => JSON.stringify([tenant, user]));
    return [...owners.values()].flatMap((own) => inTime(byExecution(own)));
  }

  /** What the server has refused goes out at once, of these executions or of all. */
  async function askAgain(executionIds?: readonly string[]): Promise<void> {
    const removed = (await removals()).map(({ evidence, ...removal }) => ({ ...evidence, ...removal }));
    for (const { key, execution, refused } of [...(await ownItems()), ...removed]) {
      const isMeant = executionIds?.includes(execution) ?? true;
      if (refused && isMeant) await EvidenceStore.update(key, { refused: askedAgain(refused) });
    }
    evidenceChanged();
    hurry();
  }

  /** The worker gives up what the server refuses. */
  async function discard(executionId: string): Promise<void> {
    const given = (await list()).find((waiting) => waiting.executionId === executionId);
    for (const { key } of given?.refused ?? []) await EvidenceStore.giveUp(key, deps.now());
    evidenceChanged();
  }

  return {
    list,
    removals,
    unsent,
    unsentTo,
    askAgain,
    retry: (executionId: string) => askAgain([executionId]),
    discard,
  };
}

function byExecution(items: readonly EvidenceQueueItem[]): WaitingEvidence[] {
  return [...groupBy(items, ({ execution }) => execution)].map(([executionId, own]) => {
    const refusal = refusalAmong(own);
    return { executionId, items: own, refusal, refused: refusal?.isOver ? own : own.filter(isRefused) };
  });
}

const inTime = (waiting: readonly WaitingEvidence[]) =>
  waiting.flatMap(({ refusal, items }) => (refusal?.isOver ? [] : items));

/** What rests under an id of this phone has its place in the records of the execution that was created here. */
const isRefused = ({ refused, awaitsExecution }: EvidenceQueueItem) =>
  refused !== undefined && !awaitsExecution;

function refusalAmong(items: readonly EvidenceQueueItem[]): WaitingEvidence['refusal'] {
  const refusals = items.filter(isRefused).flatMap(({ refused }) => refused ?? []);
  // once it is asked again, the execution may have been taken up again
  const isOver = refusals.find(({ code, times }) => times > 0 && endsExecution(code));
  const told = isOver ?? refusals[0];
  return told ? { code: told.code, sentence: told.sentence, isOver: isOver !== undefined } : null;
}
