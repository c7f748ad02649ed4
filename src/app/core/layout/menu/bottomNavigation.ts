/** The field worker's three places, always within the thumb's reach on a phone. */
import type { PortalVocabulary } from '../../../../client/records/portal';
import { PLACES, type PlaceName, placeLabel } from '../../routes/places';
import type { Access } from '../../session/access/access';

export type BottomNavKey = 'execucoes' | 'revisoes' | 'alvos';

export interface BottomNavItem {
  key: BottomNavKey;
  label: string;
  path: string;
  /** Whose icon it has. */
  place: PlaceName;
}

export function bottomNavItems(access: Access, vocabulary: PortalVocabulary): BottomNavItem[] {
  const { routine, executions, reviews, targets } = PLACES;
  // whoever carries out executions finds them, and their reviews, in the own work list
  const isOperator = routine.mayOpen(access);
  const items: BottomNavItem[] = [];
  if (isOperator || executions.mayOpen(access)) {
    items.push({
      key: 'execucoes',
      label: placeLabel('executions', vocabulary),
      path: isOperator ? '/minha-rotina?tab=execucoes' : executions.path,
      place: isOperator ? 'routine' : 'executions',
    });
  }
  if (reviews.mayOpen(access)) {
    items.push({
      key: 'revisoes',
      label: placeLabel('reviews', vocabulary),
      path: isOperator ? '/minha-rotina?tab=revisoes' : reviews.path,
      place: 'reviews',
    });
  }
  if (targets.mayOpen(access)) {
    items.push({
      key: 'alvos',
      label: placeLabel('targets', vocabulary),
      path: targets.path,
      place: 'targets',
    });
  }
  return items;
}

export function bottomNavSelection(path: string, query: string): BottomNavKey | null {
  if (path === '/minha-rotina') {
    return new URLSearchParams(query).get('tab') === 'revisoes' ? 'revisoes' : 'execucoes';
  }
  if (path.startsWith('/execucoes/revisoes')) return 'revisoes';
  if (path.startsWith('/execucoes') || path === '/fila-de-envio') return 'execucoes';
  return path.startsWith('/alvos') ? 'alvos' : null;
}

/** Between the tabs of the work list, its filters and view stay as they are. */
export function bottomNavTarget(itemPath: string, currentPath: string, currentQuery: string): string {
  const [, itemQuery] = itemPath.split('/minha-rotina?');
  if (currentPath !== '/minha-rotina' || itemQuery === undefined) return itemPath;
  const query = new URLSearchParams(currentQuery);
  query.set('tab', new URLSearchParams(itemQuery).get('tab') ?? 'execucoes');
  return `/minha-rotina?${query}`;
}

/** Whether the menu can do without a place. The whole list of executions is more than an operator's own. */
export function isInBottomNavigation(place: PlaceName, access: Access): boolean {
  if (place === 'routine' || place === 'targets') return true;
  if (!PLACES.routine.mayOpen(access)) return false;
  return place === 'reviews' || (place === 'executions' && !access.hasPermission('EXECUCOES_VISUALIZAR'));
}

/** Screens that need the whole height: filling, building and trying out a form. */
export function isFullScreenRoute(path: string): boolean {
  return ['/executar', '/builder', '/preview'].some((part) => path.includes(part));
}
