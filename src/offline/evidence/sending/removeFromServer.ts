/**
 * Removes evidence from the server after its user has removed it on this device. It may still arrive there for a while.
 */
import { apiPath } from '../../../client/apiPath';
import { mediaItem } from '../../../form/records/executionRecords';
import { list } from '../../../text/data/schema';
import { endsExecution } from '../../outbox/answerSending';
import { refusalOfWork } from '../../refusals';
import { type EvidenceRemoval, isMeant } from '../removalRecords';
import { type EvidenceRequests, PATIENCE } from './evidenceRequests';

/**
 * Milliseconds after which an aborted upload can't arrive any more: the server gets as long for it as the phone would
 * have waited for the response.
 */
const LONGEST_DOUBT = PATIENCE;
const SHORTEST_PAUSE = 1000;

/** Returns whether the removal is done: the server will never have the file again, or the execution has ended. */
export async function removeFromServer(
  server: EvidenceRequests,
  removal: EvidenceRemoval,
  now: number,
): Promise<boolean> {
  const { evidence, since } = removal;
  try {
    const media = await server.get(apiPath`/execucoes/${evidence.execution}/midias`, list(mediaItem));
    const held = media.find((item) => isMeant(removal, item));
    if (held) await server.delete(apiPath`/midias/${held.id}`);
    // `now` is before `since` if the device's clock was set back
    return held !== undefined || now < since || now - since >= LONGEST_DOUBT;
  } catch (failure) {
    if (endsExecution(refusalOfWork(failure)?.code)) return true;
    throw failure;
  }
}

/** When to search again for a file that hasn't arrived; the pauses get longer. */
export const nextLook = ({ since }: EvidenceRemoval, lastLook: number) =>
  Math.min(lastLook + Math.max(SHORTEST_PAUSE, lastLook - since), since + LONGEST_DOUBT);
