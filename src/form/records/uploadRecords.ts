/** What the phone uploads of an execution that was filled on it, and the server's receipt for it. */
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
import type { RawFormSnapshot } from './formRecords';

/**
 * What a record on the phone belongs to: one execution with one form snapshot, filled by one user in one Portal on one
 * phone.
 */
export interface OfflineBinding {
  serverId: string;
  /** The server's authority that issued the offline grant. */
  issuer: string;
  usuarioId: string;
  empresaId: string;
  /** Id of the phone in the offline grant. */
  deviceId: string;
  executionId: string;
  snapshotDigest: string;
}

/** What the server prepared an execution for. `epoch` increases when form, target or worker are changed. */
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

/** Everything that the worker entered, at the time of finishing or of sending a draft. */
export interface LocalPackage {
  kind: 'tovalin.localfirst.package';
  /** 2 if the form may ask for photos, files or signatures, and for every draft. */
  version: 1 | 2;
  binding: OfflineBinding;
  generation: string;
  package_id: string;
  finalized_at: string;
  snapshot: RawFormSnapshot;
  base_revision: string;
  answers: AnswerPayload[];
  media_items?: PackageMediaItem[];
  preparation_context?: PreparationContext;
  observacao_final?: string | null;
  geolocalizacao_inicio?: GeolocationCapture | null;
  geolocalizacao_fim?: GeolocationCapture | null;
}

/** The value of an answer, its observation, or both. */
export type AnswerContent = Omit<AnswerPayload, 'pergunta_id'>;

/** How the phone changed the answer to a question. */
export type AnswerIntent =
  { operation: 'UNCHANGED' } | { operation: 'CLEAR' } | { operation: 'SET'; payload: AnswerContent };

export interface QuestionIntent {
  question_id: string;
  intent: AnswerIntent;
}

/** A stored answer in the format in which server and phone compare it: numbers are text with four decimals. */
export type AnswerCell =
  | { state: 'EMPTY' }
  | { state: 'VALUE'; payload: Omit<AnswerContent, 'valor_numero'> & { valor_numero?: string } };

export interface DbFirstRequest {
  kind: 'tovalin.mobile.db-first-upload';
  version: 1 | 2;
  /** Idempotency key: the server doesn't process the same request again. */
  operation_id: string;
  original_package: LocalPackage;
  finish_requested: boolean;
  intents: QuestionIntent[];
  legacy_operation_id?: string;
  /** Present if a draft of the execution is sent, or was sent before. */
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

/** Validated member by member instead of by a schema, as the phone deletes what it has sent because of this receipt. */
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
  /** The `base_revision` of the next draft. */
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

/** Upload of a file in chunks. Members that later responses leave out keep the values of the first response. */
export const uploadSession = orDefaults(
  record({
    session_id: optional(required.text),
    /** STAGED: all bytes have arrived. COMMITTED: the file belongs to the execution. */
    status: choice(['RECEIVING', 'STAGED', 'COMMITTED', 'EXECUTION_TERMINAL'], 'RECEIVING'),
    upload_needed: flag(true),
    received_bytes: optional(required.number),
    chunk_size: optional(required.number),
  }),
);
export type UploadSession = Infer<typeof uploadSession>;
