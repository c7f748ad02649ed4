import type { AutomationOutcome, ExecutionRef } from '../../../src/client/records/automation';
import type { ExecutionAnswer, ExecutionRecord, MediaItem } from '../../../src/form/records/executionRecords';
import type { RawFormSnapshot } from '../../../src/form/records/formRecords';
import type { ReviewRecord } from '../../../src/form/records/reviewRecords';
import type { DbFirstReceipt, MediaType } from '../../../src/form/records/uploadRecords';
import type { StoredFile } from './files';

/** An execution with everything that hangs on it; the record itself is what clients are sent. */
export interface Execution {
  record: ExecutionRecord & { formulario_snapshot: RawFormSnapshot };
  midias: Media[];
  /** An upload that is repeated after the removal must not bring the file back. */
  midias_removidas: Media[];
  /** The days that the finisher gave for what follows by itself, by action. */
  programacoes: Map<string, string>;
  eventos: TimelineEvent[];
  revisao: ReviewRecord | null;
  campo: FieldTrail;
}

/** What phones got and sent of an execution, so that nothing that is sent twice is done twice. */
export interface FieldTrail {
  /** The person and the key that it was created with, if any. */
  chave_criacao: string | null;
  /** Grows with each change of form, target or person: whatever a phone has prepared before is void. */
  epoca: number;
  /** Everybody who ever had the execution: their phones may still hold it. */
  designados: Set<string>;
  /** By operation. */
  recibos: Map<string, { request_hash: string; receipt: DbFirstReceipt }>;
  envios_midia: MediaUpload[];
  /** The first result of each operation that brought a single answer. */
  respostas_offline: Map<string, ExecutionAnswer>;
  /** Which version of an answer each phone got or sent last, by phone and question. */
  versoes_conhecidas: Map<string, string>;
}

/** A file that a phone sends in chunks. */
export interface MediaUpload {
  session_id: string;
  client_upload_id: string;
  media_type: MediaType;
  filename: string;
  total_bytes: number;
  sha256: string;
  created_at: string;
  /** What has come so far; all of it once its length is that of the whole. */
  bytes: Buffer;
}

export interface Media extends MediaItem {
  arquivo: StoredFile;
}

export interface ActionOutcome extends AutomationOutcome {
  /** Of an action that waits, by which it is found again. */
  acao_id?: string;
}

export interface TimelineEvent {
  id: string;
  tipo: string;
  ocorrido_em: string;
  ator_tipo: 'USUARIO' | 'SISTEMA';
  ator: { codigo: string; nome: string } | null;
  /** The finished execution whose automation has made this one. */
  execucao_origem?: ExecutionRef & { tipo_vinculo: string };
  /** The same for one that several have led to together. */
  execucoes_origem?: ExecutionRef[];
  /** What an automation has done. */
  acoes?: ActionOutcome[];
  [detail: string]: unknown;
}
