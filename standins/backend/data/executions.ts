import type { AutomationOutcome, ExecutionRef } from '../../../src/client/records/automation';
import type { ExecutionRecord, MediaItem } from '../../../src/form/records/executionRecords';
import type { RawFormSnapshot } from '../../../src/form/records/formRecords';
import type { ReviewRecord } from '../../../src/form/records/reviewRecords';
import type {
  AnswerCell,
  DbFirstReceipt,
  MediaType,
  OfflineBinding,
  PreparationContext,
} from '../../../src/form/records/uploadRecords';
import type { StoredFile } from './files';

/** An execution with everything that belongs to it. Clients get `record` as it is. */
export interface Execution {
  record: ExecutionRecord & { formulario_snapshot: RawFormSnapshot };
  midias: Media[];
  /** Removed files, so that a repeated upload doesn't bring one back. */
  midias_removidas: Media[];
  /** Dates that the worker chose for the executions that automation creates next, by id of the action. */
  programacoes: Map<string, string>;
  eventos: TimelineEvent[];
  revisao: ReviewRecord | null;
  campo: PhoneSyncState;
}

/** What phones downloaded and uploaded of an execution, so that a repeated upload has no effect. */
export interface PhoneSyncState {
  /** User and idempotency key of the request that created the execution, if it had a key. */
  chave_criacao: string | null;
  /** Incremented when form, target or worker change, so that phones download the execution again. */
  epoca: number;
  /** Ids of all workers who ever had the execution, as their phones may still hold it. */
  designados: Set<string>;
  /** Receipts of uploads by operation id. */
  recibos: Map<string, { request_hash: string; receipt: DbFirstReceipt }>;
  /** Receipts of packages that phones with other build settings have sent, by package id. */
  pacotes: Map<string, AcceptedPackage>;
  /** What phones compare conflicting answers with, by baseline id. */
  bases: Map<string, ReconciliationBaseline>;
  envios_midia: MediaUpload[];
  /** Results of uploads of a single answer, by operation id. */
  respostas_offline: Map<string, object>;
  /** Version of an answer that a phone downloaded or uploaded last, by device and question. */
  versoes_conhecidas: Map<string, string>;
}

export interface AcceptedPackage {
  request_hash: string;
  receipt: object;
  /** Set if the package was merged with answers that the server had got meanwhile. */
  reconciliation?: { request_hash: string; receipt: object };
}

/** The server's answers at the time when a phone prepared the execution. */
export interface ReconciliationBaseline {
  baseline_id: string;
  baseline_digest: string;
  binding: OfflineBinding;
  preparation_context: PreparationContext;
  base_revision: string;
  cells: { question_id: string; cell: AnswerCell }[];
  expires_at: string;
}

/** A file that a phone uploads in chunks. */
export interface MediaUpload {
  session_id: string;
  client_upload_id: string;
  media_type: MediaType;
  filename: string;
  total_bytes: number;
  sha256: string;
  /** Time when the photo was taken, by the phone’s clock. */
  captured_at: string | null;
  created_at: string;
  /** Bytes received so far; complete when there are `total_bytes`. */
  bytes: Buffer;
}

export interface Media extends MediaItem {
  arquivo: StoredFile;
}

export interface ActionOutcome extends AutomationOutcome {
  /** Id of an action that waits for other executions, to find it again when they end. */
  acao_id?: string;
}

export interface TimelineEvent {
  id: string;
  tipo: string;
  ocorrido_em: string;
  ator_tipo: 'USUARIO' | 'SISTEMA';
  ator: { codigo: string; nome: string } | null;
  /** The finished execution whose automation created this one. */
  execucao_origem?: ExecutionRef & { tipo_vinculo: string };
  /** Set instead of `execucao_origem` if the automations of several executions created this one together. */
  execucoes_origem?: ExecutionRef[];
  /** Results of the automation's actions. */
  acoes?: ActionOutcome[];
  [detail: string]: unknown;
}
