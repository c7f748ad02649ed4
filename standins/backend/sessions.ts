/** Opens, refreshes and ends sessions. Ended ones stay stored, as lists show them. */
import { randomUUID } from 'node:crypto';
import type { PortalSummary, SessionRecord, SessionUser } from '../../src/client/records/account';
import { isPortalAdmin, mayEnterPortal, permissionsIn } from './access';
import { DAY, MINUTE } from './clock';
import type { Portal } from './data/backendData';
import type { Account } from './data/people';
import type { Session } from './data/sessions';
import { Failure } from './http/failures';
import { issueOneTimeToken } from './oneTimeTokens';
import { securityPolicyFor } from './policies';
import type { Service } from './service';

/**
 * How long a replaced refresh token stays valid, in milliseconds: if a tab closes before it has stored the new one,
 * other tabs still send the old one.
 */
const REPLACED_TOKEN_GRACE = MINUTE;

export interface ClientDevice {
  dispositivo: string;
  ip: string | null;
}

export function isSessionOpen(session: Session, now: number): boolean {
  const { absolute, inactivity } = session.duracoes;
  return (
    session.encerrada_em === null &&
    now < session.refresh_ate &&
    (absolute === null || now < session.criada_em + absolute) &&
    (inactivity === null || now < session.ultima_atividade_em + inactivity)
  );
}

/** Returns the open sessions, those with the latest activity first. */
export function findOpenSessions(service: Service, fits: (session: Session) => boolean): Session[] {
  const now = service.clock.now();
  return [...service.data.sessions.values()]
    .filter((session) => isSessionOpen(session, now) && fits(session))
    .sort((a, b) => b.ultima_atividade_em - a.ultima_atividade_em);
}

export function endSessions(service: Service, fits: (session: Session) => boolean): void {
  for (const session of findOpenSessions(service, fits)) session.encerrada_em = service.clock.now();
}

/**
 * Ends the sessions of users who may no longer enter the Portal, for every change of access. Returns how many ended.
 */
export function endForbiddenSessions(service: Service): number {
  const { accounts, portals } = service.data;
  const lost = findOpenSessions(service, ({ usuario_id, empresa_id }) => {
    const [account, portal] = [accounts.get(usuario_id), portals.get(empresa_id)];
    return !account || !portal || !mayEnterPortal(account, portal);
  });
  for (const session of lost) session.encerrada_em = service.clock.now();
  return lost.length;
}

/** Opens a session and ends the `replaced` ones. If that would exceed a limit, throws without any change. */
export function openSession(
  service: Service,
  account: Account,
  portal: Portal,
  device: ClientDevice,
  replaced: Session[] = [],
): SessionRecord {
  const limit = findExceededLimit(service, account, portal, replaced);
  if (limit) throw sessionLimitFailure(service, account, portal, limit, replaced);

  const now = service.clock.now();
  const policy = securityPolicyFor(service.data, portal, account);
  const minutes = (value: number | null) => (value === null ? null : value * MINUTE);
  const session: Session = {
    id: randomUUID(),
    usuario_id: account.id,
    empresa_id: portal.id,
    ...device,
    criada_em: now,
    ultima_atividade_em: now,
    encerrada_em: null,
    duracoes: {
      access: policy.access_token_minutes * MINUTE,
      refresh: policy.refresh_days * DAY,
      absolute: minutes(policy.absolute_session_minutes),
      inactivity: minutes(policy.inactivity_minutes),
    },
    refresh_ate: now + policy.refresh_days * DAY,
    refresh_trocado_em: [],
    serie_access: 0,
  };
  for (const old of replaced) old.encerrada_em = now;
  service.data.sessions.set(session.id, session);
  account.ultimo_login_em = new Date(now).toISOString();
  return sessionRecord(service, session, account, portal);
}

interface ExceededLimit {
  /** The limit for each user, or null if the Portal's own limit is reached. */
  perUser: number | null;
  own: Session[];
}

/** Returns the limit that another session of this user would exceed, or null. */
export function findExceededLimit(
  service: Service,
  account: Account,
  portal: Portal,
  replaced: Session[] = [],
): ExceededLimit | null {
  const policy = securityPolicyFor(service.data, portal, account);
  const inPortal = findOpenSessions(
    service,
    (session) => session.empresa_id === portal.id && !replaced.includes(session),
  );
  const own = inPortal.filter((session) => session.usuario_id === account.id);
  if (own.length >= (policy.max_sessions_per_user ?? Number.POSITIVE_INFINITY)) {
    return { perUser: policy.max_sessions_per_user, own };
  }
  const isPortalFull = inPortal.length >= (policy.max_sessions_per_portal ?? Number.POSITIVE_INFINITY);
  return isPortalFull ? { perUser: null, own } : null;
}

