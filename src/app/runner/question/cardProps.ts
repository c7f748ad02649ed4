/** What the screen gives to the card of each question, and what the card asks of the screen. */
import type { AnswerDraft, DraftFile } from '../../../form/filling/answerDraft';
import type { FormQuestion } from '../../../form/records/formRecords';
import type { ReviewObservation } from '../../../form/records/reviewRecords';
import type { PendingCapture } from '../../../offline/localFirst/records/media';
import type { OfflineAnswerOperation } from '../../../offline/outbox/outboxRecords';
import type { SavedMedia } from '../state/questionMedia';

/**
 * A form may hold hundreds of questions, and a key press must redraw one card only. So the screen hands every card
 * the same functions, which are told the question, and lists that stay the same while nothing in them changes.
 */
export interface RunnerQuestionCardProps {
  question: FormQuestion;
  /** The form is only tried out by whoever builds it: nothing that is entered is kept. */
  isTrial?: boolean;
  draft: AnswerDraft;
  photos: readonly SavedMedia[];
  files: readonly SavedMedia[];
  signatureMedia?: SavedMedia | null;
  /** One that could not be stored yet. */
  unsavedSignature?: File;
  reviewObservations?: readonly ReviewObservation[];
  /** A single remark, read when there is no list. */
  reviewObservation?: string | null;
  currentRodada?: number;
  required: boolean;
  /** Why the page can't be left. */
  pending?: { label: string } | null;
  disabled: boolean;
  outboxOperation?: Pick<OfflineAnswerOperation, 'state' | 'last_error_message'> | null;
  /** What the server hasn't taken of the phone's own answer, where it shows another one, or none. */
  refusal?: string;
  /** Only asked of dates, as a form suggests nothing else. */
  answerStored: boolean;
  /** Camera photos that the phone's media store hasn't taken over, without those among the draft's files. */
  recoveredPendingMedia?: readonly PendingCapture[];
  pendingRecovering?: boolean;
  /** By capture name. */
  pendingErrors?: Readonly<Record<string, string>>;

  onChange: (question: FormQuestion, changes: Partial<AnswerDraft>) => void;
  onAddDraftFiles: (question: FormQuestion, files: DraftFile[]) => void;
  onRemoveDraftFile: (question: FormQuestion, file: DraftFile) => void;
  /** Saves what the draft holds now. */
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

/** What an input needs that takes a value. */
export type AnswerInputProps = Pick<
  RunnerQuestionCardProps,
  'question' | 'draft' | 'disabled' | 'onChange' | 'onSaveField'
>;
