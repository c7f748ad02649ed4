import { randomUUID } from 'node:crypto';
import type { GeolocationCapture } from '../../../src/form/executionRecords';
import { type Caller, linkTo } from '../access';
import type { Execution, TimelineEvent } from '../data/executions';
import type { Service } from '../service';

/** Whoever does something, by the name that the Portal knows. */
export type Actor = Pick<Caller, 'account' | 'portal'>;

export const codeOf = ({ account, portal }: Actor) => linkTo(account, portal)?.codigo_identificacao ?? '';

export function addEvent(
  { clock }: Pick<Service, 'clock'>,
  execution: Execution,
  actor: Actor,
  tipo: string,
  details: object = {},
): TimelineEvent {
  const event: TimelineEvent = {
    id: randomUUID(),
    tipo,
    ocorrido_em: clock.stamp(),
    ator_tipo: 'USUARIO',
    ator: { codigo: codeOf(actor), nome: actor.account.nome },
    ...details,
  };
  execution.eventos.push(event);
  return event;
}

/** The timeline calls the state of a capture `status`. */
export function captureForTimeline(capture: GeolocationCapture | null) {
  if (!capture) return null;
  const { status_localizacao: status, ...rest } = capture;
  return { ...rest, status };
}
