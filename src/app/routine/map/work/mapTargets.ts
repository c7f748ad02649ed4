import { type Coordinates, parseCoordinates } from '../../../../form/positions/distances';
import { ROUTINE_TEXT_COLLATOR } from '../../../../text/collation';
import type { RoutineMapItem } from './mapItems';

export interface MapTarget extends Coordinates {
  id: string;
  nome: string;
  codigo_externo: string;
  /** Executions or reviews at the target, in the order of the worker's list. */
  items: RoutineMapItem[];
}

export function getItemCoordinates({ alvo_localizacao: position }: RoutineMapItem): Coordinates | null {
  if (position.status !== 'COORDENADAS_CADASTRADAS') return null;
  return parseCoordinates(position.latitude, position.longitude);
}

/** Items without coordinates are left out. */
export function groupItemsByTarget(items: readonly RoutineMapItem[]): MapTarget[] {
  const targets = new Map<string, MapTarget>();
  for (const item of items) {
    const coordinates = getItemCoordinates(item);
    if (!coordinates) continue;
    const known = targets.get(item.alvo_id);
    if (known) {
      known.items.push(item);
      continue;
    }
    targets.set(item.alvo_id, {
      id: item.alvo_id,
      nome: item.alvo_nome,
      codigo_externo: item.alvo_codigo_externo,
      ...coordinates,
      items: [item],
    });
  }
  return [...targets.values()];
}

/** Targets with the most items come first. */
export function sortMapTargets(targets: readonly MapTarget[]): MapTarget[] {
  const { compare } = ROUTINE_TEXT_COLLATOR;
  return targets.toSorted(
    (a, b) =>
      b.items.length - a.items.length ||
      compare(a.nome, b.nome) ||
      compare(a.codigo_externo, b.codigo_externo) ||
      (a.id < b.id ? -1 : 1),
  );
}

/** Returns a key that changes with the targets and their positions, but not with their items or order. */
export function targetsSignature(targets: readonly MapTarget[]): string {
  return targets
    .map(({ id, latitude, longitude }) => `${id}:${latitude}:${longitude}`)
    .sort()
    .join('|');
}
