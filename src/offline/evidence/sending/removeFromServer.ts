import { apiPath } from '../../../client/apiPath';
import type { MediaItem } from '../../../form/records/executionRecords';
import { endsExecution } from '../../outbox/answerSending';
import { serversWord } from '../../refusals';
import type { EvidenceRemoval } from '../removalRecords';
import { type EvidenceRequests, TIME_LIMIT } from './evidenceRequests';

/**
 * Milliseconds for which a request that was given up may go on at the server: it has as long as it would have had for
 * its answer.
 */
const LONGEST_DOUBT = TIME_LIMIT;
const FIRST_DOUBT = 1000;

/** Answers when to look again: 0 once the server surely lacks the file, or its execution is over. */
export async function removeFromServer(
  server: EvidenceRequests,
  { evidence, since }: EvidenceRemoval,
  now: number,
): Promise<number> {
  const doubted = now - since;
  const { execution, client_upload_id, resposta_id } = evidence;
  const isMeant = (media: MediaItem) =>
    media.client_upload_id === client_upload_id ||
    // with a connection the pad sends a signature under no id, and an answer has only one
    (evidence.type === 'ASSINATURA' &&
      media.tipo === 'ASSINATURA' &&
      !media.client_upload_id &&
      media.resposta_id === resposta_id);
  try {
    const media = await server.get<MediaItem[]>(apiPath`/execucoes/${execution}/midias`);
    const held = media.find(isMeant);
    if (held) await server.delete(apiPath`/midias/${held.id}`);
    // below zero, the device's clock has been put back since
    if (held || doubted < 0 || doubted >= LONGEST_DOUBT) return 0;
  } catch (failure) {
    if (endsExecution(serversWord(failure)?.code)) return 0;
    throw failure;
  }
  return Math.min(now + Math.max(FIRST_DOUBT, doubted), since + LONGEST_DOUBT);
}
