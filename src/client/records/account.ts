/** Who is signed in, where, and what the server says about the account. */
import {
  flag,
  type Infer,
  id,
  list,
  number,
  optional,
  orDefaults,
  record,
  required,
  text,
  withAliases,
} from '../../text/data/schema';

export type GlobalRole = 'PROPRIETARIO' | 'SUPORTE';

export const sessionUser = record({
  id,
  nome: text(),
  email: text(),
  perfil: text(),
  /** Empty for owners of the platform who are in no Portal. */
  empresa_id: text(),
  permissoes: list(required.text),
  /** Those of `GlobalRole` are known. */
  papeis_globais: list(required.text),
  portal_admin: flag(),
  foto_url: text(null),
  foto_updated_at: text(null),
});
export type SessionUser = Infer<typeof sessionUser>;

export const portalSummary = record({
  empresa_id: id,
  nome: text(),
  cnpj: text(),
  principal: flag(),
  atual: flag(),
});
export type PortalSummary = Infer<typeof portalSummary>;

export const sessionRecord = record({
  session_id: optional(required.text),
  access_token: required.text,
  /** Empty where the server renews no sessions. */
  refresh_token: text(),
  token_type: text(),
  user: sessionUser,
  portal: optional(portalSummary),
});
export type SessionRecord = Infer<typeof sessionRecord>;

/** The response to a sign-in by somebody who may enter several Portals. */
export const portalSelection = record({
  requires_portal_selection: flag(true),
  selection_token: required.text,
  portais: list(portalSummary),
});
export type PortalSelection = Infer<typeof portalSelection>;

export const enterablePortals = record({ portais: list(portalSummary) });

export const profile = record({ ...sessionUser.members, telefone: text(null) });
export type Profile = Infer<typeof profile>;

export const userSession = record({
  id,
  usuario_id: text(),
  usuario_nome: text(),
  usuario_email: text(),
  dispositivo: text(),
  is_current: flag(),
  /** Any status but ATIVA is over. */
  status: text(),
  portal_nome: text(),
  ultima_atividade_em: text(),
  criada_em: text(),
  ip_inicial: text(null),
});

export const endedSessions = orDefaults(
  record({
    /** The session of this browser was among them. */
    sessao_atual: flag(),
  }),
);
export type EndedSessions = Infer<typeof endedSessions>;
export type UserSessionItem = Infer<typeof userSession>;

/** Why a sign-in goes past the Portal's limit, and what would settle it. */
export const sessionLimit = record({
  recovery_token: required.text,
  portal: record({ nome: text() }),
  limite: number(1),
  sessoes: required.list(
    record({
      id,
      dispositivo: text(),
      last_activity_at: withAliases(text(), 'ultima_atividade_em'),
      created_at: withAliases(text(), 'criada_em'),
      ip_mascarado: text(),
    }),
  ),
});
export type SessionLimitDetails = Infer<typeof sessionLimit>;