/** Users with open sessions get a token to end one of them. Others can only wait. */
function sessionLimitFailure(
  service: Service,
  account: Account,
  portal: Portal,
  { perUser, own }: ExceededLimit,
  replaced: Session[],
): Failure {
  const message =
    perUser === null
      ? 'Este Portal atingiu o limite de sessões simultâneas. Tente novamente mais tarde.'
      : 'Você atingiu o limite de sessões simultâneas deste Portal.';
  if (own.length === 0) return new Failure(423, 'SESSION_LIMIT_EXCEEDED', message);

  const switchedFrom = replaced.find((session) => session.empresa_id !== portal.id);
  const details = {
    recovery_token: issueOneTimeToken(service, {
      para: 'RECUPERAR_SESSAO',
      usuario_id: account.id,
      empresa_id: portal.id,
      senha: account.senha,
      sessao_anterior_id: switchedFrom?.id ?? null,
    }),
    portal: { nome: portal.nome },
    limite: perUser ?? own.length,
    sessoes: own.map((session) => ({
      id: session.id,
      dispositivo: session.dispositivo,
      ultima_atividade_em: new Date(session.ultima_atividade_em).toISOString(),
      criada_em: new Date(session.criada_em).toISOString(),
      ip_mascarado: session.ip?.replace(/\.\d+\.\d+$/, '.***.***'),
    })),
  };
  return new Failure(423, 'SESSION_LIMIT_EXCEEDED', message, details);
}

/** Returns the open session of a valid refresh token, or null. */
export function findSessionByRefreshToken(service: Service, token: unknown): Session | null {
  const signed = service.tokens.read('refresh', token);
  const session = service.data.sessions.get(signed?.sessionId ?? '');
  const now = service.clock.now();
  if (!signed || !session || !isSessionOpen(session, now)) return null;
  const replacedAt = session.refresh_trocado_em[signed.numbers[0] ?? 0];
  return replacedAt === undefined || now < replacedAt + REPLACED_TOKEN_GRACE ? session : null;
}

/** Issues a new refresh token. If the token was replaced a moment ago, returns the one that replaced it. */
export function refreshSession(service: Service, token: unknown): SessionRecord {
  const session = findSessionByRefreshToken(service, token);
  const account = service.data.accounts.get(session?.usuario_id ?? '');
  const portal = service.data.portals.get(session?.empresa_id ?? '');
  if (!session || !account || !portal || !mayEnterPortal(account, portal)) throw invalidRefreshToken();
  const now = service.clock.now();
  if (token === currentRefreshToken(service, session)) session.refresh_trocado_em.push(now);
  session.refresh_ate = now + session.duracoes.refresh;
  session.ultima_atividade_em = now;
  return sessionRecord(service, session, account, portal);
}

export const invalidRefreshToken = () =>
  new Failure(401, 'INVALID_REFRESH_TOKEN', 'Sua sessão expirou. Faça login novamente.');

export const currentRefreshToken = ({ tokens }: Service, session: Session) =>
  tokens.sign('refresh', session.id, session.refresh_trocado_em.length);

function sessionRecord(service: Service, session: Session, account: Account, portal: Portal): SessionRecord {
  return {
    session_id: session.id,
    access_token: service.tokens.sign(
      'access',
      session.id,
      session.serie_access,
      service.clock.now() + session.duracoes.access,
    ),
    refresh_token: currentRefreshToken(service, session),
    token_type: 'Bearer',
    user: sessionUser(account, portal),
    portal: portalSummary(account, portal, portal),
  };
}

/** Returns the open session of a valid access token, or null. */
export function findSessionByAccessToken({ tokens, data, clock }: Service, token: string): Session | null {
  const signed = tokens.read('access', token);
  const session = data.sessions.get(signed?.sessionId ?? '');
  const [series, expiresAt = 0] = signed?.numbers ?? [];
  const now = clock.now();
  const speaks = session && session.serie_access === series && now < expiresAt && isSessionOpen(session, now);
  return speaks ? session : null;
}

export function sessionUser(account: Account, portal: Portal): SessionUser {
  const isAdmin = isPortalAdmin(account, portal);
  return {
    id: account.id,
    nome: account.nome,
    email: account.email,
    perfil: account.papeis_globais[0] ?? (isAdmin ? 'ADMINISTRADOR' : 'USUARIO'),
    empresa_id: portal.id,
    permissoes: permissionsIn(account, portal),
    papeis_globais: account.papeis_globais,
    portal_admin: isAdmin,
    foto_url: account.foto ? '/auth/me/foto' : null,
    foto_updated_at: account.foto?.updated_at ?? null,
  };
}

export function portalSummary(account: Account, portal: Portal, present: Portal | null): PortalSummary {
  return {
    empresa_id: portal.id,
    nome: portal.nome,
    cnpj: portal.cnpj,
    principal: account.vinculos[0]?.empresa_id === portal.id,
    atual: portal === present,
  };
}
