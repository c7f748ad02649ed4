/** Sign-in, choice and change of the Portal, token refresh and logout. */
import type { FastifyRequest } from 'fastify';
import type { PortalSelection } from '../../../../src/client/records/account';
import { enterablePortals, mayEnter, signedIn } from '../../access';
import { MINUTE } from '../../clock';
import { findAccount } from '../../data/backendData';
import type { Account } from '../../data/people';
import type { Api } from '../../http/api';
import { Body } from '../../http/body';
import { conflict, Failure, forbidden, refusedValue } from '../../http/failures';
import { endOneTimeToken, issueOneTimeToken, readOneTimeToken } from '../../oneTimeTokens';
import { isPassword } from '../../passwords';
import { policyFor } from '../../policies';
import type { Service } from '../../service';
import {
  exceededLimit,
  invalidRefreshToken,
  isOpen,
  type OpeningDevice,
  openSession,
  openSessions,
  portalSummary,
  presentRefreshToken,
  refreshSession,
  sessionOfRefreshToken,
} from '../../sessions';

export function signInRoutes(api: Api): void {
  const { service } = api;
  const { data } = service;

  api.open('POST /auth/login', (request) => {
    const body = new Body(request.body);
    const email = body.text('email').toLowerCase();
    const password = body.verbatim('senha');
    const account = findAccount(data, email);
    assertNotLocked(service, email);
    if (!account || !isPassword(password, account.senha)) {
      countFailure(service, email, account);
      throw new Failure(401, 'INVALID_CREDENTIALS', 'E-mail ou senha inválidos.');
    }
    data.signInFailures.delete(email);

    if (account.bloqueio) throw forbidden('Sua conta está bloqueada. Procure o administrador.');
    const portals = enterablePortals(data, account);
    const [portal] = portals;
    if (!portal) throw forbidden('Sua conta não tem acesso a nenhum Portal ativo.');
    if (portals.length === 1) return openSession(service, account, portal, openingDevice(request));
    const selection: PortalSelection = {
      requires_portal_selection: true,
      selection_token: issueOneTimeToken(service, { para: 'ESCOLHER_PORTAL', usuario_id: account.id }),
      portais: portals.map((candidate) => portalSummary(account, candidate, null)),
    };
    return selection;
  });

  api.open('POST /auth/selecionar-portal', (request) => {
    const body = new Body(request.body);
    const text = body.verbatim('selection_token');
    const token = readOneTimeToken(service, 'ESCOLHER_PORTAL', text);
    const account = data.accounts.get(token?.usuario_id ?? '');
    if (!account) throw refusedValue('A seleção de Portal expirou. Faça login novamente.');
    const portal = portalToEnter(service, account, body.text('empresa_id'));
    const session = openSession(service, account, portal, openingDevice(request));
    endOneTimeToken(service, text);
    return session;
  });

  api.guarded('POST /auth/trocar-portal', signedIn, ({ account, session }, request) => {
    const body = new Body(request.body);
    const refreshToken = body.verbatim('refresh_token');
    if (refreshToken !== presentRefreshToken(service, session)) throw invalidRefreshToken();
    const portal = portalToEnter(service, account, body.text('empresa_id'));
    return openSession(service, account, portal, openingDevice(request), [session]);
  });

  api.open('POST /auth/recuperar-sessao', (request) => {
    const body = new Body(request.body);
    const text = body.verbatim('recovery_token');
    const token = readOneTimeToken(service, 'RECUPERAR_SESSAO', text);
    const account = data.accounts.get(token?.usuario_id ?? '');
    const portal = data.portals.get(token?.empresa_id ?? '');
    if (!token || !account || !portal || !mayEnter(account, portal)) {
      throw new Failure(422, 'INVALID_RECOVERY_TOKEN', 'O prazo para recuperar o acesso terminou.');
    }
    assertNotLocked(service, account.email);
    if (account.senha !== token.senha) {
      throw conflict('A senha foi alterada. Faça login com a nova senha.', 'CREDENTIALS_CHANGED');
    }

    const chosen = body.value('encerrar_todas') === true ? null : body.text('session_id');
    const ending = openSessions(
      service,
      ({ id, usuario_id, empresa_id }) =>
        usuario_id === account.id && empresa_id === portal.id && (chosen === null || id === chosen),
    );
    if (chosen !== null && ending.length === 0) {
      throw conflict('A sessão selecionada já havia sido encerrada.', 'SESSION_ALREADY_CLOSED');
    }
    if (!exceededLimit(service, account, portal)) {
      throw conflict('O limite de sessões não está mais excedido.', 'SESSION_LIMIT_NOT_EXCEEDED');
    }
    const previous = data.sessions.get(token.sessao_anterior_id ?? '');
    if (previous && isOpen(previous, service.clock.now())) ending.push(previous);
    const session = openSession(service, account, portal, openingDevice(request), ending);
    endOneTimeToken(service, text);
    return session;
  });

  api.open('POST /auth/refresh', (request) =>
    refreshSession(service, new Body(request.body).value('refresh_token')),
  );

  api.open('POST /auth/logout', (request) => {
    const session = sessionOfRefreshToken(service, new Body(request.body).value('refresh_token'));
    if (session) session.encerrada_em = service.clock.now();
  });

  api.guarded('GET /auth/portais', signedIn, ({ account, portal }) => ({
    portais: enterablePortals(data, account).map((candidate) => portalSummary(account, candidate, portal)),
  }));
}

