/**
 * What an execution has brought, as results and reviews read it: its sections, and what belongs to each question.
 * A screen puts it together once for as long as its sources stay the same, since searching and counting build on it.
 */
import { findAnswer, type StoredAnswer } from '../../../form/answers';
import { compareByOrderThenId } from '../../../form/filling/pages';
import type { MediaItem } from '../../../form/records/executionRecords';
import type { FormQuestion, FormSection } from '../../../form/records/formRecords';
import type { ReviewObservation } from '../../../form/records/reviewRecords';
import { memoiseByObject } from '../../../text/data/memoiseByObject';

/** The server's answer. What the phone has not sent yet may lie over it, or stand alone and have no id. */
export interface ReportAnswer extends StoredAnswer {
  id?: string;
  nota_obtida?: number | null;
  /** Of one that waits on this phone, as its photos may. */
  _outbox_state?: string;
}

/** All that belongs to one question. */
export interface QuestionReport {
  question: FormQuestion;
  answer: ReportAnswer | null;
  photos: MediaItem[];
  signature: MediaItem | undefined;
  files: MediaItem[];
  isMediaLoading: boolean;
  /** It is known that nothing was photographed, signed or attached, or that all of it was removed again. */
  hasNoMedia: boolean;
  /** Oldest round first. */
  observations: readonly ReviewObservation[];
}

/** The lists of answers take it as it is, but with the `sections` that a filter has left. */
export interface ReportContent {
  sections: readonly FormSection[];
  /** The same report each time, so that whoever draws it sees when nothing has changed. */
  reportOn: (question: FormQuestion) => QuestionReport;
  /** Who may not see media is shown none, whatever has been loaded. */
  canViewMedia: boolean;
}

interface ReportSources {
  sections: readonly FormSection[];
  answers: readonly ReportAnswer[];
  media?: readonly MediaItem[];
  isMediaLoading?: boolean;
  /** Whether `media` is all that there is. */
  isMediaKnown?: boolean;
  observations?: readonly ReviewObservation[];
  canViewMedia: boolean;
}

export function reportContent(sources: ReportSources): ReportContent {
  const { media = [], isMediaLoading = false, isMediaKnown = false, canViewMedia } = sources;
  const { observations = [] } = sources;
  const answers = new Map(sources.answers.map((answer) => [answer.pergunta_id, answer]));
  const mediaByAnswer = gather(
    media.filter(({ deleted_at }) => canViewMedia && !deleted_at),
    ({ resposta_id }) => resposta_id,
  );
  const observationsByQuestion = gather(
    observations
      .filter(({ observacao }) => observacao.trim())
      .sort((one, other) => one.rodada - other.rodada),
    ({ pergunta_id }) => pergunta_id,
  );
  return {
    sections: applicableSections(sources.sections),
    canViewMedia,
    reportOn: memoiseByObject((question) => {
      const answer = findAnswer(question, answers);
      const collected = mediaByAnswer.get(answer?.id ?? '') ?? [];
      return {
        question,
        answer,
        photos: collected.filter(isPhoto),
        signature: collected.find(({ tipo }) => tipo === 'ASSINATURA'),
        files: collected.filter(({ tipo }) => tipo === 'ARQUIVO'),
        isMediaLoading,
        hasNoMedia: canViewMedia && isMediaKnown && collected.length === 0 && !answer?._outbox_state,
        observations: observationsByQuestion.get(question.id) ?? [],
      };
    }),
  };
}

/** What has no key belongs to the execution as a whole. */
function gather<Item>(items: readonly Item[], keyOf: (item: Item) => string | null): Map<string, Item[]> {
  const gathered = new Map<string, Item[]>();
  for (const item of items) {
    const key = keyOf(item);
    if (key) gathered.set(key, [...(gathered.get(key) ?? []), item]);
  }
  return gathered;
}

/** Those that the answers make apply, in the form's order. A number stays with its question whatever a filter hides. */
function applicableSections(sections: readonly FormSection[]): FormSection[] {
  return inOrder(sections)
    .map((section) => ({ ...section, questions: inOrder(section.questions) }))
    .filter(({ questions }) => questions.length > 0);
}

function inOrder<Item extends { id: string; ordem: number; aplicavel?: boolean }>(items: readonly Item[]) {
  return items
    .map((item, place) => ({ ...item, ordem: item.ordem || place + 1 }))
    .filter(({ aplicavel }) => aplicavel !== false)
    .sort(compareByOrderThenId);
}

/** Files of the execution itself, such as a report that an automation passed on. */
export function generalAttachments(media: readonly MediaItem[]): MediaItem[] {
  return media.filter(
    ({ resposta_id, tipo, deleted_at }) => !resposta_id && tipo === 'ARQUIVO' && !deleted_at,
  );
}

/** One that failed on its way is still on some phone. */
function isPhoto({ tipo, status_sync }: MediaItem): boolean {
  return tipo === 'FOTO' && status_sync !== 'ERRO_SYNC';
}
