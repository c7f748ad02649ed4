import type { IdentificationCodes } from './user';

/** A node of the tree in which the people of a Portal stand. */
export interface TeamRecord {
  id: string;
  nome: string;
  descricao: string | null;
  equipe_pai_id: string | null;
  ativo: boolean;
  usuarios_vinculados_count: number;
}

export interface TeamSave {
  nome: string;
  descricao: string | null;
  equipe_pai_id: string | null;
  ativo: boolean;
  /** Who is linked to a new node at once; a root needs somebody. */
  usuario_inicial_id?: string;
}

export interface TeamMember extends IdentificationCodes {
  id: string;
  nome: string;
  email: string;
  /** As in a session. */
  perfil: string;
  ativo: boolean;
  /** Somebody else has to answer for these targets first. */
  desvinculacao_bloqueada_por_alvos: boolean;
  alvos_ativos_responsavel_count: number;
}

export interface TeamCandidate extends IdentificationCodes {
  id: string;
  nome: string;
  email: string;
  perfil: string;
  /** False for somebody who is blocked on the whole platform. */
  usuario_ativo: boolean;
  /** In this Portal. */
  portal_ativo: boolean;
  /** The same as `portal_ativo`. */
  ativo: boolean;
  vinculos_operacionais_total: number;
  /** Active, not blocked, and in no team yet. */
  disponivel_para_vinculo: boolean;
  situacao_label?: string;
  estrutura_atual_nome?: string;
  /** Who leads there. */
  superior_atual_label?: string;
}

export interface TeamCandidatePage {
  data: TeamCandidate[];
  total: number;
  total_pages: number;
  page: number;
}
