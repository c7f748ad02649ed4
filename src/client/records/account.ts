/** Schemas for accounts, their Portals and sessions. */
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
  /** Empty for owners of the platform who belong to no Portal. */
  empresa_id: text(),
  permissoes: list(required.text),
  /** Values of `GlobalRole`, or others that this version doesn't know. */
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
  /** Empty if the server doesn't refresh sessions. */
  refresh_token: text(),
  token_type: text(),
  user: sessionUser,
  portal: optional(portalSummary),
});
export type SessionRecord = Infer<typeof sessionRecord>;

/** Response to a sign-in by a user who belongs to several Portals. */
export const portalSelection = record({
  requires_portal_selection: flag(true),
  selection_token: required.text,
  portais: list(portalSummary),
});
export type PortalSelection = Infer<typeof portalSelection>;

export const accessiblePortals = record({ portais: list(portalSummary) });

export const profile = record({ ...sessionUser.members, telefone: text(null) });
export type Profile = Infer<typeof profile>;

export const userSession = record({
  id,
  usuario_id: text(),
  usuario_nome: text(),
  usuario_email: text(),
  dispositivo: text(),
  is_current: flag(),
  /** ATIVA, or any other value for a session that has ended. */
  status: text(),
  portal_nome: text(),
  ultima_atividade_em: text(),
  criada_em: text(),
  ip_inicial: text(null),
});

export const endedSessions = orDefaults(
  record({
    /** Whether the current session was ended. */
    sessao_atual: flag(),
  }),
);
export type EndedSessions = Infer<typeof endedSessions>;
export type UserSessionItem = Infer<typeof userSession>;

/** Details of a sign-in that exceeds the Portal's session limit, with the sessions that the user can end. */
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
