/**
 * The head is the main record of an execution on the phone, with its state, progress and errors. All other records
 * belong to it.
 */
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
import { type ExecutionEnvelope, isSameOfflineBinding } from './envelope';

interface HeadRefusals extends RefusalHistory {
  /**
   * Whether the refused finish was retried because the server lists the execution as this worker's. Otherwise, each
   * download would retry it.
   */
  wasListed?: boolean;
}

/** The record becomes version 2 when the finish is first sent: from then on, the server decides which answers count. */
export interface HeadRecord extends ExecutionEnvelope<'tovalin.localfirst.head', 1 | 2> {
  state: LocalFirstState;
  question_ids: string[];
  answered: number;
  required: number;
  /** True from the worker's first change on. */
  started: boolean;
  finalized_at: string | null;
  package_id: string | null;
  package_digest: string | null;
  /** Code of the last failure or conflict. */
  error: string | null;
  /** The server's message for `error`, if it sent one. */
  error_sentence?: string;
  /** The server's refusals of the finish. Before the worker has finished: its refusals of the draft. */
  refused?: HeadRefusals;
  /** Once defined, the observation is sent with the package, even if it is null. */
  observacao_final?: string | null;
  geolocalizacao_inicio?: GeolocationCapture | null;
  geolocalizacao_fim?: GeolocationCapture | null;
  /** The server holds a draft of the execution. */
  draft_confirmed?: true;
  /** Number of answers that the server has accepted. */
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
  const isValid =
    isRecord(head) &&
    head.kind === 'tovalin.localfirst.head' &&
    isSameOfflineBinding(head.binding, binding) &&
    isUuid(head.generation) &&
    typeof head.started === 'boolean' &&
    hasValidExecutionState(head) &&
    hasValidAnswerCounts(head) &&
    hasValidHeadContent(head);
  return isValid ? (head as unknown as HeadRecord) : throwCoded('LOCALFIRST_HEAD_INVALID');
}

function hasValidExecutionState({
  version,
  state,
  processing_policy,
  processing_status,
}: Record<string, unknown>) {
  const isKnown = (LOCALFIRST_HEAD_STATES as readonly unknown[]).includes(state);
  if (version === 1) return isKnown && state !== 'PROCESSADA_SERVIDOR';
  const isProcessed = state !== 'PROCESSADA_SERVIDOR' || PROCESSED_STATUSES.includes(processing_status);
  return version === 2 && processing_policy === 'DB_FIRST_1' && isKnown && isProcessed;
}

function hasValidAnswerCounts({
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

function hasValidHeadContent(head: Record<string, unknown>): boolean {
  const { draft_confirmed, observacao_final: observation = null } = head;
  const isObservation =
    observation === null || (typeof observation === 'string' && observation.length <= MAX_OBSERVATION_LENGTH);
  return (
    (draft_confirmed === undefined || draft_confirmed === true) &&
    isObservation &&
    isValidGeolocationCapture(head.geolocalizacao_inicio) &&
    isValidGeolocationCapture(head.geolocalizacao_fim)
  );
}

function isValidGeolocationCapture(capture: unknown): boolean {
  try {
    normalizeGeolocationCapture(capture);
    return true;
  } catch {
    return false;
  }
}

export const addRefusalToHistory = ({ refused }: HeadRecord, status?: number): HeadRefusals => ({
  ...refused,
  ...addRefusal(refused, Date.now(), status),
});

/** Adds an error to the execution's main record. Shortens the code, as some codes are whole error messages. */
export function withExecutionError(
  { error_sentence: _, ...head }: HeadRecord,
  state: LocalFirstState,
  code: string,
  refusal?: Refusal | null,
): HeadRecord {
  const error = code.slice(0, MAX_CODE_LENGTH);
  return {
    ...head,
    state,
    error,
    ...(refusal && {
      error_sentence: refusal.sentence.slice(0, MAX_SENTENCE_LENGTH),
      refused: addRefusalToHistory(head, refusal.status),
    }),
  };
}
