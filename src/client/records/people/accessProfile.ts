/** Named sets of permission codes; people may do what the active profiles that they hold allow. */
export interface AccessProfile {
  id: string;
  nome: string;
  descricao: string | null;
  ativo: boolean;
  /** The administrators' own profile: neither its name nor its permissions can be changed. */
  protegido: boolean;
  permissoes: string[];
  /** The active people who hold it. */
  usuarios_ativos_count?: number;
  /** All of them; it counts where the other number isn't told. */
  usuarios?: number;
}

/** A code that this Portal may grant. */
export interface OfferedPermission {
  codigo: string;
  /** For codes that the client does not know. */
  descricao: string;
}

/** A chosen code that makes no sense without others. */
export interface PermissionDependencyIssue {
  permission: string;
  /** Codes, and conditions with names of their own. */
  missing: string[];
}

export type ProfileUsersView = 'VINCULADOS' | 'DISPONIVEIS';

export interface ProfileUser {
  id: string;
  nome: string;
  email: string;
  codigo: string | null;
  status_portal: 'ATIVO' | 'INATIVO';
  bloqueio: 'BLOQUEADO' | null;
}

export interface ProfileUsersPage {
  data: ProfileUser[];
  pagination: { total: number };
  perfil: { nome: string; ativo: boolean };
}

/** How many links a batch has really made or removed. */
export interface ProfileBatchResult {
  alterados: number;
}
