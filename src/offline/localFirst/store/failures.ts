/** Notes on an execution why it can't go on. What the worker entered stays as it is. */
import { isAcceptedByServer } from '../../../form/localFirstState';
import { throwCoded } from '../../../text/data/codedErrors';
import type { Refusal } from '../../refusals';
import { isEndingCode, keepsNobodyWaiting, WORK_PACKAGE_CONFLICT_CODES } from '../records/errorCodes';
import { type HeadRecord, headWithError, refusedAgain } from '../records/head';
import { withoutId } from '../records/scopeIndexes';
import { draftIds } from './reading';
import type { StoreTransaction } from './transaction';
import { isUntouched, retirePristine } from './withdrawal';

/** With `isConflict` somebody has to change something first; without it, another try may do. */
export async function markFailure(
  tx: StoreTransaction,
  code: string,
  isConflict: boolean,
  word?: Refusal | null,
): Promise<void> {
  const head = await tx.head();
  const isOpen = head.state === 'EM_PREENCHIMENTO_LOCAL' && !isConflict;
  if (isOpen || isAcceptedByServer(head) || head.state === 'FINALIZADA_LOCALMENTE')
    throwCoded('LOCALFIRST_NOT_SENDABLE');
  tx.put(tx.keys.head, headWithError(head, isConflict ? 'CONFLITO' : 'ERRO_RECUPERAVEL', code, word));
  if (isConflict && keepsNobodyWaiting(code)) {
    tx.put(tx.keys.queue, withoutId(await tx.queue(), tx.place.executionId));
  }
  await tx.activate();
}

/** The server refuses a draft, or the phone can't read all of it: the worker goes on filling, and the draft rests. */
export async function markDraftRefused(tx: StoreTransaction, status?: number): Promise<void> {
  const head = await tx.head();
  tx.put(tx.keys.head, { ...head, refused: refusedAgain(head, status) } satisfies HeadRecord);
}

/** The next run sends what the server has refused, of these executions or of all. */
export async function askAgain(tx: StoreTransaction, executionIds?: readonly string[]): Promise<void> {
  const held = new Set([...(await tx.queue()).ids, ...(await draftIds(tx))]);
  const asked = [...held].filter((id) => executionIds?.includes(id) ?? true);
  await changeRefusals(tx, asked, () => undefined);
}

/**
 * The server's list names this person's work. Finished work that it has refused may be welcome now, as somebody else may
 * have had it meanwhile: its rest ends, once for as long as it stays on the list. Returns what that is true of.
 */
export async function followList(tx: StoreTransaction, named: readonly string[]): Promise<string[]> {
  const awakened: string[] = [];
  await changeRefusals(tx, (await tx.queue()).ids, (refused, id) => {
    const isListed = named.includes(id);
    if (isListed === (refused.wasListed ?? false)) return refused;
    if (!isListed) return { ...refused, wasListed: false };
    awakened.push(id);
    return { ...refused, last: 0, wasListed: true };
  });
  return awakened;
}

type Refused = HeadRecord['refused'];

async function changeRefusals(
  tx: StoreTransaction,
  executionIds: readonly string[],
  change: (refused: NonNullable<Refused>, executionId: string) => Refused,
): Promise<void> {
  for (const id of executionIds) {
    const own = await tx.forExecution(id);
    const head = (await own.get(own.keys.head)) as HeadRecord | null;
    const refused = head?.refused && change(head.refused, id);
    if (head && refused !== head.refused) own.put(own.keys.head, { ...head, refused } satisfies HeadRecord);
  }
}

/** The worker may no longer fill it. False when there is nothing left to be blocked. */
export async function block(tx: StoreTransaction, code: string): Promise<boolean> {
  const head = await tx.findHead();
  if (!head || isAcceptedByServer(head)) return false;
  // a conflict over nothing could never be settled; the next download tells what has become of the execution
  if (!(await retirePristine(tx))) await markFailure(tx, code, true);
  return true;
}

/**
 * The server took the execution away, changed it or ended it. False when no work of the worker's is in danger, or none
 * is left; and when it waits to be sent, since its own finish may have ended it: the response to that tells.
 */
export async function markPackageConflict(tx: StoreTransaction, code: string): Promise<boolean> {
  const head = await tx.findHead();
  if (!head || isAcceptedByServer(head) || head.package_id || (await isUntouched(tx, head))) return false;
  if (head.state === 'CONFLITO') {
    // what has become of the execution says more than that it left the list
    const isBetterKnown = isEndingCode(code) && WORK_PACKAGE_CONFLICT_CODES.includes(head.error ?? '');
    if (isBetterKnown) tx.put(tx.keys.head, headWithError(head, 'CONFLITO', code));
    return isBetterKnown;
  }
  tx.put(tx.keys.head, headWithError(head, 'CONFLITO', code));
  await tx.activate();
  return true;
}
