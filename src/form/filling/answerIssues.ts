/** Finds missing and invalid answers that prevent leaving a page or finishing the execution. */
import { validateAnswerWhileTyping } from '../answerChecks';
import { describePhotoCountIssues } from '../photoRequirements';
import type { FormQuestion, FormSection } from '../records/formRecords';
import type { AnswerDraft } from './answerDraft';
import { draftFilesOf, isDraftAnswered, type StoredMedia } from './draftContent';
import { emptyAnswerDraft } from './draftValues';
import type { RuleVisibilityState } from './runnerRules';

export const MISSING_ANSWER_TEXT = 'Preencha esta pergunta obrigatória.';
const MISSING_FILE_TEXT = 'Anexe o arquivo obrigatório antes de continuar.';

/**
 * A question gets at most one issue, which carries both texts so that a caller can switch between
 * them without validating again. An empty `labelIfOptional` means that no error remains, which
 * differs from a missing one.
 */
export interface RunnerValidationIssue {
  questionId: string;
  /** All errors of the question, in whole sentences. */
  label: string;
  /** The errors that remain once a rule has made the question optional; `label` if missing. */
  labelIfOptional?: string;
}

interface FilledForm {
  /**
   * Has to contain the ids of all required questions, as the functions below don't look at
   * `obrigatoria`.
   */
  rules: Pick<RuleVisibilityState, 'required'>;
  drafts: Readonly<Record<string, AnswerDraft>>;
  /**
   * Must return lists even for a question without media. An item that is still in the draft
   * mustn't be listed here too, or it would count twice.
   */
  mediaOf: (questionId: string) => StoredMedia;
}

/** Expects only visible sections and questions. */
export function validateRunnerAnswers(
  sections: readonly FormSection[],
  { rules, drafts, mediaOf }: FilledForm,
): RunnerValidationIssue[] {
  return sections
    .flatMap((section) => section.questions)
    .flatMap((question) => {
      const { id } = question;
      // Created without the question, so a default value such as `valor_padrao` doesn't pass for
      // an answer.
      const draft = drafts[id] ?? emptyAnswerDraft();
      const entry: AnsweredQuestion = { question, draft, media: mediaOf(id) };
      // Doesn't depend on whether the question is required: an invalid number is an error in an
      // optional question too.
      const mistake = validateAnswerWhileTyping(question, draft);
      // The two flags differ only for a question that became optional but has stored photos: its
      // answer may be missing, its photos may not be too few.
      const describeIssues = (isRequired: boolean, needsPhotos = isRequired) =>
        [
          findMissingAnswerIssue(entry, isRequired),
          mistake,
          ...findPhotoIssues(entry, needsPhotos),
          ...findFileIssues(entry, isRequired),
        ]
          .filter(Boolean)
          .join(' ');
      const label = describeIssues(rules.required.has(id));
      // an optional question with photos still needs its minimum number of them
      const hasPhotos = entry.media.photos.length > 0;
      return label ? [{ questionId: id, label, labelIfOptional: describeIssues(false, hasPhotos) }] : [];
    });
}

interface AnsweredQuestion {
  question: FormQuestion;
  draft: AnswerDraft;
  media: StoredMedia;
}

/**
 * Photo and file questions are left to the two functions below, which have their own texts;
 * otherwise a missing photo would be reported twice. An unreadable number such as `1.234,5` counts
 * as answered, so only the mistake in it is reported.
 */
function findMissingAnswerIssue(
  { question, draft, media }: AnsweredQuestion,
  isRequired: boolean,
): string | null {
  const type = question.tipo_pergunta_codigo;
  if (!isRequired || type === 'FOTO' || type === 'ARQUIVO') return null;
  return isDraftAnswered(question, draft, media) ? null : MISSING_ANSWER_TEXT;
}

function findPhotoIssues({ question, draft, media }: AnsweredQuestion, needsPhotos: boolean): string[] {
  const type = question.tipo_pergunta_codigo;
  const { exige_foto, minimo_fotos, maximo_fotos } = question;
  // `exige_foto` holds even for an optional question, whereas a photo question needs photos only
  // if `needsPhotos` is set.
  const isPhotoRequired = exige_foto || (type === 'FOTO' && needsPhotos);
  // A required photo question with a minimum of 0 still needs 1 photo, and one with a minimum of 2
  // needs 2. With a minimum of 0 passed on, only too many photos can be an issue.
  return describePhotoCountIssues({
    minimo_fotos: isPhotoRequired ? Math.max(1, minimo_fotos) : 0,
    maximo_fotos,
    fotos_encontradas: media.photos.length + draftFilesOf(draft, 'FOTO').length,
  });
}

function findFileIssues({ question, draft, media }: AnsweredQuestion, isRequired: boolean): string[] {
  if (question.tipo_pergunta_codigo !== 'ARQUIVO') return [];
  const { maximo_arquivos } = question;
  const count = media.files.length + draftFilesOf(draft, 'ARQUIVO').length;
  if (isRequired && count === 0) return [MISSING_FILE_TEXT];
  // Without a maximum, or with 0, the number of files isn't limited here. One stored and one
  // picked file make 2, which is too many for a maximum of 1.
  if (maximo_arquivos && count > maximo_arquivos) {
    return [`Remova arquivos excedentes. O limite é ${maximo_arquivos}.`];
  }
  return [];
}
