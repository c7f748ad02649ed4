import type { ExecutionRecord, MediaItem, ReviewStatus } from '../../../src/form/executionRecords';
import type { StoredFile } from './files';

/** An execution with everything that hangs on it; the record itself is what clients are answered. */
export interface Execution {
  record: ExecutionRecord;
  midias: Media[];
  eventos: TimelineEvent[];
  revisao: Review | null;
}

export interface Media extends MediaItem {
  arquivo: StoredFile;
}

export interface TimelineEvent {
  id: string;
  tipo: string;
  ocorrido_em: string;
  ator_tipo: 'USUARIO' | 'SISTEMA';
  ator: { codigo: string; nome: string } | null;
  [detail: string]: unknown;
}

interface ReviewDecision {
  revisado_em: string | null;
  motivo_codigo_snapshot: string | null;
  motivo_nome_snapshot: string | null;
  comentario: string | null;
}

export interface Review extends ReviewDecision {
  id: string;
  execucao_id: string;
  numero_execucao: number | string;
  status: ReviewStatus;
  rodada: number;
  revisor_usuario_id: string;
  revisor_nome: string | null;
  submetedor_efetivo_usuario_id: string;
  formulario_nome: string;
  alvo_nome: string;
  executor_nome: string;
  execucao_finalizada_em: string;
  created_at: string;
  observacoes: { id: string; pergunta_id: string; rodada: number; observacao: string }[];
  /** The decided cycles, oldest first. */
  rodadas: (ReviewDecision & {
    id: string;
    rodada: number;
    status: ReviewStatus;
    revisor_nome: string | null;
  })[];
}

export interface ReviewReason {
  id: string;
  codigo: string;
  nome: string;
  descricao: string | null;
  permite_aprovacao: boolean;
  permite_reprovacao: boolean;
  permite_solicitar_correcao: boolean;
  exige_comentario: boolean;
  ativo: boolean;
  ordem: number;
}
