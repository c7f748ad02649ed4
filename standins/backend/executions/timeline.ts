/*
 * Records what happens to an execution and prepares these events for a reader. New events are
 * appended to the execution's own list, with the author's name and code copied at that moment. On
 * reading, the events are copied and their references to other executions and actions pass through
 * a checker made for the caller, so the stored list stays the same for everyone.
 */
import { randomUUID } from 'node:crypto';
import type { GeolocationCapture } from '../../../src/form/records/executionRecords';
import { type Caller, findPortalLink } from '../access';
import type { BackendData, Portal } from '../data/backendData';
import type { Execution, TimelineEvent } from '../data/executions';
import type { Account } from '../data/people';
import type { Service } from '../service';
import { createReferenceChecker } from './references';

/** The user who does something, and the Portal where they do it. */
export type Actor = Pick<Caller, 'account' | 'portal'>;

/** Who caused an event: a user, or the platform itself if `account` is null. */
export interface EventAuthor {
  portal: Portal;
  account: Account | null;
}

export const userCodeOf = ({ account, portal }: Actor) =>
  findPortalLink(account, portal)?.codigo_identificacao ?? '';

export function addTimelineEvent(
  { clock }: Pick<Service, 'clock'>,
  execution: Execution,
  { account, portal }: EventAuthor,
  tipo: string,
  details: object = {},
): TimelineEvent {
  // The details come last, so a member called `tipo` or `ator` in them would replace the standard
  // one.
  const event: TimelineEvent = {
    id: randomUUID(),
    tipo,
    ocorrido_em: clock.timestamp(),
    ator_tipo: account ? 'USUARIO' : 'SISTEMA',
    ator: account && { codigo: userCodeOf({ account, portal }), nome: account.nome },
    ...details,
  };
  // Appending keeps the list in order of time, on which `buildTimeline` relies, as it doesn't
  // sort.
  execution.eventos.push(event);
  return event;
}

/** Oldest first. */
export function buildTimeline(data: BackendData, caller: Caller, { eventos }: Execution): TimelineEvent[] {
  const { refer, referActions } = createReferenceChecker(data, caller);
  // Members that an event lacks stay absent instead of appearing as undefined.
  return eventos.map((event) => ({
    ...event,
    ...(event.execucao_origem && { execucao_origem: refer(event.execucao_origem) }),
    ...(event.execucoes_origem && { execucoes_origem: event.execucoes_origem.map(refer) }),
    ...(event.acoes && { acoes: referActions(event.acoes) }),
  }));
}

/** In the timeline, `status_localizacao` is called `status`. */
export function toTimelineLocation(capture: GeolocationCapture | null) {
  if (!capture) return null;
  const { status_localizacao: status, ...rest } = capture;
  return { ...rest, status };
}
