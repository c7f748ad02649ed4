/** Who is signed in, where, and what the server says about the account. */

export type GlobalRole = 'PROPRIETARIO' | 'SUPORTE';

export interface SessionUser {
  id: string;
  nome: string;
  email: string;
  perfil: string;
  empresa_id: string;
  permissoes?: string[];
  papeis_globais?: string[];
  portal_admin?: boolean;
  foto_url?: string | null;
  foto_updated_at?: string | null;
}

export interface PortalSummary {
  empresa_id: string;
  nome: string;
  cnpj: string;
  principal: boolean;
  atual?: boolean;
}

export interface SessionRecord {
  session_id?: string;
  access_token: string;
  refresh_token: string;
  token_type: string;
  user: SessionUser;
  portal?: PortalSummary;
}

/** The answer to a sign-in by somebody who may enter several Portals. */
export interface PortalSelection {
  requires_portal_selection: true;
  selection_token: string;
  portais: PortalSummary[];
}

export interface Profile extends SessionUser {
  telefone: string | null;
}

export interface UserSessionItem {
  id: string;
  usuario_id: string;
  usuario_nome: string;
  usuario_email: string;
  dispositivo: string;
  is_current: boolean;
  status: 'ATIVA' | 'REVOGADA';
  portal_nome: string;
  ultima_atividade_em: string;
  criada_em: string;
  ip_inicial: string | null;
}

export interface SessionLimitDetails {
  recovery_token: string;
  portal: { nome: string };
  limite?: number;
  sessoes: {
    id: string;
    dispositivo: string;
    ultima_atividade_em?: string;
    last_activity_at?: string;
    criada_em?: string;
    created_at?: string;
    ip_mascarado?: string;
  }[];
}
