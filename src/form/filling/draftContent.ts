/** Derives from a draft whether the question is answered, which options are chosen and how many points they earn. */
import { chosenOptionIds, getAllIdsOfChosenOptions } from '../answers';
import { type AnswerValueField, answerValueFieldOf, isMediaType } from '../questionTypes';
import type { FormQuestion } from '../records/formRecords';
import type { MediaType } from '../records/uploadRecords';
import { answerScorePoints } from '../scores/scoring';
import type { AnswerDraft, DraftFile } from './answerDraft';
import { buildAnswerPayload } from './draftValues';

/** Photos, files and signature of one question that are stored on the server or on this phone. */
export interface StoredMedia {
  photos: readonly unknown[];
  files: readonly unknown[];
  signature: unknown;
}

export const draftFilesOf = ({ files }: Pick<AnswerDraft, 'files'>, kind: DraftFile['kind']) =>
  files.filter((file) => file.kind === kind);

const HAS_VALUE: Record<AnswerValueField, (draft: AnswerDraft) => boolean> = {
  valor_texto: ({ text }) => text.trim() !== '',
  valor_numero: ({ number }) => !['', '-'].includes(number.trim()),
  valor_booleano: ({ boolean }) => boolean !== '',
  valor_data: ({ date }) => date !== '',
  valor_hora: ({ time }) => time !== '',
  opcao_id: ({ optionId }) => optionId !== '',
  opcao_ids: ({ optionIds }) => optionIds.length > 0,
};

type AnsweringMedia = Pick<StoredMedia, 'files' | 'signature'>;

const HAS_MEDIA: Record<MediaType, (draft: AnswerDraft, media?: AnsweringMedia) => boolean> = {
  // photos alone don't answer a question: `answerIssues.ts` checks their number
  FOTO: () => false,
  ASSINATURA: (_, media) => Boolean(media?.signature),
  ARQUIVO: (draft, media) => draftFilesOf(draft, 'ARQUIVO').length > 0 || Boolean(media?.files.length),
};

export function isDraftAnswered(question: FormQuestion, draft: AnswerDraft, media?: AnsweringMedia): boolean {
  const field = answerValueFieldOf(question);
  if (field) return HAS_VALUE[field](draft);
  const type = question.tipo_pergunta_codigo;
  return isMediaType(type) && HAS_MEDIA[type](draft, media);
}

/** Includes every id that a rule may use for the options. */
export function draftSelectedOptionIds(question: FormQuestion, draft: AnswerDraft): Set<string> {
  return getAllIdsOfChosenOptions(question, chosenOptionIds(question, buildAnswerPayload(question, draft)));
}

export function draftScore(question: FormQuestion, draft: AnswerDraft): number | null {
  return answerScorePoints(question, buildAnswerPayload(question, draft));
}
