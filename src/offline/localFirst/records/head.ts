/** The head of an execution on the phone: where it stands. All its other records hang on this one. */
import { MAX_OBSERVATION_LENGTH } from '../../../form/answerChecks';
import type { LocalFirstState } from '../../../form/localFirstState';
import { normalizeGeolocationCapture } from '../../../form/positions/geolocation';
import type { GeolocationCapture } from '../../../form/records/executionRecords';
import {
  type OfflineBinding,
  PROCESSED_STATUSES,
  type ProcessedStatus,
} from '../../../form/records/uploadRecords';
import { throwCoded } from '../../../text/data/codedErrors';
import { isUuid } from '../../../text/data/identifiers';
import { isRecord } from '../../../text/data/records';
import { addRefusal, type Refusal, type RefusalHistory } from '../../refusals';
import { type ExecutionEnvelope, isSameBinding } from './envelope';

interface RefusedWork extends RefusalHistory {
  /** Finished work has had another try because the server's list named it, and gets no more while it stays there. */
  wasListed?: boolean;
}

/** Version 2 from the first upload on: from then the server's database decides what counts. */
export interface HeadRecord extends ExecutionEnvelope<'tovalin.localfirst.head', 1 | 2> {
  state: LocalFirstState;
  question_ids: string[];
  answered: number;
  required: number;
  /** Stays true from the first change that the worker made. */
  started: boolean;
  finalized_at: string | null;
  package_id: string | null;
  package_digest: string | null;
  /** Why it failed or is in conflict. */
  error: string | null;
  /** The server's own sentence on that, where it has one. */
  error_sentence?: string;
  /** Of the finish or, as long as it is filled, of its draft. */
  refused?: RefusedWork;
  /** Packages carry an observation as soon as this member is there, even as null. */
  observacao_final?: string | null;
  geolocalizacao_inicio?: GeolocationCapture | null;
  geolocalizacao_fim?: GeolocationCapture | null;
  /** The server holds a draft of it. */
  draft_confirmed?: true;
  /** How many answers the server has taken. */
  accepted_answered?: number;
  processing_policy?: 'DB_FIRST_1';
  processing_status?: ProcessedStatus;
}

export const LOCALFIRST_HEAD_STATES: readonly LocalFirstState[] = [
  'EM_PREENCHIMENTO_LOCAL',
  'FINALIZADA_LOCALMENTE',
  'AGUARDANDO_SINCRONIZACAO',
  'SINCRONIZANDO',
  'CONFIRMADA_SERVIDOR',
  'PROCESSADA_SERVIDOR',
  'CONFLITO',
  'ERRO_RECUPERAVEL',
];

const MAX_CODE_LENGTH = 256;
const MAX_SENTENCE_LENGTH = 1000;

export function validateHeadRecord(head: unknown, binding: OfflineBinding): HeadRecord {
  const isSound =
    isRecord(head) &&
    head.kind === 'tovalin.localfirst.head' &&
    isSameBinding(head.binding, binding) &&
    isUuid(head.generation) &&
    typeof head.started === 'boolean' &&
    hasSoundState(head) &&
    hasSoundCounts(head) &&
    hasSoundContent(head);
  return isSound ? (head as unknown as HeadRecord) : throwCoded('LOCALFIRST_HEAD_INVALID');
}

function hasSoundState({ version, state, processing_policy, processing_status }: Record<string, unknown>) {
  const isKnown = (LOCALFIRST_HEAD_STATES as readonly unknown[]).includes(state);
  if (version === 1) return isKnown && state !== 'PROCESSADA_SERVIDOR';
  const isProcessed = state !== 'PROCESSADA_SERVIDOR' || PROCESSED_STATUSES.includes(processing_status);
  return version === 2 && processing_policy === 'DB_FIRST_1' && isKnown && isProcessed;
}

function hasSoundCounts({
  question_ids: ids,
  answered,
  required,
  accepted_answered,
}: Record<string, unknown>) {
  if (!Array.isArray(ids) || ids.length === 0 || !ids.every(isUuid) || new Set(ids).size !== ids.length) {
    return false;
  }
  const isCount = (value: unknown) =>
    Number.isSafeInteger(value) && Number(value) >= 0 && Number(value) <= ids.length;
  return (
    isCount(answered) && isCount(required) && (accepted_answered === undefined || isCount(accepted_answered))
  );
}

function hasSoundContent(head: Record<string, unknown>): boolean {
  const { draft_confirmed, observacao_final: observation = null } = head;
  const isObservation =
    observation === null || (typeof observation === 'string' && observation.length <= MAX_OBSERVATION_LENGTH);
  return (
    (draft_confirmed === undefined || draft_confirmed === true) &&
    isObservation &&
    isPosition(head.geolocalizacao_inicio) &&
    isPosition(head.geolocalizacao_fim)
  );
}

function isPosition(capture: unknown): boolean {
  try {
    normalizeGeolocationCapture(capture);
    return true;
  } catch {
    return false;
  }
}

export const refusedAgain = ({ refused }: HeadRecord, status?: number): RefusedWork => ({
  ...refused,
  ...addRefusal(refused, Date.now(), status),
});

/** The head with the code of what went wrong; some codes are whole messages of something else. */
export function headWithError(
  { error_sentence: _, ...head }: HeadRecord,
  state: LocalFirstState,
  code: string,
  word?: Refusal | null,
): HeadRecord {
  const error = code.slice(0, MAX_CODE_LENGTH);
  return {
    ...head,
    state,
    error,
    ...(word && {
      error_sentence: word.sentence.slice(0, MAX_SENTENCE_LENGTH),
      refused: refusedAgain(head, word.status),
    }),
  };
}
