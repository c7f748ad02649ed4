/** Removes from the server what its owner has removed here, and tells for how long that may still arrive there. */
import { apiPath } from '../../../client/apiPath';
import { mediaItem } from '../../../form/records/executionRecords';
import { list } from '../../../text/data/schema';
import { endsExecution } from '../../outbox/answerSending';
import { refusalOfWork } from '../../refusals';
import { type EvidenceRemoval, isMeant } from '../removalRecords';
import { type EvidenceRequests, PATIENCE } from './evidenceRequests';

/**
 * Milliseconds for which a request that was given up may go on at the server: it has as long as it would have had for
 * its response.
 */
const LONGEST_DOUBT = PATIENCE;
const SHORTEST_PAUSE = 1000;

/** Returns whether that is settled: the server surely lacks the file from now on, or its execution is over. */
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
    // before that time, the device's clock has been put back
    return held !== undefined || now < since || now - since >= LONGEST_DOUBT;
  } catch (failure) {
    if (endsExecution(refusalOfWork(failure)?.code)) return true;
    throw failure;
  }
}

/** When to look again for a file that hadn't arrived: ever more seldom. */
export const nextLook = ({ since }: EvidenceRemoval, lastLook: number) =>
  Math.min(lastLook + Math.max(SHORTEST_PAUSE, lastLook - since), since + LONGEST_DOUBT);
