/** Sign-in, choice and change of the Portal, token refresh and logout. */
import type { FastifyRequest } from 'fastify';
import type { PortalSelection } from '../../../../src/client/records/account';
import { enterablePortals, mayEnterPortal, signedIn } from '../../access';
import { MINUTE } from '../../clock';
import { findAccountByEmail } from '../../data/backendData';
import type { Account } from '../../data/people';
import type { Api } from '../../http/api';
import { Body } from '../../http/body';
import { conflict, Failure, forbidden, refusedValue } from '../../http/failures';
import { issueOneTimeToken, readOneTimeToken, revokeOneTimeToken } from '../../oneTimeTokens';
import { isCorrectPassword } from '../../passwords';
import { securityPolicyFor } from '../../policies';
import type { Service } from '../../service';
import {
  type ClientDevice,
  currentRefreshToken,
  findExceededLimit,
  findOpenSessions,
  findSessionByRefreshToken,
  invalidRefreshToken,
  isSessionOpen,
  openSession,
  portalSummary,
  refreshSession,
} from '../../sessions';

/**
 * A sign-in may take several requests. The login opens a session at once if there is one Portal to
 * enter, and otherwise hands out a one-time token for the choice of Portal. Where the session
 * limit stands in the way, another one-time token leads through the recovery route. Each way ends
 * in openSession.
 */
export function addSignInRoutes(api: Api): void {
  const { service } = api;
  const { data } = service;

  api.open('POST /auth/login', (request) => {
    const body = new Body(request.body);
    // The lower-case address is the key under which failures are counted, so other spellings can't
    // start a count of their own. The password is read untrimmed, as spaces may belong to it.
    const email = body.text('email').toLowerCase();
    const password = body.untrimmedText('senha');
    const account = findAccountByEmail(data, email);
    // Comes before the password check, so that even the right password is refused during a lock
    // and further attempts are not counted.
    assertNotLocked(service, email);
    if (!account || !isCorrectPassword(password, account.senha)) {
      countSignInFailure(service, email, account);
      throw new Failure(401, 'INVALID_CREDENTIALS', 'E-mail ou senha inválidos.');
    }
    // The right password clears the count, also for an account that is refused just below.
    data.signInFailures.delete(email);

    // Checked after the password, so that a stranger can't find out which accounts are blocked.
    if (account.bloqueio) throw forbidden('Sua conta está bloqueada. Procure o administrador.');
    const portals = enterablePortals(data, account);
    const [portal] = portals;
    if (!portal) throw forbidden('Sua conta não tem acesso a nenhum Portal ativo.');
    if (portals.length === 1) return openSession(service, account, portal, readClientDevice(request));
    const selection: PortalSelection = {
      requires_portal_selection: true,
      selection_token: issueOneTimeToken(service, { para: 'ESCOLHER_PORTAL', usuario_id: account.id }),
      portais: portals.map((candidate) => portalSummary(account, candidate, null)),
    };
    return selection;
  });

  api.open('POST /auth/selecionar-portal', (request) => {
    const body = new Body(request.body);
    const text = body.untrimmedText('selection_token');
    const token = readOneTimeToken(service, 'ESCOLHER_PORTAL', text);
    const account = data.accounts.get(token?.usuario_id ?? '');
    if (!account) throw refusedValue('A seleção de Portal expirou. Faça login novamente.');
    const portal = findEnterablePortal(service, account, body.text('empresa_id'));
    const session = openSession(service, account, portal, readClientDevice(request));
    // The token is spent after the session was opened. If the Portal is refused or openSession
    // throws, the user can choose again with the same token.
    revokeOneTimeToken(service, text);
    return session;
  });

  api.guarded('POST /auth/trocar-portal', signedIn, ({ account, session }, request) => {
    const body = new Body(request.body);
    const refreshToken = body.untrimmedText('refresh_token');
    // Accepts the current token alone, not the replaced one that a refresh still tolerates for a
    // minute.
    if (refreshToken !== currentRefreshToken(service, session)) throw invalidRefreshToken();
    const portal = findEnterablePortal(service, account, body.text('empresa_id'));
    // The present session goes along as the one to end, so it stays open if the Portal was refused
    // above.
    return openSession(service, account, portal, readClientDevice(request), [session]);
  });

  api.open('POST /auth/recuperar-sessao', (request) => {
    const body = new Body(request.body);
    const text = body.untrimmedText('recovery_token');
    const token = readOneTimeToken(service, 'RECUPERAR_SESSAO', text);
    const account = data.accounts.get(token?.usuario_id ?? '');
    const portal = data.portals.get(token?.empresa_id ?? '');
    // Access is checked again, as it may have been withdrawn since the token was issued.
    if (!token || !account || !portal || !mayEnterPortal(account, portal)) {
      throw new Failure(422, 'INVALID_RECOVERY_TOKEN', 'O prazo para recuperar o acesso terminou.');
    }
    assertNotLocked(service, account.email);
    // The token carries the stored password of the moment it was issued; a difference means that
    // the proof of identity behind it is out of date.
    if (account.senha !== token.senha) {
      throw conflict('A senha foi alterada. Faça login com a nova senha.', 'CREDENTIALS_CHANGED');
    }

    // Null stands for all sessions, so 'session_id' is required unless 'encerrar_todas' is exactly
    // true.
    const chosen = body.value('encerrar_todas') === true ? null : body.text('session_id');
    // Account and Portal are compared even when an id was chosen, so that the id of somebody
    // else's session finds nothing.
    const ending = findOpenSessions(
      service,
      ({ id, usuario_id, empresa_id }) =>
        usuario_id === account.id && empresa_id === portal.id && (chosen === null || id === chosen),
    );
    if (chosen !== null && ending.length === 0) {
      throw conflict('A sessão selecionada já havia sido encerrada.', 'SESSION_ALREADY_CLOSED');
    }
    // If sessions ended in the meantime, there is room for a normal sign-in, and none is ended
    // needlessly.
    if (!findExceededLimit(service, account, portal)) {
      throw conflict('O limite de sessões não está mais excedido.', 'SESSION_LIMIT_NOT_EXCEEDED');
    }
    // When the user came from another Portal, the search above missed that session because of its
    // Portal. It is added here, unless it has ended by now.
    const previous = data.sessions.get(token.sessao_anterior_id ?? '');
    if (previous && isSessionOpen(previous, service.clock.now())) ending.push(previous);
    const session = openSession(service, account, portal, readClientDevice(request), ending);
    revokeOneTimeToken(service, text);
    return session;
  });

  api.open('POST /auth/refresh', (request) =>
    refreshSession(service, new Body(request.body).value('refresh_token')),
  );

  api.open('POST /auth/logout', (request) => {
    const session = findSessionByRefreshToken(service, new Body(request.body).value('refresh_token'));
    // A token without a session is no error: the user is signed out either way.
    if (session) session.encerrada_em = service.clock.now();
  });

  api.guarded('GET /auth/portais', signedIn, ({ account, portal }) => ({
    portais: enterablePortals(data, account).map((candidate) => portalSummary(account, candidate, portal)),
  }));
}

