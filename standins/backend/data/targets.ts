import type { ResponsibleRole, TargetClassification, TargetRecord } from '../../../src/client/records/target';
import type { StoredFile } from './files';

/** What a target's record holds of its own; names and teams are looked up when it is read. */
export interface Target
  extends Omit<
    TargetRecord,
    'classificacoes' | 'responsaveis' | 'equipe_id' | 'equipe_nome' | `responsavel_${string}`
  > {
  registrado_por_usuario_id: string;
  responsaveis: ResponsibleLink[];
  anexos: Attachment[];
  eventos: TargetEvent[];
}

export interface ResponsibleLink {
  usuario_id: string;
  papel: ResponsibleRole;
  /** A link with an end is history. */
  vigente_ate: string | null;
}

export interface Classification extends TargetClassification {
  ativo: boolean;
}

export interface Attachment {
  id: string;
  tipo: 'FOTO' | 'ARQUIVO';
  nome_original: string;
  created_at: string;
  removido: boolean;
  arquivo: StoredFile;
}

export interface TargetEvent {
  id: string;
  tipo: string;
  ocorrido_em: string;
  ator?: { nome: string };
  ator_tipo: 'USUARIO' | 'SISTEMA';
  [detail: string]: unknown;
}
