/** Attachments that are being uploaded. They stay listed until stored, or dismissed after an error. */
import type { AttachmentType } from '../../../../client/records/target';
import { randomUuid } from '../../../../text/data/identifiers';

export interface PendingTargetUpload {
  /** Idempotency key: the server stores a repeated upload only once. */
  id: string;
  /** Shared by files selected together, which are one entry in the target's history. */
  operationId: string;
  file: File;
  type: AttachmentType;
  /** In percent. */
  progress: number;
  /** Why the upload failed. Undefined while it is in progress. */
  error?: string;
}

/** Types offered by the file picker. The server decides which ones it accepts. */
export const TARGET_ATTACHMENT_ACCEPT =
  '.jpg,.jpeg,.jfif,.png,.webp,.pdf,.doc,.docx,.xls,.xlsx,.csv,.txt,.xml';

const PHOTO_EXTENSIONS = ['jpg', 'jpeg', 'jfif', 'png', 'webp'];

export function attachmentKindOf({ name, type }: Pick<File, 'name' | 'type'>): AttachmentType {
  const extension = name.split('.').at(-1)?.trim().toLowerCase() ?? '';
  return type.startsWith('image/') || PHOTO_EXTENSIONS.includes(extension) ? 'FOTO' : 'ARQUIVO';
}

export function createPendingUploads(files: File[]): PendingTargetUpload[] {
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

export function attachmentUploadsReducer(
  queue: PendingTargetUpload[],
  event: UploadEvent,
): PendingTargetUpload[] {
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
