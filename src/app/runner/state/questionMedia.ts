/** Collects the saved photos, files and signature of each question from the phone, the upload queue and the server. */
import type { MediaItem } from '../../../form/records/executionRecords';
import { isLocalFirst } from './runnerFacts';
import type { RunnerState } from './runnerState';

export interface SavedMedia {
  id: string;
  tipo: MediaItem['tipo'];
  nome_arquivo: string;
  tamanho_bytes: number;
  /** Id that this device gave the file before the upload. */
  client_upload_id?: string | null;
  /** Stored on this phone, so there is nothing to download. */
  _local_custody?: boolean;
  _local_preview_url?: string | null;
}

export interface QuestionMedia {
  photos: SavedMedia[];
  files: SavedMedia[];
  signature: SavedMedia | null;
}

type MediaState = Pick<RunnerState, 'execution' | 'answers' | 'media' | 'queued'>;

export type MediaByQuestion = ReadonlyMap<string, QuestionMedia>;

const NONE: QuestionMedia = { photos: [], files: [], signature: null };

export const mediaOfQuestion = (media: MediaByQuestion, questionId: string) => media.get(questionId) ?? NONE;

/**
 * Whether the server has photos for answers that the phone's copy lacks. The phone then doesn't know their questions.
 */
export function hasMediaWithoutKnownAnswer(
  { askedAt, answers }: Pick<RunnerState, 'askedAt' | 'answers'>,
  serverMedia: readonly MediaItem[],
): boolean {
  const known = new Set(Object.values(answers).map(({ id }) => id));
  return !askedAt && serverMedia.some(({ resposta_id }) => resposta_id !== null && !known.has(resposta_id));
}

/** Groups all files in one pass, as a form can have hundreds of questions and photos. */
export function groupMediaByQuestion(state: MediaState, serverMedia: readonly MediaItem[]): MediaByQuestion {
  const found = new Map<string, QuestionMedia>();
  const add = (questionId: string, item: SavedMedia) => {
    const own = found.get(questionId) ?? { photos: [], files: [], signature: null };
    found.set(questionId, own);
    if (item.tipo === 'ASSINATURA') own.signature ??= item;
    else (item.tipo === 'ARQUIVO' ? own.files : own.photos).push(item);
  };

  if (isLocalFirst(state)) {
    for (const item of state.media.items) {
      add(item.question_id, {
        id: item.media_id,
        tipo: item.tipo,
        nome_arquivo: item.name,
        tamanho_bytes: item.size,
        _local_preview_url: state.media.previews[item.media_id] ?? null,
        _local_custody: true,
      });
    }
    return found;
  }
  // a signature in the upload queue is newer than the server's
  for (const item of state.queued.filter(({ type }) => type === 'ASSINATURA').reverse()) {
    add(item.question, {
      id: item.key,
      tipo: 'ASSINATURA',
      nome_arquivo: item.name,
      tamanho_bytes: item.size,
      _local_custody: true,
    });
  }
  const questionByAnswer = new Map(Object.entries(state.answers).map(([id, answer]) => [answer.id, id]));
  for (const item of serverMedia) {
    const questionId = item.resposta_id && questionByAnswer.get(item.resposta_id);
    if (questionId) add(questionId, item);
  }
  return found;
}
