/** What stands in a question's fields while somebody fills the form, whether saved or not. */

/** A photo or file that was picked and isn't saved yet. */
export interface DraftFile {
  /** Becomes the upload's `client_upload_id`, by which the server knows a repeated one. */
  id: string;
  /** A question for files may ask for photos, too. */
  kind: 'FOTO' | 'ARQUIVO';
  /** Only a description once the file lies in the upload queue. */
  file: File | { name: string; size: number; type: string };
  /** Its key in the upload queue, once it is there. */
  localKey?: string;
  /** Waits to be stored unless it says otherwise. */
  status?: 'pending' | 'uploading' | 'error';
  errorMessage?: string;
}

/** Texts are as typed; an empty one means that nothing was entered. */
export interface AnswerDraft {
  text: string;
  /** With a decimal comma or point; a lone "-" is the start of a number and no answer yet. */
  number: string;
  boolean: '' | 'true' | 'false';
  optionId: string;
  /** In the order in which they were ticked. */
  optionIds: string[];
  /** YYYY-MM-DD */
  date: string;
  /** HH:MM */
  time: string;
  observation: string;
  files: DraftFile[];
}
