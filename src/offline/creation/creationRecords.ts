/**
 * What the phone keeps of executions that were created on it without a connection, and of what is needed to create
 * them. Every record names whose it is; to anybody else it is as if it weren't there.
 */
import type { AnswerPayload, GeolocationCapture } from '../../form/records/executionRecords';
import type { FormSection, GeolocationMode } from '../../form/records/formRecords';
import type { NativeScope } from '../../native/tovalinOffline';
import type { RefusalHistory } from '../refusals';

/** How far the worker has come with it. */
export type CreatedLocalStatus = 'PENDENTE' | 'EM_ANDAMENTO' | 'FINALIZADA_LOCALMENTE';

/** How far it has come on its way to the server. */
export type CreatedSyncState =
  | 'CREATED_LOCAL'
  /** The server has the execution, but perhaps not all that was done to it here. */
  | 'SERVER_CREATED'
  /** The server has everything that it takes. */
  | 'SYNCED'
  /** The server refused the last step, by a 409 or otherwise; the same step is tried again now and then. */
  | 'CONFLICT'
  | 'ERROR';

/** What a refusal was about. The steps are taken in this order. */
export type CreatedStep = 'creation' | 'start' | 'answers' | 'evidence' | 'finish';

/** An answer that the server doesn't take. Everything else goes on without it. */
export interface RefusedAnswer {
  questionId: string;
  /** That of the question as the worker saw it: the server may not know it any more. */
  title: string;
  sentence: string;
  /** The execution has no place for it, and never will: not even the finish waits for it. */
  isFinal: boolean;
  /** Of the answer as it was sent. */
  digest?: string;
  /**
   * `updated_at` of the answer that the server has in its place, null where it has none: by its own clock, as the
   * phone's may be wrong. Missing in records of former versions.
   */
  standingSince?: string | null;
}

/** Beside what the worker had answered, if it was more than photos or files. */
export interface RefusedWork extends RefusedAnswer {
  answer?: CreatedAnswer;
}

export interface OfflineCreatedExecution extends NativeScope {
  schemaVersion: 1;
  localId: string;
  /** By it the server recognises a creation that is sent again, also one that was first tried with a connection. */
  clientRequestId: string;
  serverExecutionId: string | null;
  /** Its creation went out, and no response came: the server may have it under an id that the phone doesn't know. */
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
  /** Why the server refused the last step. Stays until that step has been taken. */
  errorCode: string | null;
  errorMessage: string | null;
  /** Missing in records of former versions. */
  refusedStep?: CreatedStep | null;
  refused?: RefusalHistory;
  /** They stay on this phone until the server takes them or the worker gives them up. In the order of their last try. */
  refusedAnswers?: RefusedAnswer[];
  hasFormStructure: boolean;
  /** When the server had everything for the last time; no date while answers exist only here (see `sentAtOf`). */
  sentAt?: string;
}

export interface CreatedAnswer extends AnswerPayload {
  id: string;
  updated_at: string;
}

/** What the worker has done to one of them. */
export interface CreatedExecutionState {
  localId: string;
  localStatus: CreatedLocalStatus;
  startedAt: string | null;
  finalizedAt: string | null;
  answers: CreatedAnswer[];
  observacao_final?: string | null;
  finishGeo: GeolocationCapture | null;
  /** By question, the digest of the answer that the server was sent last, and has taken or never will. */
  syncedAnswerDigests?: Record<string, string>;
}

/** By the id that it has here or on the server. */
export const isCalled = ({ localId, serverExecutionId }: OfflineCreatedExecution, executionId: string) =>
  localId === executionId || serverExecutionId === executionId;

/** Where a structure came from; only for whoever looks into a phone's records. */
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
  /** When each form's present structure was stored: the structures themselves are too large to be read only for that. */
  structureTimes: 'manual:v1:form-structure-times',
  formStructure: (formId: string) => `manual:v1:form-structure:${formId}`,
  state: (localId: string) => `manual:v1:exec-state:${localId}`,
  /** The questions that an execution was begun with, once its form has got others. */
  ownStructure: (localId: string) => `manual:v1:exec-structure:${localId}`,
};
