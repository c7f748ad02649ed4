import type {
  AttachmentType,
  ResponsibleRole,
  TargetClassification,
  TargetEvent,
  TargetRecord,
} from '../../../src/client/records/target';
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
  /** Oldest first. */
  eventos: RecordedEvent[];
}

/** Each kind has only the members that it needs. */
export type RecordedEvent = Pick<TargetEvent, 'id' | 'tipo' | 'ocorrido_em' | 'ator_tipo'> &
  Partial<TargetEvent>;

export interface ResponsibleLink {
  usuario_id: string;
  papel: ResponsibleRole;
  /** A link with an end is history. */
  vigente_ate: string | null;
}

export const presentLinks = ({ responsaveis }: Pick<Target, 'responsaveis'>) =>
  responsaveis.filter(({ vigente_ate }) => vigente_ate === null);

export const principalIdOf = (target: Pick<Target, 'responsaveis'>): string | undefined =>
  presentLinks(target).find(({ papel }) => papel === 'PRINCIPAL')?.usuario_id;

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
  /** What the client calls this file, so that one that is sent twice is kept once. */
  client_upload_id: string | null;
  /** What was chosen together has one of these in common, and one entry in the history. */
  operacao_upload_id: string | null;
  evento_id: string;
}
