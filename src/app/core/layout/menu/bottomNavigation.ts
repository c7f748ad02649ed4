/** Links to the worker's three main pages at the bottom of the screen, within the thumb's reach on a phone. */
import type { PortalVocabulary } from '../../../../client/records/portal';
import { MENU_PAGES, type MenuPageName, menuPageLabel } from '../../routes/menuPages';
import type { Access } from '../../session/access/access';

export type BottomNavKey = 'execucoes' | 'revisoes' | 'alvos';

export interface BottomNavItem {
  key: BottomNavKey;
  label: string;
  path: string;
  /** The page whose icon the link shows. */
  page: MenuPageName;
}

export function bottomNavItems(access: Access, vocabulary: PortalVocabulary): BottomNavItem[] {
  const { routine, executions, reviews, targets } = MENU_PAGES;
  // for workers, executions and reviews are tabs of the routine
  const isWorker = routine.mayOpen(access);
  const items: BottomNavItem[] = [];
  if (isWorker || executions.mayOpen(access)) {
    items.push({
      key: 'execucoes',
      label: menuPageLabel('executions', vocabulary),
      path: isWorker ? '/minha-rotina?tab=execucoes' : executions.path,
      page: isWorker ? 'routine' : 'executions',
    });
  }
  if (reviews.mayOpen(access)) {
    items.push({
      key: 'revisoes',
      label: menuPageLabel('reviews', vocabulary),
      path: isWorker ? '/minha-rotina?tab=revisoes' : reviews.path,
      page: 'reviews',
    });
  }
  if (targets.mayOpen(access)) {
    items.push({
      key: 'alvos',
      label: menuPageLabel('targets', vocabulary),
      path: targets.path,
      page: 'targets',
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

/** Returns the address that a link opens. Between the tabs of the routine, filters and view are kept. */
export function bottomNavTarget(itemPath: string, currentPath: string, currentQuery: string): string {
  const [, itemQuery] = itemPath.split('/minha-rotina?');
  if (currentPath !== '/minha-rotina' || itemQuery === undefined) return itemPath;
  const query = new URLSearchParams(currentQuery);
  query.set('tab', new URLSearchParams(itemQuery).get('tab') ?? 'execucoes');
  return `/minha-rotina?${query}`;
}

/**
 * Whether the main menu can omit a page on narrow screens, as the bottom navigation links to it. Workers who may see
 * all executions still need the full list.
 */
export function isInBottomNavigation(page: MenuPageName, access: Access): boolean {
  if (page === 'routine' || page === 'targets') return true;
  if (!MENU_PAGES.routine.mayOpen(access)) return false;
  return page === 'reviews' || (page === 'executions' && !access.hasPermission('EXECUCOES_VISUALIZAR'));
}

/** Whether a screen needs the whole height: the runner, the form builder and its preview. */
export function isFullScreenRoute(path: string): boolean {
  return ['/executar', '/builder', '/preview'].some((part) => path.includes(part));
}
