/** Schemas for accounts of the whole platform, across all Portals. */
import {
  flag,
  type Infer,
  id,
  list,
  number,
  orDefaults,
  orNull,
  record,
  required,
  text,
} from '../../../text/data/schema';

const named = { id, nome: text() };

/** The user's role in the Portal by which the list is filtered. */
const identityPortalLink = record({
  codigo_identificacao: text(null),
  ativo: flag(true),
  origem: text(),
  perfis: list(record({ ...named, ativo: flag(true) })),
});

export const globalIdentity = record({
  ...named,
  email: text(),
  /** False if the user is blocked on the whole platform. */
  ativo: flag(true),
  papeis_globais: list(required.text),
  portais_vinculados: number(),
  portais_ativos: number(),
  bloqueio_motivo: text(null),
  ultimo_login_em: text(null),
  created_at: text(),
  updated_at: text(),
  vinculo_portal: orNull(identityPortalLink),
});
export type GlobalIdentity = Infer<typeof globalIdentity>;

const identityPortal = record({
  /** Id of the link between user and Portal. */
  usuario_empresa_id: id,
  empresa_id: text(),
  portal_nome: text(),
  cnpj: text(),
  vinculo_ativo: flag(true),
  principal: flag(),
  portal_ativo: flag(true),
  /** SUPORTE for a link made by the platform, which only the platform may remove. */
  origem: text(),
  created_at: text(),
  updated_at: text(),
  perfis: list(record(named)),
  equipes: list(record({ ...named, principal: flag(), lider: flag() })),
});
export type IdentityPortal = Infer<typeof identityPortal>;

export const globalIdentityDetail = record({
  ...globalIdentity.members,
  telefone: text(null),
  bloqueio_em: text(null),
  bloqueado_por_nome: text(null),
  bloqueado_por_email: text(null),
  /** Includes inactive links. */
  portais: list(identityPortal),
});
export type GlobalIdentityDetail = Infer<typeof globalIdentityDetail>;

export const identityPortalOption = record(named);
export type IdentityPortalOption = Infer<typeof identityPortalOption>;

/** The server sends the password only this once. */
export const temporaryPassword = record({
  usuario: orDefaults(record({ nome: text(), email: text() })),
  senha_temporaria: required.text,
});
export type TemporaryPassword = Infer<typeof temporaryPassword>;

/** Response to blocking a user: how many session tokens were revoked. */
export const globalStatusChange = record({ tokens_revogados: required.number });

/**
 * Number of a blocked user's links to targets in one Portal. Others must take them over before the user is unblocked.
 */
export const pendingResponsibility = record({ vinculos: number() });
export type PendingResponsibility = Infer<typeof pendingResponsibility>;

const grantBlockerCategory = record({
  codigo: id,
  label: text(),
  total: number(),
  /** Text that says how to remove these obstacles. */
  orientacao: text(),
  /** May contain fewer entries than `total`. */
  itens: list(record({ rotulo: text(), empresa_nome: text(), descricao: text() })),
});
export type GrantBlockerCategory = Infer<typeof grantBlockerCategory>;

/** What prevents a user from becoming an owner of the platform. */
export const grantBlockers = record({
  total_bloqueadores: number(),
  categorias: list(grantBlockerCategory),
});
export type GrantBlockers = Infer<typeof grantBlockers>;
