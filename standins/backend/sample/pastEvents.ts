/** Audit events of the year before the backend started, to try the search among very many. */
import { findPortalLink, isPortalAdmin } from '../access';
import { DAY, HOUR } from '../clock';
import type { StoredEvent } from '../data/audit';
import type { BackendData, Portal } from '../data/backendData';
import type { Account } from '../data/people';
import { auditEventName } from '../governance/audit/eventNames';
import { SampleRandom } from './random';
import { toIsoTime } from './time';

interface SampleAction {
  /**
   * `createEvent` splits this at the space into method and route. The route keeps placeholders
   * such as `:id`; the record's id is stored separately.
   */
  call: `${string} /${string}`;
  /** Share of all events, in per cent. */
  share: number;
  /** Records that the action can be applied to. */
  to?: (portal: Portal) => Map<string, unknown>;
  isForAdmins?: boolean;
  /**
   * When set, the event gets this status and message and counts as failed.
   */
  refusal?: [status: number, message: string];
}

/**
 * These functions are also Map keys in `createPortalEvents`, so actions sharing one share its list
 * of ids.
 */
const executions = (portal: Portal) => portal.execucoes;
const targets = (portal: Portal) => portal.alvos;
const forms = (portal: Portal) => portal.formularios;
const profiles = (portal: Portal) => portal.perfis;

/**
 * The shares add up to 100, which is what makes each one a percentage; keep the total when adding
 * an action.
 */
const SAMPLE_ACTIONS: SampleAction[] = [
  { call: 'POST /auth/login', share: 22 },
  { call: 'POST /auth/login', share: 3, refusal: [401, 'E-mail ou senha inválidos.'] },
  { call: 'POST /execucoes', share: 10, to: executions },
  { call: 'POST /execucoes/:id/iniciar', share: 17, to: executions },
  { call: 'POST /execucoes/:id/finalizar', share: 15, to: executions },
  {
    call: 'POST /execucoes/:id/finalizar',
    share: 1,
    to: executions,
    refusal: [422, 'Responda a todas as perguntas obrigatórias antes de finalizar.'],
  },
  { call: 'POST /execucoes/:id/cancelar', share: 2, to: executions },
  { call: 'POST /execucoes/revisoes/:id/aprovar', share: 8, to: executions },
  { call: 'POST /execucoes/revisoes/:id/solicitar-ajuste', share: 3, to: executions },
  { call: 'PUT /alvos/:id', share: 7, to: targets },
  { call: 'POST /alvos', share: 3, to: targets },
  { call: 'PUT /formularios/:id', share: 4, to: forms, isForAdmins: true },
  { call: 'PUT /perfis/:id/permissoes', share: 2, to: profiles, isForAdmins: true },
  {
    call: 'PUT /perfis/:id/permissoes',
    share: 1,
    to: profiles,
    refusal: [403, 'Você não tem permissão para esta ação.'],
  },
  { call: 'PATCH /usuarios/:id/status', share: 1, isForAdmins: true },
  { call: 'PUT /politicas-seguranca', share: 1, isForAdmins: true },
];

/**
 * Repeats each action `share` times, 100 entries in all, so one shuffled pass holds every action
 * in its exact proportion.
 */
const WEIGHTED_ACTIONS = SAMPLE_ACTIONS.flatMap((action) => Array<SampleAction>(action.share).fill(action));

/** Newest first. The largest Portal has 100,000 events. */
export function createPastEvents(data: BackendData, until: number): StoredEvent[] {
  const portals = [...data.portals.values()].sort((a, b) => b.execucoes.size - a.execucoes.size);
  return portals
    .flatMap((portal, place) => createPortalEvents(data, portal, until, place === 0 ? 100_000 : 5_000))
    .sort((a, b) => (a.created_at < b.created_at ? 1 : -1));
}

function createPortalEvents(data: BackendData, portal: Portal, until: number, count: number): StoredEvent[] {
  const random = new SampleRandom(`audit ${portal.id}`);
  const people = [...data.accounts.values()].filter((account) => findPortalLink(account, portal));
  const admins = people.filter((account) => isPortalAdmin(account, portal));
  // Without people or admins there is nobody to pick, so the Portal gets no events.
  if (people.length === 0 || admins.length === 0) return [];
  // Actions without `to` share the undefined key and its empty list, so their events have no
  // record id.
  const ids = new Map(SAMPLE_ACTIONS.map(({ to }) => [to, to ? [...to(portal).keys()] : []]));
  // Only daytime hours count: 365 × 16 h = 5,840 h, shared by 100,000 events, is about 210 s.
  // Pauses from almost zero to twice that average out to it, so the events reach back about a
  // year.
  const usualPause = (365 * DAY * DAYTIME_SHARE) / count;
  const events: StoredEvent[] = [];
  let time = until;
  while (events.length < count) {
    // `count` is checked only between passes of 100, so both 100,000 and 5,000 come out exactly; a
    // count such as 5,050 would give 5,100.
    for (const deed of random.shuffled(WEIGHTED_ACTIONS)) {
      time = moveToDaytime(time - random.between(1, 2 * usualPause));
      const person = random.pick(deed.isForAdmins ? admins : people);
      const known = ids.get(deed.to) ?? [];
      const recordId = known.length > 0 ? random.pick(known) : null;
      events.push(createEvent(deed, random.id(), time, person, portal, recordId));
    }
  }
  return events;
}

/** Events happen from 6:00 to 22:00 in São Paulo, which is 16 of 24 hours. */
const DAYTIME_SHARE = 16 / 24;
/**
 * Midnight in São Paulo is 3:00 UTC.
 */
const MIDNIGHT = 3 * HOUR;

/** Moves events from the night to the evening before. */
function moveToDaytime(time: number): number {
  // Examples in local time: 23:00 becomes 21:00 the same day, and 3:00 becomes 19:00 the day
  // before. Times only move back, so the events of a Portal stay newest first.
  const sinceMidnight = (time - MIDNIGHT) % DAY;
  if (sinceMidnight >= 22 * HOUR) return time - 2 * HOUR;
  return sinceMidnight < 6 * HOUR ? time - 8 * HOUR : time;
}

function createEvent(
  { call, refusal }: SampleAction,
  id: string,
  time: number,
  person: Account,
  portal: Portal,
  recordId: string | null,
): StoredEvent {
  const [metodo_http = '', rota = ''] = call.split(' ');
  // Without a refusal, any POST gives 201, also for actions such as starting an execution, and
  // other methods give 200.
  const [status, message] = refusal ?? [metodo_http === 'POST' ? 201 : 200, null];
  return {
    id,
    created_at: toIsoTime(time),
    ...(auditEventName(metodo_http, rota) ?? { acao: rota, entidade: '' }),
    entidade_id: recordId,
    usuario_id: person.id,
    usuario_nome: person.nome,
    usuario_email: person.email,
    empresa_id: portal.id,
    empresa_nome: portal.nome,
    papel_global: person.papeis_globais[0] ?? null,
    ip: `177.32.${person.nome.length}.${person.email.length}`,
    metodo_http,
    rota,
    status_http: status,
    mensagem: message,
    sucesso: !refusal,
    metadados: {},
  };
}
