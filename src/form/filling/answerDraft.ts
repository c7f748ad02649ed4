/** What the user has entered for a question, whether it is saved or not. */

/** A photo or file that was picked, but isn't saved yet. */
export interface DraftFile {
  /** Sent as `client_upload_id`, the idempotency key of the upload. */
  id: string;
  /** Questions that ask for files may also ask for photos. */
  kind: 'FOTO' | 'ARQUIVO';
  /** The file itself, or only its name, size and type once the upload queue has the file. */
  file: File | { name: string; size: number; type: string };
  /** Key of the file in the upload queue; missing before the file is queued. */
  localKey?: string;
  /** Without a status, the file waits to be saved. */
  status?: 'pending' | 'uploading' | 'error';
  errorMessage?: string;
}

/**
 * Stands for half a date or time, of which browsers return nothing. In Portuguese, as it is shown if another user has
 * answered the question since.
 */
export const INCOMPLETE = 'incompleta';

/** Texts are as typed. An empty text means that nothing was entered. */
export interface AnswerDraft {
  text: string;
  /** With a decimal comma or point; a lone "-" is the start of a number and no answer yet. */
  number: string;
  boolean: '' | 'true' | 'false';
  optionId: string;
  /** In the order in which they were ticked. */
  optionIds: string[];
  /** YYYY-MM-DD, or `INCOMPLETE` */
  date: string;
  /** HH:MM, or `INCOMPLETE` */
  time: string;
  observation: string;
  files: DraftFile[];
}
