/** The questions of an execution with their answers, evidence and observations, for results and reviews. */
import { findAnswer, type StoredAnswer } from '../../../form/answers';
import { compareByOrderThenId } from '../../../form/filling/pages';
import type { MediaItem } from '../../../form/records/executionRecords';
import type { FormQuestion, FormSection } from '../../../form/records/formRecords';
import type { ReviewObservation } from '../../../form/records/reviewRecords';
import { memoiseByObject } from '../../../text/data/memoiseByObject';

/** The server's answer with this phone's unsent changes. It has no id if it exists only on the phone. */
export interface ReportAnswer extends StoredAnswer {
  id?: string;
  nota_obtida?: number | null;
  /** Set while the answer or its evidence waits on this phone to be sent. */
  _outbox_state?: string;
}

/** A question with its answer, evidence and observations. */
export interface QuestionReport {
  question: FormQuestion;
  answer: ReportAnswer | null;
  photos: MediaItem[];
  signature: MediaItem | undefined;
  files: MediaItem[];
  isMediaLoading: boolean;
  /** Whether it is certain that the answer has no photo, signature or file. */
  hasNoMedia: boolean;
  /** The reviewers' notes, oldest round first. */
  observations: readonly ReviewObservation[];
}

/** Props of the answer lists; `sections` may be filtered by the user. */
export interface ReportContent {
  sections: readonly FormSection[];
  /** Returns the same object for the same question, so that memoised components don't rerender. */
  getQuestionReport: (question: FormQuestion) => QuestionReport;
  /** If false, media is left out even where it has been loaded. */
  canViewMedia: boolean;
}

interface ReportSources {
  sections: readonly FormSection[];
  answers: readonly ReportAnswer[];
  media?: readonly MediaItem[];
  isMediaLoading?: boolean;
  /** Whether `media` is known to be complete. */
  isMediaKnown?: boolean;
  observations?: readonly ReviewObservation[];
  canViewMedia: boolean;
}

export function buildExecutionReport(sources: ReportSources): ReportContent {
  const { media = [], isMediaLoading = false, isMediaKnown = false, canViewMedia } = sources;
  const { observations = [] } = sources;
  const answers = new Map(sources.answers.map((answer) => [answer.pergunta_id, answer]));
  const mediaByAnswer = groupByKey(
    media.filter(({ deleted_at }) => canViewMedia && !deleted_at),
    ({ resposta_id }) => resposta_id,
  );
  const observationsByQuestion = groupByKey(
    observations
      .filter(({ observacao }) => observacao.trim())
      .sort((one, other) => one.rodada - other.rodada),
    ({ pergunta_id }) => pergunta_id,
  );
  return {
    sections: listApplicableSections(sources.sections),
    canViewMedia,
    getQuestionReport: memoiseByObject((question) => {
      const answer = findAnswer(question, answers);
      const collected = mediaByAnswer.get(answer?.id ?? '') ?? [];
      return {
        question,
        answer,
        photos: collected.filter(isUploadedPhoto),
        signature: collected.find(({ tipo }) => tipo === 'ASSINATURA'),
        files: collected.filter(({ tipo }) => tipo === 'ARQUIVO'),
        isMediaLoading,
        hasNoMedia: canViewMedia && isMediaKnown && collected.length === 0 && !answer?._outbox_state,
        observations: observationsByQuestion.get(question.id) ?? [],
      };
    }),
  };
}

/** Leaves out items without a key: they belong to the execution as a whole. */
function groupByKey<Item>(items: readonly Item[], keyOf: (item: Item) => string | null): Map<string, Item[]> {
  const groups = new Map<string, Item[]>();
  for (const item of items) {
    const key = keyOf(item);
    if (key) groups.set(key, [...(groups.get(key) ?? []), item]);
  }
  return groups;
}

/**
 * Returns the sections and questions that the form's conditions don't hide, in order. They are numbered before the user
 * filters them, so a question keeps its number.
 */
function listApplicableSections(sections: readonly FormSection[]): FormSection[] {
  return listApplicableItems(sections)
    .map((section) => ({ ...section, questions: listApplicableItems(section.questions) }))
    .filter(({ questions }) => questions.length > 0);
}

function listApplicableItems<Item extends { id: string; ordem: number; aplicavel?: boolean }>(
  items: readonly Item[],
) {
  return items
    .map((item, index) => ({ ...item, ordem: item.ordem || index + 1 }))
    .filter(({ aplicavel }) => aplicavel !== false)
    .sort(compareByOrderThenId);
}

/** Returns files of the execution itself, not of an answer, such as a report from an automation. */
export function listExecutionAttachments(media: readonly MediaItem[]): MediaItem[] {
  return media.filter(
    ({ resposta_id, tipo, deleted_at }) => !resposta_id && tipo === 'ARQUIVO' && !deleted_at,
  );
}

/** Photos whose upload failed don't count: they are still on the phone that took them. */
function isUploadedPhoto({ tipo, status_sync }: MediaItem): boolean {
  return tipo === 'FOTO' && status_sync !== 'ERRO_SYNC';
}
