/** Evidence of the signed-in user that the server doesn't have yet, by execution. */
import { isSameServerScope } from '../../boot/selectedServer';
import { groupBy } from '../../text/data/groupBy';
import { isExecutionEndedCode } from '../outbox/answerSending';
import { evidenceChanged } from './evidenceEvents';
import { type EvidenceQueueItem, sameEvidenceContext, withBackoffReset } from './evidenceRecords';
import { EvidenceStore } from './evidenceStore';
import type { EvidenceRemoval } from './removalRecords';
import type { EvidenceDeps } from './sending/evidenceRequests';
import type { EvidenceUploader } from './sending/evidenceUploader';

export interface WaitingEvidence {
  executionId: string;
  /** Oldest first. */
  items: EvidenceQueueItem[];
  /** Evidence that the server refuses, which is all of it if the execution has ended. */
  refused: EvidenceQueueItem[];
  /** The server's first refusal. `isOver`: the execution has ended without this evidence. */
  refusal: { code: string; sentence: string; isOver: boolean } | null;
}

export function createUnsentEvidenceActions(
  deps: Pick<EvidenceDeps, 'context' | 'now'>,
  { sendWaitingEvidenceNow }: Pick<EvidenceUploader, 'sendWaitingEvidenceNow'>,
) {
  async function listOwnItems(): Promise<EvidenceQueueItem[]> {
    const context = deps.context();
    return (await EvidenceStore.list())
      .filter((item) => sameEvidenceContext(item, context))
      .sort((one, other) => one.created - other.created);
  }

  /**
   * Evidence that the user has removed, but that the server may still have. It doesn't count as unsent, as a user who
   * signs out loses nothing, and the removal goes on after the next sign-in.
   */
  async function removals(): Promise<EvidenceRemoval[]> {
    const context = deps.context();
    const all = (await EvidenceStore.listItemsAndRemovals()).removals;
    return all.filter(({ evidence }) => sameEvidenceContext(evidence, context));
  }

  const list = async (): Promise<WaitingEvidence[]> => groupEvidenceByExecution(await listOwnItems());

  /** Without evidence of ended executions, which is sent only if a planner reopens them. */
  const unsent = async (): Promise<EvidenceQueueItem[]> => omitEvidenceOfEndedExecutions(await list());

  /** Lists the unsent evidence of all users on this device for that server. */
  async function listUnsentForServer(environment: string): Promise<EvidenceQueueItem[]> {
    const all = await EvidenceStore.list();
    const items = all.filter((item) => isSameServerScope(item.environment, environment));
    const owners = groupBy(items, ({ tenant, user }) => JSON.stringify([tenant, user]));
    return [...owners.values()].flatMap((own) =>
      omitEvidenceOfEndedExecutions(groupEvidenceByExecution(own)),
    );
  }

  /** Retries refused evidence at once, either of the given executions or of all. */
  async function retryRefused(executionIds?: readonly string[]): Promise<void> {
    const removed = (await removals()).map(({ evidence, ...removal }) => ({ ...evidence, ...removal }));
    for (const { key, execution, refused } of [...(await listOwnItems()), ...removed]) {
      const isMeant = executionIds?.includes(execution) ?? true;
      if (refused && isMeant) await EvidenceStore.update(key, { refused: withBackoffReset(refused) });
    }
    evidenceChanged();
    sendWaitingEvidenceNow();
  }

  /** Discards the evidence that the server refuses. */
  async function discardEvidence(executionId: string): Promise<void> {
    const given = (await list()).find((waiting) => waiting.executionId === executionId);
    for (const { key } of given?.refused ?? []) await EvidenceStore.discardEvidence(key, deps.now());
    evidenceChanged();
  }

  return {
    list,
    removals,
    unsent,
    listUnsentForServer,
    retryRefused,
    retry: (executionId: string) => retryRefused([executionId]),
    discardEvidence,
  };
}

function groupEvidenceByExecution(items: readonly EvidenceQueueItem[]): WaitingEvidence[] {
  return [...groupBy(items, ({ execution }) => execution)].map(([executionId, own]) => {
    const refusal = findFirstRefusal(own);
    return {
      executionId,
      items: own,
      refusal,
      refused: refusal?.isOver ? own : own.filter(isEvidenceRefused),
    };
  });
}

const omitEvidenceOfEndedExecutions = (waiting: readonly WaitingEvidence[]) =>
  waiting.flatMap(({ refusal, items }) => (refusal?.isOver ? [] : items));

/** Ignores evidence under a local id, as its refusals are stored with the execution that was created on this phone. */
const isEvidenceRefused = ({ refused, awaitsExecution }: EvidenceQueueItem) =>
  refused !== undefined && !awaitsExecution;

function findFirstRefusal(items: readonly EvidenceQueueItem[]): WaitingEvidence['refusal'] {
  const refusals = items.filter(isEvidenceRefused).flatMap(({ refused }) => refused ?? []);
  // after a requested retry, `times` is 0 and the refusal doesn't count, as the execution may have been reopened
  const isOver = refusals.find(({ code, times }) => times > 0 && isExecutionEndedCode(code));
  const told = isOver ?? refusals[0];
  return told ? { code: told.code, sentence: told.sentence, isOver: isOver !== undefined } : null;
}