function portalToEnter({ data }: Service, account: Account, id: string) {
  const portal = data.portals.get(id);
  if (!portal || !mayEnter(account, portal)) throw forbidden('Você não tem acesso a este Portal.');
  return portal;
}

function assertNotLocked({ data, clock }: Service, email: string): void {
  if (clock.now() < (data.signInFailures.get(email)?.bloqueado_ate ?? 0)) {
    throw new Failure(
      429,
      'AUTH_LOGIN_RATE_LIMITED',
      'Muitas tentativas de acesso. Aguarde alguns minutos e tente novamente.',
    );
  }
}

/** Counts failures for unknown e-mails, too, so that the lock doesn't reveal which accounts exist. */
function countFailure({ data, clock }: Service, email: string, account: Account | undefined): void {
  const now = clock.now();
  const mainPortal = data.portals.get(account?.vinculos[0]?.empresa_id ?? '');
  const policy = policyFor(data, mainPortal, account);
  const windowStart = now - policy.login_window_minutes * MINUTE;
  const recent = (data.signInFailures.get(email)?.em ?? []).filter((time) => time > windowStart);
  recent.push(now);
  const isLocked = recent.length >= policy.login_max_attempts;
  data.signInFailures.set(email, {
    em: isLocked ? [] : recent,
    bloqueado_ate: isLocked ? now + policy.login_lock_minutes * MINUTE : 0,
  });
}

function openingDevice(request: FastifyRequest): OpeningDevice {
  const { host, origin } = request.headers;
  // only the Android app sends requests from another origin than the server's
  const isPhoneApp = origin !== undefined && new URL(origin).host !== host;
  return {
    dispositivo: isPhoneApp ? 'Aplicativo no Android' : describeBrowser(request.headers['user-agent'] ?? ''),
    ip: request.ip.replace('::ffff:', ''),
  };
}

/** Names of browsers in the user agent. The first match counts, as Edge also names Chrome, and Chrome also Safari. */
const BROWSERS = { Edg: 'Edge', Firefox: 'Firefox', Chrome: 'Chrome', Safari: 'Safari' };
const SYSTEMS = {
  Android: 'Android',
  iPhone: 'iPhone',
  Windows: 'Windows',
  Macintosh: 'macOS',
  Linux: 'Linux',
};

function describeBrowser(userAgent: string): string {
  const wordFor = (names: Record<string, string>) =>
    Object.entries(names).find(([mark]) => userAgent.includes(mark))?.[1];
  return `${wordFor(BROWSERS) ?? 'Navegador'} em ${wordFor(SYSTEMS) ?? 'dispositivo desconhecido'}`;
}
