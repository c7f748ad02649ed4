import type {
  AttachmentType,
  ResponsibleRole,
  TargetClassification,
  TargetEvent,
  TargetRecord,
} from '../../../src/client/records/target';
import type { StoredFile } from './files';

/** A target as it is stored. Names of users and teams are added when a client reads it. */
export interface Target
  extends Omit<
    TargetRecord,
    'classificacoes' | 'responsaveis' | 'equipe_id' | 'equipe_nome' | `responsavel_${string}`
  > {
  registrado_por_usuario_id: string;
  responsaveis: ResponsibleLink[];
  anexos: Attachment[];
  /** Oldest first. */
  eventos: RecordedEvent[];
}

/** An entry of the target's history. Which members it has depends on its type. */
export type RecordedEvent = Pick<TargetEvent, 'id' | 'tipo' | 'ocorrido_em' | 'ator_tipo'> &
  Partial<TargetEvent>;

export interface ResponsibleLink {
  usuario_id: string;
  papel: ResponsibleRole;
  /** Null while the user is responsible; ended links are kept as history. */
  vigente_ate: string | null;
}

export const currentResponsibleLinks = ({ responsaveis }: Pick<Target, 'responsaveis'>) =>
  responsaveis.filter(({ vigente_ate }) => vigente_ate === null);

export const mainResponsibleIdOf = (target: Pick<Target, 'responsaveis'>): string | undefined =>
  currentResponsibleLinks(target).find(({ papel }) => papel === 'PRINCIPAL')?.usuario_id;

export interface Classification extends TargetClassification {
  ativo: boolean;
}

export interface Attachment {
  id: string;
  tipo: AttachmentType;
  nome_original: string;
  created_at: string;
  removido: boolean;
  arquivo: StoredFile;
  /** Idempotency key from the client: a file that is uploaded twice is stored once. */
  client_upload_id: string | null;
  /** Common to all files that were chosen together: they share one entry in the target's history. */
  operacao_upload_id: string | null;
  evento_id: string;
}
