/** What a phone sends of an execution that was filled on it, and the receipt by which the server settles it. */
import {
  choice,
  flag,
  type Infer,
  number,
  optional,
  orDefaults,
  record,
  required,
  text,
} from '../../text/data/schema';
import type { AnswerPayload, GeolocationCapture, MediaItem, ScoreSummary } from './executionRecords';
import type { SentForm } from './formRecords';

/** Whose work a record is: one execution with one frozen form, filled by one person in one Portal, on one phone. */
export interface OfflineBinding {
  serverId: string;
  /** The offline authority of the server, as the grant names it. */
  issuer: string;
  usuarioId: string;
  empresaId: string;
  /** The phone, as the grant names it. */
  deviceId: string;
  executionId: string;
  snapshotDigest: string;
}

/** What the server prepared an execution for. Its epoch grows when form, target or person are changed. */
export const preparationContext = record({
  kind: text(),
  version: number(),
  epoch: number(),
  snapshot_digest: text(),
  assignment_digest: text(),
});
export type PreparationContext = Infer<typeof preparationContext>;

export type MediaType = MediaItem['tipo'];

export interface PackageMediaItem {
  media_id: string;
  client_upload_id: string;
  question_id: string;
  tipo: MediaType;
  name: string;
  mime: string;
  size: number;
  sha256: string;
  captured_at?: string | null;
  latitude?: number | null;
  longitude?: number | null;
}

/** All that was filled in, as it was when the worker finished, or when a draft of it was sent. */
export interface LocalPackage {
  kind: 'tovalin.localfirst.package';
  /** 2 wherever media may occur, and for every draft. */
  version: 1 | 2;
  binding: OfflineBinding;
  generation: string;
  package_id: string;
  finalized_at: string;
  snapshot: SentForm;
  base_revision: string;
  answers: AnswerPayload[];
  media_items?: PackageMediaItem[];
  preparation_context?: PreparationContext;
  observacao_final?: string | null;
  geolocalizacao_inicio?: GeolocationCapture | null;
  geolocalizacao_fim?: GeolocationCapture | null;
}

/** The value member of an answer, its observation, or both. */
export type AnswerContent = Omit<AnswerPayload, 'pergunta_id'>;

/** What the phone did to the answer of one question. */
export type AnswerIntent =
  { operation: 'UNCHANGED' } | { operation: 'CLEAR' } | { operation: 'SET'; payload: AnswerContent };

export interface QuestionIntent {
  question_id: string;
  intent: AnswerIntent;
}

/** One stored answer in the form in which both sides compare it: numbers are text with four decimals. */
export type AnswerCell =
  | { state: 'EMPTY' }
  | { state: 'VALUE'; payload: Omit<AnswerContent, 'valor_numero'> & { valor_numero?: string } };

export interface DbFirstRequest {
  kind: 'tovalin.mobile.db-first-upload';
  version: 1 | 2;
  /** The server does nothing new for an id that it knows. */
  operation_id: string;
  original_package: LocalPackage;
  finish_requested: boolean;
  intents: QuestionIntent[];
  legacy_operation_id?: string;
  /** Only where a draft of the execution is sent, or was before. */
  draft_sync?: { base_revision: string; previous_operation_id?: string };
}

export type ReceiptDisposition =
  'APPLIED_DB_FIRST' | 'DISCARDED_TERMINAL' | 'DISCARDED_DELETED' | 'PREVIOUSLY_APPLIED';

export type ReceiptOutcome = 'FINALIZED' | 'AWAITING_REVIEW' | 'NOT_FINALIZED' | 'PREVIOUSLY_APPLIED';

export type ProcessedStatus = 'PENDENTE' | 'EM_ANDAMENTO' | 'FINALIZADA' | 'AGUARDANDO_REVISAO' | 'CANCELADA';
export const PROCESSED_STATUSES: readonly unknown[] = [
  'PENDENTE',
  'EM_ANDAMENTO',
  'FINALIZADA',
  'AGUARDANDO_REVISAO',
  'CANCELADA',
] satisfies ProcessedStatus[];

/** No description reads it: on its word the phone deletes what it has sent, so every member of it is proved. */
export interface DbFirstReceipt {
  kind: 'tovalin.mobile.db-first-receipt';
  version: 1 | 2;
  state: 'PROCESSED';
  operation_id: string;
  original_package_id: string;
  original_request_hash: string;
  request_hash: string;
  execution_id: string;
  snapshot_digest: string;
  execution_status: ProcessedStatus;
  queue_settled: true;
  disposition: ReceiptDisposition;
  finalization: { outcome: ReceiptOutcome; performed: boolean; reason: string | null };
  counts: { applied: number; discarded: number; equivalent: number; kept_database: number };
  log_event_id: string;
  treatment_digest: string;
  projection: { question_id: string; response_id: string | null; cell: AnswerCell }[] | null;
  projection_digest: string;
  receipt_digest: string;
  processed_at: string;
  media_counts?: { applied: number; discarded: number; kept_database: number };
  media_projection?: { question_id: string; response_id: string | null; media_ids: string[] }[] | null;
  media_projection_digest?: string;
  /** The base of the next draft. */
  draft_revision?: string;
  resumo_pontuacao?: ScoreSummary | null;
  nota_final?: number | string | null;
  observacao_final?: string | null;
  final_observation?: {
    decision: 'APPLY_MISSING' | 'APPLY_DRAFT' | 'EQUIVALENT' | 'KEEP_DATABASE' | 'NOT_APPLIED';
    server: string | null;
    mobile: string | null;
  };
}

/** A file on its way up in chunks. What later responses leave out stays as it was when the upload was opened. */
export const uploadSession = orDefaults(
  record({
    session_id: optional(required.text),
    /** STAGED when all bytes are there, COMMITTED when the file belongs to the execution. */
    status: choice(['RECEIVING', 'STAGED', 'COMMITTED', 'EXECUTION_TERMINAL'], 'RECEIVING'),
    upload_needed: flag(true),
    received_bytes: optional(required.number),
    chunk_size: optional(required.number),
  }),
);
export type UploadSession = Infer<typeof uploadSession>;
