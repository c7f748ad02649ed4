/** Props of the question cards, in the runner and in the form preview. */
import type { AnswerDraft, DraftFile } from '../../../form/filling/answerDraft';
import type { RunnerValidationIssue } from '../../../form/filling/answerIssues';
import type { FormQuestion } from '../../../form/records/formRecords';
import type { ReviewObservation } from '../../../form/records/reviewRecords';
import type { PendingCapture } from '../../../offline/localFirst/records/media';
import type { OfflineAnswerOperation } from '../../../offline/outbox/outboxRecords';
import type { SavedMedia } from '../state/questionMedia';

/**
 * A form may have hundreds of questions, and a key press must re-render only one card. So callbacks never change, but
 * get the question as an argument, and lists keep their identity until their content changes.
 */
export interface RunnerQuestionCardProps {
  question: FormQuestion;
  /** Set in the form preview, where nothing that is entered is kept. */
  isTrial?: boolean;
  draft: AnswerDraft;
  photos: readonly SavedMedia[];
  files: readonly SavedMedia[];
  signatureMedia?: SavedMedia | null;
  /** A signature that could not be stored yet. */
  unsavedSignature?: File;
  reviewObservations?: readonly ReviewObservation[];
  /** A single remark of the reviewer, shown if `reviewObservations` is missing. */
  reviewObservation?: string | null;
  currentRodada?: number;
  required: boolean;
  /** The mistake that keeps the worker from leaving the page, such as a missing answer. */
  pending?: RunnerValidationIssue;
  disabled: boolean;
  outboxOperation?: Pick<OfflineAnswerOperation, 'state' | 'last_error_message'> | null;
  /** Why the server refused an earlier answer, if the question now shows another one or none. */
  refusal?: string;
  /** Whether a date is stored, not only suggested by the form. */
  answerStored: boolean;
  /** Camera photos that are neither in the phone's media store yet nor among the draft's files. */
  recoveredPendingMedia?: readonly PendingCapture[];
  pendingRecovering?: boolean;
  /** Error texts, by file name of the camera photo. */
  pendingErrors?: Readonly<Record<string, string>>;

  onChange: (question: FormQuestion, changes: Partial<AnswerDraft>) => void;
  onAddDraftFiles: (question: FormQuestion, files: DraftFile[]) => void;
  onRemoveDraftFile: (question: FormQuestion, file: DraftFile) => void;
  onSaveField: (question: FormQuestion) => void;
  onUploadFiles: (question: FormQuestion, files: DraftFile[]) => void;
  onRetryFile: (question: FormQuestion, file: DraftFile) => void;
  onRetryPendingMedia: (question: FormQuestion) => void;
  onRemovePendingMedia: (question: FormQuestion, capture: PendingCapture) => void;
  onSaveSignature: (question: FormQuestion, image: File) => void;
  /** Returns false when the stored signature could not be removed. */
  onClearSignature: (question: FormQuestion) => Promise<boolean>;
  onRemoveMedia: (question: FormQuestion, item: SavedMedia) => void;
}

/** Props of inputs for a value, not for files or signatures. */
export type AnswerInputProps = Pick<
  RunnerQuestionCardProps,
  'question' | 'draft' | 'disabled' | 'onChange' | 'onSaveField'
>;
