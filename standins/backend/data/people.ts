import type { GlobalRole } from '../../../src/client/records/account';
import type { AccessProfile as AccessProfileRecord } from '../../../src/client/records/people/accessProfile';
import type { TeamRecord } from '../../../src/client/records/people/team';
import type { StoredFile } from './files';

/** A user, with one e-mail and one password for all Portals. */
export interface Account {
  id: string;
  nome: string;
  email: string;
  telefone: string | null;
  /** Null until the user sets a password; until then, signing in is impossible. */
  senha: PasswordHash | null;
  bloqueio: { motivo: string; em: string; por_usuario_id: string | null } | null;
  papeis_globais: GlobalRole[];
  foto: StoredFile | null;
  /** The first one is the account's main Portal. */
  vinculos: PortalLink[];
  ultimo_login_em: string | null;
  created_at: string;
  updated_at: string;
}

export interface PasswordHash {
  salt: string;
  hash: string;
}

/** A user's membership in one Portal, with teams and access profiles. */
export interface PortalLink {
  id: string;
  empresa_id: string;
  /** Null for support staff. */
  codigo_identificacao: string | null;
  ativo: boolean;
  origem: 'PORTAL' | 'SUPORTE';
  perfil_ids: string[];
  equipes: { equipe_id: string; lider: boolean }[];
  created_at: string;
  updated_at: string;
}

export interface TeamNode extends Omit<TeamRecord, 'usuarios_vinculados_count'> {
  /** Deleted teams are hidden in all lists, but stay stored. */
  excluida: boolean;
}

/** An access profile as clients get it, without the number of its users, which is counted for each response. */
export type AccessProfile = Omit<AccessProfileRecord, 'usuarios_ativos_count'>;
