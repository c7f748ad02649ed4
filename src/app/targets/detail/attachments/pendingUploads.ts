/** Files on their way to a target. One leaves only when it has arrived, or when its failure is dismissed. */
import type { AttachmentType } from '../../../../client/records/target';
import { randomUuid } from '../../../../text/data/identifiers';

export interface PendingTargetUpload {
  /** The server keeps a file that is sent again under the same id only once. */
  id: string;
  /** Files that were chosen together share an entry in the target's history. */
  operationId: string;
  file: File;
  type: AttachmentType;
  /** In percent. */
  progress: number;
  /** Why it didn't arrive; absent while it is being sent. */
  error?: string;
}

/** A hint to the file picker. What may be sent is the server's to decide. */
export const TARGET_ATTACHMENT_ACCEPT =
  '.jpg,.jpeg,.jfif,.png,.webp,.pdf,.doc,.docx,.xls,.xlsx,.csv,.txt,.xml';

const PHOTO_EXTENSIONS = ['jpg', 'jpeg', 'jfif', 'png', 'webp'];

export function attachmentKindOf({ name, type }: Pick<File, 'name' | 'type'>): AttachmentType {
  const extension = name.split('.').at(-1)?.trim().toLowerCase() ?? '';
  return type.startsWith('image/') || PHOTO_EXTENSIONS.includes(extension) ? 'FOTO' : 'ARQUIVO';
}

export function uploadsOf(files: File[]): PendingTargetUpload[] {
  const operationId = randomUuid();
  return files.map((file) => ({
    id: randomUuid(),
    operationId,
    file,
    type: attachmentKindOf(file),
    progress: 0,
  }));
}

export type UploadEvent =
  | { type: 'filesChosen'; uploads: PendingTargetUpload[] }
  | { type: 'sendingStarted'; id: string }
  | { type: 'progressed'; id: string; progress: number }
  | { type: 'failed'; id: string; error: string }
  | { type: 'arrived' | 'dismissed'; id: string };

export function uploadQueue(queue: PendingTargetUpload[], event: UploadEvent): PendingTargetUpload[] {
  const changed = (id: string, change: Partial<PendingTargetUpload>) =>
    queue.map((upload) => (upload.id === id ? { ...upload, ...change } : upload));
  switch (event.type) {
    case 'filesChosen':
      return [...queue, ...event.uploads];
    case 'sendingStarted':
      return changed(event.id, { progress: 0, error: undefined });
    case 'progressed':
      return changed(event.id, { progress: event.progress });
    case 'failed':
      return changed(event.id, { error: event.error });
    default:
      return queue.filter(({ id }) => id !== event.id);
  }
}
