/** People as a Portal knows them: an account of the whole platform, and what it is in this Portal. */

/** Three generations of the same code; the first that is not empty counts. */
export interface IdentificationCodes {
  codigo_identificacao_local: string | null;
  codigo_identificacao: string | null;
  codigo_identificacao_legado: string | null;
}

export interface PortalUser extends IdentificationCodes {
  id: string;
  nome: string;
  email: string;
  telefone: string | null;
  /** In this Portal. */
  ativo: boolean;
  /** The same as `ativo`; it counts where both are told. */
  portal_ativo?: boolean;
  /** False for somebody who is blocked on the whole platform. */
  global_ativo?: boolean;
  bloqueio_motivo: string | null;
  bloqueio_em: string | null;
  bloqueado_por_nome: string | null;
  bloqueado_por_email: string | null;
  senha_configurada: boolean;
  vinculos_operacionais_resumo: OperationalLink[];
  vinculos_operacionais_total: number;
}

/** What the server sorts the list of users by. */
export type UserSortKey =
  'codigo_identificacao' | 'nome' | 'email' | 'telefone' | 'estrutura' | 'ativo' | 'bloqueio';

/** A node of the team tree in which somebody stands. */
export interface OperationalLink {
  id: string;
  nome: string;
  equipe_pai_id: string | null;
  equipe_pai_nome: string | null;
}

/** The same, as a person's own record lists it. */
export interface UserTeamLink extends OperationalLink {
  principal: boolean;
  lider: boolean;
}

/** What the editor sends. The e-mail says whose account it is and never changes here. */
export interface UserSave {
  codigo_identificacao: string;
  nome: string;
  email: string;
  telefone: string | null;
  ativo: boolean;
}

export interface UserFilterOptions {
  estruturas: { id: string; nome: string }[];
}

/** Somebody to choose in other areas' lists, inactive people too. */
export interface UserChoice {
  id: string;
  nome: string;
  email: string;
  ativo: boolean;
  /** Where the server leaves one of these out, it is as good as true. */
  portal_ativo?: boolean;
  usuario_ativo?: boolean;
}

export type UserLookupStatus =
  /** No account has this e-mail. */
  | 'NOT_FOUND'
  /** An account without a link to this Portal; a blocked one too. */
  | 'FOUND_GLOBAL'
  | 'INACTIVE_LINK'
  /** An inactive link here of a blocked account. */
  | 'GLOBAL_INACTIVE'
  | 'ALREADY_LINKED'
  | 'AMBIGUOUS';

export interface UserLookup {
  status: UserLookupStatus;
  /** For FOUND_GLOBAL and INACTIVE_LINK. */
  user?: LookedUpUser;
}

export interface LookedUpUser extends IdentificationCodes {
  nome: string;
  email: string;
  telefone: string | null;
  global_ativo: boolean;
}

/** A path of these pages; whoever opens it chooses a password. */
export interface PasswordLink {
  link: string;
}
