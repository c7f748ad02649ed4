/** Accounts as the platform sees them, across all Portals. */
import type { GlobalRole } from '../account';

export interface GlobalIdentity {
  id: string;
  nome: string;
  email: string;
  /** False for somebody who is blocked on the whole platform. */
  ativo: boolean;
  papeis_globais: GlobalRole[];
  portais_vinculados: number;
  portais_ativos: number;
  bloqueio_motivo: string | null;
  ultimo_login_em: string | null;
  created_at: string;
  updated_at: string;
  /** The link to the Portal for which the list was asked. */
  vinculo_portal?: IdentityPortalLink;
}

export interface IdentityPortalLink {
  codigo_identificacao: string | null;
  ativo: boolean;
  origem: string;
  perfis: { id: string; nome: string; ativo: boolean }[];
}

export interface GlobalIdentityDetail extends GlobalIdentity {
  telefone: string | null;
  bloqueio_em: string | null;
  bloqueado_por_nome: string | null;
  bloqueado_por_email: string | null;
  /** Inactive links too. */
  portais: IdentityPortal[];
}

export interface IdentityPortal {
  /** The link's id. */
  usuario_empresa_id: string;
  empresa_id: string;
  portal_nome: string;
  cnpj: string;
  vinculo_ativo: boolean;
  principal: boolean;
  portal_ativo: boolean;
  /** SUPORTE for a link that the platform has made, and that it alone may remove. */
  origem: string;
  created_at: string;
  updated_at: string;
  perfis: { id: string; nome: string }[];
  equipes: { id: string; nome: string; principal: boolean; lider: boolean }[];
}

export interface IdentityPortalOption {
  id: string;
  nome: string;
}

/** The password is told this once. */
export interface TemporaryPassword {
  usuario: GlobalIdentity;
  senha_temporaria: string;
}

export interface GlobalStatusChange {
  ativo: boolean;
  tokens_revogados: number;
}

/** Targets in one Portal that somebody has to take over first. */
export interface PendingResponsibility {
  empresa_id: string;
  empresa_nome: string;
  vinculos: number;
}

/** Why somebody cannot become an owner of the platform yet. */
export interface GrantBlockers {
  total_bloqueadores: number;
  categorias: GrantBlockerCategory[];
}

export interface GrantBlockerCategory {
  codigo: string;
  label: string;
  total: number;
  /** What to do about it. */
  orientacao: string;
  /** Possibly fewer than the total. */
  itens: { rotulo: string; empresa_nome?: string; descricao?: string }[];
}
