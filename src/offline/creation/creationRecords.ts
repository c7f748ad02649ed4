/**
 * Vault records of executions that were created without a connection, and of the data needed to create them. Each
 * record belongs to one user; others can't read it.
 */
import type { AnswerPayload, GeolocationCapture } from '../../form/records/executionRecords';
import type { FormSection, GeolocationMode } from '../../form/records/formRecords';
import type { NativeScope } from '../../native/tovalinOffline';
import type { RefusalHistory } from '../refusals';

/** What the worker has done: not started, started, or finished on the phone. */
export type CreatedLocalStatus = 'PENDENTE' | 'EM_ANDAMENTO' | 'FINALIZADA_LOCALMENTE';

/** Progress of the upload. */
export type CreatedSyncState =
  | 'CREATED_LOCAL'
  /** The execution exists on the server, but answers, evidence or the finish may be missing. */
  | 'SERVER_CREATED'
  /** The server has everything that it accepts. */
  | 'SYNCED'
  /**
   * The server refused the last step, with status 409 (`CONFLICT`) or another one (`ERROR`). It is retried with
   * backoff.
   */
  | 'CONFLICT'
  | 'ERROR';

/** Steps of the upload, in their order. A refusal is stored with its step. */
export type CreatedStep = 'creation' | 'start' | 'answers' | 'evidence' | 'finish';

/** An answer that the server doesn't accept. The rest of the execution is sent without it. */
export interface RefusedAnswer {
  questionId: string;
  /** Title of the question as the worker saw it, as the server may have deleted the question. */
  title: string;
  sentence: string;
  /** The server's execution can never take this answer, and is finished without it. */
  isFinal: boolean;
  /** Digest of the answer as it was sent. */
  digest?: string;
  /**
   * `updated_at` of the older answer that the server has to this question, null if it has none. By the server's clock,
   * as the phone's may be wrong. Missing in records of former app versions.
   */
  standingSince?: string | null;
}

/** Includes what the worker answered, unless only photos or files were refused. */
export interface RefusedAnswerDetails extends RefusedAnswer {
  answer?: CreatedAnswer;
}

export interface OfflineCreatedExecution extends NativeScope {
  schemaVersion: 1;
  localId: string;
  /** Idempotency key by which the server recognises a repeated creation, even if it was first tried online. */
  clientRequestId: string;
  serverExecutionId: string | null;
  /** The creation was sent, but no response came, so the server may have the execution under an unknown id. */
  isCreationUnanswered?: boolean;
  numeroExecucao: string | null;
  formulario_id: string;
  formulario_nome: string;
  geolocalizacao_modo_efetivo: GeolocationMode;
  alvo_id: string;
  alvo_nome: string;
  alvo_codigo_externo: string | null;
  alvo_latitude: number | null;
  alvo_longitude: number | null;
  executor_id: string;
  designado_nome: string;
  data_programada: string;
  data_programada_data: string;
  data_programada_hora: string | null;
  createdAt: string;
  localStatus: CreatedLocalStatus;
  syncState: CreatedSyncState;
  /** Why the server refused the last step. Kept until it accepts that step. */
  errorCode: string | null;
  errorMessage: string | null;
  /** Missing in records of former versions. */
  refusedStep?: CreatedStep | null;
  refused?: RefusalHistory;
  /** In the order of their last attempt. Kept until the server accepts them or the worker discards them. */
  refusedAnswers?: RefusedAnswer[];
  hasFormStructure: boolean;
  /**
   * When the server last had everything; no date while refused answers exist only on this phone (see
   * `sentDateIfComplete`).
   */
  sentAt?: string;
}

export interface CreatedAnswer extends AnswerPayload {
  id: string;
  updated_at: string;
}

/** What the worker has entered in a created execution. */
export interface CreatedExecutionState {
  localId: string;
  localStatus: CreatedLocalStatus;
  startedAt: string | null;
  finalizedAt: string | null;
  answers: CreatedAnswer[];
  observacao_final?: string | null;
  finishGeo: GeolocationCapture | null;
  /** Digests of answers that needn't be sent again, by question id, as the server has accepted them or never will. */
  syncedAnswerDigests?: Record<string, string>;
}

/** Accepts the local or the server's id. */
export const hasExecutionId = (
  { localId, serverExecutionId }: OfflineCreatedExecution,
  executionId: string,
) => localId === executionId || serverExecutionId === executionId;

/** Where a form's questions came from. The last two are existing executions, whose form may be outdated. */
type StructureSource = 'manual-endpoint' | 'formularios-endpoint' | 'work-package' | 'runner-online';

export interface CachedFormStructure {
  formulario_id: string;
  formulario_nome: string;
  geolocalizacao_modo: GeolocationMode;
  sections: FormSection[];
  source: StructureSource;
}

export const creationKeys = {
  forms: 'manual:v1:forms',
  executors: 'manual:v1:executors',
  executions: 'manual:v1:executions',
  targetExecutors: (targetId: string, formId: string) => `manual:v1:target-executors:${targetId}:${formId}`,
  /**
   * When each form's questions were stored. A separate record, as the questions are too large to be read just for that.
   */
  structureTimes: 'manual:v1:form-structure-times',
  formStructure: (formId: string) => `manual:v1:form-structure:${formId}`,
  state: (localId: string) => `manual:v1:exec-state:${localId}`,
  /** The questions that an execution was started with, if its form has changed since. */
  executionStructure: (localId: string) => `manual:v1:exec-structure:${localId}`,
};
