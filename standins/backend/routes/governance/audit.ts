/** Reads the audit trail, for administrators of a Portal and staff of the platform. Reading it isn't recorded. */
import type { AuditEvent } from '../../../../src/client/records/audit';
import { type Caller, either, enterablePortals, hasExactPermission, isPlatformStaff } from '../../access';
import type { StoredEvent } from '../../data/audit';
import type { BackendData } from '../../data/backendData';
import type { Api } from '../../http/api';
import { notFound } from '../../http/failures';
import { paginate, searchFilter } from '../../http/lists';

/**
 * Both routes draw on one list of events already cut down to what the caller may see, so the
 * search and the detail view can't disagree about access.
 */
export function addAuditRoutes(api: Api): void {
  const { data, trail } = api.service;
  const mayRead = either(isPlatformStaff, hasExactPermission('AUDITORIA_VISUALIZAR'));
  // The filter is built anew for each request, so the set of Portals that staff can enter is
  // worked out from the current data.
  const eventsFor = (caller: Caller) => trail.listNewestFirst().filter(createVisibilityFilter(data, caller));

  api.guarded('GET /auditoria/eventos', mayRead, (caller, { query }) => {
    const { pagina = '1', limite = '25' } = query;
    // For callers who aren't platform staff, empresa_id is dropped from the query. Asking for
    // another Portal therefore has no effect on their list.
    const found = eventsFor(caller).filter(
      createEventFilter(isPlatformStaff(caller) ? query : { ...query, empresa_id: undefined }),
    );
    const { total, ...list } = paginate(found, { page: pagina, limit: limite }, toListEvent);
    // The total moves from the list into the pagination object. With 51 events and a limit of 25,
    // 51 / 25 = 2.04 is rounded up to 3 pages.
    return { ...list, pagination: { total, total_paginas: Math.ceil(total / Number(limite)) } };
  });

  api.guarded('GET /auditoria/eventos/:id', mayRead, (caller, { params }) => {
    const event = eventsFor(caller).find(({ id }) => id === params.id);
    // An event hidden from the caller gives the same failure as an unknown id, so the reply
    // doesn't reveal that it exists.
    if (!event) throw notFound();
    return { data: { ...toListEvent(event), metadados: event.metadados } };
  });
}

function createVisibilityFilter(data: BackendData, caller: Caller) {
  if (!isPlatformStaff(caller)) return ({ empresa_id }: StoredEvent) => empresa_id === caller.portal.id;
  const portals = new Set(enterablePortals(data, caller.account).map(({ id }) => id));
  // Events without a Portal pass only here, for staff. The other branch compares with the caller's
  // own Portal id.
  return ({ empresa_id }: StoredEvent) => empresa_id === null || portals.has(empresa_id);
}

function createEventFilter(query: Partial<Record<string, string>>) {
  const { data_inicio, data_fim, usuario_id, empresa_id, sucesso } = query;
  // A missing bound becomes a date far in the past or future. A date that can't be parsed becomes
  // NaN, which fails both comparisons, so no event matches.
  const [from, to] = [Date.parse(data_inicio ?? '0000-01-01'), Date.parse(data_fim ?? '9999-12-31')];
  const hasAction = searchFilter<StoredEvent>(query.acao, ({ acao }) => [acao]);
  const hasEntity = searchFilter<StoredEvent>(query.entidade, ({ entidade }) => [entidade]);
  const hasText = searchFilter<StoredEvent>(query.busca, (event) => [
    event.acao,
    event.entidade,
    event.usuario_nome,
    event.usuario_email,
    event.mensagem,
  ]);
  return (event: StoredEvent) => {
    const time = Date.parse(event.created_at);
    return (
      time >= from &&
      time <= to &&
      (!usuario_id || event.usuario_id === usuario_id) &&
      (!empresa_id || event.empresa_id === empresa_id) &&
      (!sucesso || String(event.sucesso) === sucesso) &&
      hasAction(event) &&
      hasEntity(event) &&
      hasText(event)
    );
  };
}

/**
 * Taking three fields out leaves the rest as the public event. The detail route then adds
 * metadados back itself.
 */
function toListEvent({
  usuario_id: _person,
  empresa_id: _portal,
  metadados: _more,
  ...event
}: StoredEvent): AuditEvent {
  return event;
}
