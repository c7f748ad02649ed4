/**
 * The server's files of an execution, for screens that also show the upload queue. Leaves out files that are still in
 * the queue, and removed ones that the server still has.
 */
import type { MediaItem } from '../../form/records/executionRecords';
import { EVIDENCE_CONFIRMED_EVENT } from './evidenceEvents';
import { isRemovalPending, isRemovedMedia } from './removalRecords';
import type { createUnsentEvidenceActions } from './waitingEvidence';

type Waiting = Pick<ReturnType<typeof createUnsentEvidenceActions>, 'list' | 'removals'>;

export function createServerMediaReader({ list, removals }: Waiting) {
  return (read: () => Promise<MediaItem[]>) =>
    readAgainIfUploadArrived(async () => {
      const media = await read();
      // a browser without storage has no queue
      const waiting = (await list().catch(() => [])).flatMap(({ items }) => items);
      const removed = (await removals().catch(() => [])).filter(isRemovalPending);
      const isUnsettled = (item: MediaItem) =>
        waiting.some(({ client_upload_id }) => client_upload_id === item.client_upload_id) ||
        removed.some((removal) => isRemovedMedia(removal, item));
      return media.filter((item) => !isUnsettled(item));
    });
}

/** Reads again if an upload has ended meanwhile, as the first result may lack that file. */
async function readAgainIfUploadArrived<Result>(read: () => Promise<Result>): Promise<Result> {
  let isOld = false;
  const onConfirmed = () => {
    isOld = true;
  };
  window.addEventListener(EVIDENCE_CONFIRMED_EVENT, onConfirmed);
  const result = await read().finally(() =>
    window.removeEventListener(EVIDENCE_CONFIRMED_EVENT, onConfirmed),
  );
  return isOld ? readAgainIfUploadArrived(read) : result;
}

/** Adds a file that the server has just accepted, and removes the one that it replaces. */
export const addMedia = (known: readonly MediaItem[], media: MediaItem): MediaItem[] => [
  ...known.filter((item) => !isMediaReplacedBy(item, media)),
  media,
];

/** An answer has only one signature, which a new one replaces. */
const isMediaReplacedBy = (known: MediaItem, { id, tipo, resposta_id }: MediaItem) =>
  known.id === id || (tipo === 'ASSINATURA' && known.tipo === tipo && known.resposta_id === resposta_id);
