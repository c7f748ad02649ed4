/** Lists and ends sessions: the user's own ones, and for administrators all of the Portal. */
import type { UserSessionItem } from '../../../../src/client/records/account';
import { type Caller, hasExactPermission, signedIn } from '../../access';
import type { Session } from '../../data/sessions';
import type { Api } from '../../http/api';
import { conflict, notFound } from '../../http/failures';
import { searchFilter } from '../../http/lists';
import type { Service } from '../../service';
import { endSessions, isSessionOpen } from '../../sessions';

/**
 * The routes for the caller's own sessions and those for the whole Portal share list and
 * endSession. What tells them apart is the filter that each route passes in: by account id for the
 * own ones, by Portal id for administrators.
 */
export function addSessionRoutes(api: Api): void {
  const { service } = api;
  const { data } = service;
  const managesSessions = hasExactPermission('SESSOES_GERENCIAR');

  api.guarded('GET /auth/sessions', signedIn, (caller) => ({
    data: list(service, caller, ownSessionFilter(caller), 'ATIVA'),
  }));

  api.guarded('DELETE /auth/sessions/:id', signedIn, (caller, { params }) => ({
    data: endSession(service, caller, data.sessions.get(params.id), ownSessionFilter(caller)),
  }));

  api.guarded('POST /auth/sessions/encerrar-outras', signedIn, (caller) => {
    const isOwn = ownSessionFilter(caller);
    // Sessions are compared by identity, so this spares the current one as long as caller.session
    // is the very object held in data.sessions.
    endSessions(service, (session) => isOwn(session) && session !== caller.session);
    return { data: { sessao_atual: false } };
  });

  api.guarded('GET /auth/portal/sessions', managesSessions, (caller, { query }) => {
    // Without a status in the query the list holds open sessions; 'TODAS' brings the ended ones as
    // well. The search by name or e-mail then narrows these rows.
    const rows = list(service, caller, portalSessionFilter(caller), query.status ?? 'ATIVA');
    return { data: rows.filter(searchFilter(query.busca, (row) => [row.usuario_nome, row.usuario_email])) };
  });

  api.guarded('DELETE /auth/portal/sessions/:id', managesSessions, (caller, { params }) => ({
    data: endSession(service, caller, data.sessions.get(params.id), portalSessionFilter(caller)),
  }));

  api.guarded(
    'POST /auth/portal/sessions/usuarios/:usuario_id/encerrar',
    managesSessions,
    (caller, { params }) => {
      const isHere = portalSessionFilter(caller);
      const isOfPerson = (session: Session) => isHere(session) && session.usuario_id === params.usuario_id;
      // Ended sessions count here too, so a person whose sessions at this Portal have all been
      // closed gets a normal answer, and 404 means that there has been none at all.
      if (![...data.sessions.values()].some(isOfPerson)) throw notFound();
      endSessions(service, isOfPerson);
      // Unlike the route for the other sessions, this filter doesn't spare the caller's own, so
      // administrators who name themselves are told that their current session was among them.
      return { data: { sessao_atual: params.usuario_id === caller.account.id } };
    },
  );
}

type SessionFilter = (session: Session) => boolean;

const ownSessionFilter =
  ({ account }: Caller): SessionFilter =>
  (session) =>
    session.usuario_id === account.id;

const portalSessionFilter =
  ({ portal }: Caller): SessionFilter =>
  (session) =>
    session.empresa_id === portal.id;

function endSession(
  service: Service,
  caller: Caller,
  session: Session | undefined,
  isInReach: SessionFilter,
) {
  // A session out of reach gets the same answer as an unknown id, so the caller can't learn that
  // it exists.
  if (!session || !isInReach(session)) throw notFound();
  const now = service.clock.now();
  // Without this check a second request would overwrite the time at which the session really
  // ended.
  if (!isSessionOpen(session, now)) throw conflict('Esta sessão já foi encerrada.');
  // The session stays in data.sessions with its end time, which is why lists can still show it as
  // 'REVOGADA'.
  session.encerrada_em = now;
  return { sessao_atual: session === caller.session };
}

/** The caller's current session comes first, then the others by latest activity. */
function list(service: Service, caller: Caller, isInReach: SessionFilter, status: string): UserSessionItem[] {
  const { data, clock } = service;
  // One moment serves for all rows, so that a session expiring meanwhile can't be judged in two
  // ways within one list.
  const now = clock.now();
  const isPresent = (session: Session) => Number(session === caller.session);
  return [...data.sessions.values()]
    .filter(isInReach)
    .sort((a, b) => isPresent(b) - isPresent(a) || b.ultima_atividade_em - a.ultima_atividade_em)
    .map((session): UserSessionItem => {
      const person = data.accounts.get(session.usuario_id);
      return {
        id: session.id,
        usuario_id: session.usuario_id,
        usuario_nome: person?.nome ?? '',
        usuario_email: person?.email ?? '',
        dispositivo: session.dispositivo,
        is_current: session === caller.session,
        status: isSessionOpen(session, now) ? 'ATIVA' : 'REVOGADA',
        portal_nome: data.portals.get(session.empresa_id)?.nome ?? '',
        ultima_atividade_em: new Date(session.ultima_atividade_em).toISOString(),
        criada_em: new Date(session.criada_em).toISOString(),
        ip_inicial: session.ip,
      };
    })
    .filter((row) => status === 'TODAS' || row.status === status);
}
