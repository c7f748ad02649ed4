/**
 * Removes evidence from the server after its user has removed it on this device. An aborted upload may still arrive
 * there for a while.
 */
import { apiPath } from '../../../client/apiPath';
import { mediaItem } from '../../../form/records/executionRecords';
import { list } from '../../../text/data/schema';
import { isExecutionEndedCode } from '../../outbox/answerSending';
import { getLastingRefusal } from '../../refusals';
import { type EvidenceRemoval, isRemovedMedia } from '../removalRecords';
import { type EvidenceRequests, STALL_TIMEOUT } from './evidenceRequests';

/**
 * Milliseconds after which an aborted upload can't arrive any more: as long as the phone would have waited for the
 * response.
 */
const MAX_ARRIVAL_TIME = STALL_TIMEOUT;
const MIN_CHECK_PAUSE = 1000;

/** Returns whether the removal is done: the server will never have the file again, or the execution has ended. */
export async function removeEvidenceFromServer(
  server: EvidenceRequests,
  removal: EvidenceRemoval,
  now: number,
): Promise<boolean> {
  const { evidence, since } = removal;
  try {
    const media = await server.get(apiPath`/execucoes/${evidence.execution}/midias`, list(mediaItem));
    const held = media.find((item) => isRemovedMedia(removal, item));
    if (held) await server.delete(apiPath`/midias/${held.id}`);
    // `now` is before `since` if the device's clock was set back
    return held !== undefined || now < since || now - since >= MAX_ARRIVAL_TIME;
  } catch (failure) {
    if (isExecutionEndedCode(getLastingRefusal(failure)?.code)) return true;
    throw failure;
  }
}

/** When to search again for a file that hasn't arrived; the pauses get longer. */
export const nextRemovalCheckTime = ({ since }: EvidenceRemoval, lastLook: number) =>
  Math.min(lastLook + Math.max(MIN_CHECK_PAUSE, lastLook - since), since + MAX_ARRIVAL_TIME);
