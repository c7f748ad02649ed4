/** Finds missing and invalid answers that prevent leaving a page or finishing the execution. */
import { validateAnswerWhileTyping } from '../answerChecks';
import { describePhotoCountIssues, MISSING_PHOTO_TEXT } from '../photoRequirements';
import type { FormQuestion, FormSection } from '../records/formRecords';
import type { AnswerDraft } from './answerDraft';
import { draftFilesOf, isDraftAnswered, type StoredMedia } from './draftContent';
import { emptyAnswerDraft } from './draftValues';
import type { RuleVisibilityState } from './runnerRules';

export const MISSING_ANSWER_TEXT = 'Preencha esta pergunta obrigatória.';
const MISSING_FILE_TEXT = 'Anexe o arquivo obrigatório antes de continuar.';

export interface RunnerValidationIssue {
  questionId: string;
  /** All errors of the question, in whole sentences. */
  label: string;
}

interface FilledForm {
  rules: Pick<RuleVisibilityState, 'required'>;
  drafts: Readonly<Record<string, AnswerDraft>>;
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
      const entry: QuestionState = {
        question,
        isRequired: rules.required.has(id),
        draft: drafts[id] ?? emptyAnswerDraft(),
        media: mediaOf(id),
      };
      const mistake = validateAnswerWhileTyping(question, entry.draft);
      const label = [
        findMissingAnswerIssue(entry),
        mistake,
        ...findPhotoIssues(entry),
        ...findFileIssues(entry),
      ]
        .filter(Boolean)
        .join(' ');
      return label ? [{ questionId: id, label }] : [];
    });
}

interface QuestionState {
  question: FormQuestion;
  isRequired: boolean;
  draft: AnswerDraft;
  media: StoredMedia;
}

/** Whether the issue still holds: nothing is missing any more once a rule has made the question optional. */
export function isIssueCurrent(
  { label }: RunnerValidationIssue,
  { question, isRequired, media }: Omit<QuestionState, 'draft'>,
): boolean {
  // an optional question with photos still needs its minimum number of them
  const isPhotoOptional = !question.exige_foto && media.photos.length === 0;
  const isOutdated =
    label === MISSING_ANSWER_TEXT ||
    label === MISSING_FILE_TEXT ||
    (label === MISSING_PHOTO_TEXT && isPhotoOptional);
  return isRequired || !isOutdated;
}

function findMissingAnswerIssue({ question, isRequired, draft, media }: QuestionState): string | null {
  const type = question.tipo_pergunta_codigo;
  if (!isRequired || type === 'FOTO' || type === 'ARQUIVO') return null;
  return isDraftAnswered(question, draft, media) ? null : MISSING_ANSWER_TEXT;
}

function findPhotoIssues({ question, isRequired, draft, media }: QuestionState): string[] {
  const type = question.tipo_pergunta_codigo;
  const { exige_foto, minimo_fotos, maximo_fotos } = question;
  const isPhotoRequired = exige_foto || (type === 'FOTO' && isRequired);
  return describePhotoCountIssues({
    minimo_fotos: isPhotoRequired ? Math.max(1, minimo_fotos) : 0,
    maximo_fotos,
    fotos_encontradas: media.photos.length + draftFilesOf(draft, 'FOTO').length,
  });
}

function findFileIssues({ question, isRequired, draft, media }: QuestionState): string[] {
  if (question.tipo_pergunta_codigo !== 'ARQUIVO') return [];
  const { maximo_arquivos } = question;
  const count = media.files.length + draftFilesOf(draft, 'ARQUIVO').length;
  if (isRequired && count === 0) return [MISSING_FILE_TEXT];
  if (maximo_arquivos && count > maximo_arquivos) {
    return [`Remova arquivos excedentes. O limite é ${maximo_arquivos}.`];
  }
  return [];
}
