import type { GlobalRole } from '../../../src/client/records/account';
import type { AccessProfile as AccessProfileRecord } from '../../../src/client/records/people/accessProfile';
import type { TeamRecord } from '../../../src/client/records/people/team';
import type { StoredFile } from './files';

/** One person with one e-mail and one password for all Portals. */
export interface Account {
  id: string;
  nome: string;
  email: string;
  telefone: string | null;
  /** Nobody can sign in before a password is set. */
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

/** What a person is and may do in one Portal. */
export interface PortalLink {
  id: string;
  empresa_id: string;
  /** Support staff have none. */
  codigo_identificacao: string | null;
  ativo: boolean;
  origem: 'PORTAL' | 'SUPORTE';
  perfil_ids: string[];
  equipes: { equipe_id: string; lider: boolean }[];
  created_at: string;
  updated_at: string;
}

export interface TeamNode extends Omit<TeamRecord, 'usuarios_vinculados_count'> {
  /** Removed nodes leave every list and are never erased. */
  excluida: boolean;
}

/** As it is told, but for what is counted then. */
export type AccessProfile = Omit<AccessProfileRecord, 'usuarios_ativos_count'>;