function findEnterablePortal({ data }: Service, account: Account, id: string) {
  const portal = data.portals.get(id);
  if (!portal || !mayEnterPortal(account, portal)) throw forbidden('Você não tem acesso a este Portal.');
  return portal;
}

function assertNotLocked({ data, clock }: Service, email: string): void {
  // The lock ends at the very moment of 'bloqueado_ate', and an address without an entry counts as
  // not locked.
  if (clock.now() < (data.signInFailures.get(email)?.bloqueado_ate ?? 0)) {
    throw new Failure(
      429,
      'AUTH_LOGIN_RATE_LIMITED',
      'Muitas tentativas de acesso. Aguarde alguns minutos e tente novamente.',
    );
  }
}

/** Counts failures for unknown e-mails, too, so that the lock doesn't reveal which accounts exist. */
function countSignInFailure({ data, clock }: Service, email: string, account: Account | undefined): void {
  const now = clock.now();
  // The limits come from the Portal of the account's first link. For an unknown e-mail there is
  // neither Portal nor account to pass on.
  const mainPortal = data.portals.get(account?.vinculos[0]?.empresa_id ?? '');
  const policy = securityPolicyFor(data, mainPortal, account);
  const windowStart = now - policy.login_window_minutes * MINUTE;
  // Old failures drop out of a sliding window. With a maximum of five, four recent ones plus this
  // one start the lock; the times are then emptied, so that counting begins anew after it.
  const recent = (data.signInFailures.get(email)?.em ?? []).filter((time) => time > windowStart);
  recent.push(now);
  const isLocked = recent.length >= policy.login_max_attempts;
  data.signInFailures.set(email, {
    em: isLocked ? [] : recent,
    bloqueado_ate: isLocked ? now + policy.login_lock_minutes * MINUTE : 0,
  });
}

function readClientDevice(request: FastifyRequest): ClientDevice {
  const { host, origin } = request.headers;
  // only the Android app sends requests from another origin than the server's
  const isPhoneApp = origin !== undefined && new URL(origin).host !== host;
  // An IPv4 address may arrive in its IPv6-mapped form; without the prefix the list of sessions
  // shows it in the familiar way.
  return {
    dispositivo: isPhoneApp ? 'Aplicativo no Android' : describeBrowser(request.headers['user-agent'] ?? ''),
    ip: request.ip.replace('::ffff:', ''),
  };
}

/** Names of browsers in the user agent. The first match counts, as Edge also names Chrome, and Chrome also Safari. */
const BROWSERS = { Edg: 'Edge', Firefox: 'Firefox', Chrome: 'Chrome', Safari: 'Safari' };
/**
 * The order matters here as well: browsers on Android also name Linux, so Android has to be tried
 * first.
 */
const SYSTEMS = {
  Android: 'Android',
  iPhone: 'iPhone',
  Windows: 'Windows',
  Macintosh: 'macOS',
  Linux: 'Linux',
};

/**
 * Gives 'Chrome em Windows', for example, and 'Navegador em dispositivo desconhecido' if no mark
 * is found.
 */
function describeBrowser(userAgent: string): string {
  const findLabel = (names: Record<string, string>) =>
    Object.entries(names).find(([mark]) => userAgent.includes(mark))?.[1];
  return `${findLabel(BROWSERS) ?? 'Navegador'} em ${findLabel(SYSTEMS) ?? 'dispositivo desconhecido'}`;
}
