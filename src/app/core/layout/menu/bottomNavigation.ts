/** The field worker's three places, always within the thumb's reach on a phone. */
import type { PortalVocabulary } from '../../../../client/records/portal';
import { EXECUTION_PERMISSIONS, TARGET_PERMISSIONS } from '../../../../client/session/permissionLists';
import { canViewReviews, mayAccessActivities } from '../../routes/addresses/landing';
import type { Access } from '../../session/access/access';
import type { NavigationIcon } from './navigationIcons';

export interface LayoutAccess {
  /** Carries out executions, and so finds executions and reviews in the own work list. */
  isOperator: boolean;
  canAccessExecutions: boolean;
  canAccessReviews: boolean;
  canAccessTargets: boolean;
  hasExecucoesVisualizar: boolean;
}

export type BottomNavKey = 'execucoes' | 'revisoes' | 'alvos';

export interface BottomNavItem {
  key: BottomNavKey;
  label: string;
  path: string;
  icon: NavigationIcon;
}

export function layoutAccess({ session, canOperateExecutions, hasPermission }: Access): LayoutAccess {
  const isOperator = mayAccessActivities({ canOperateExecutions, hasPermission });
  return {
    isOperator,
    canAccessExecutions: isOperator || EXECUTION_PERMISSIONS.some((code) => hasPermission(code)),
    canAccessReviews: canViewReviews(session?.user.permissoes),
    canAccessTargets: TARGET_PERMISSIONS.some((code) => hasPermission(code)),
    hasExecucoesVisualizar: hasPermission('EXECUCOES_VISUALIZAR'),
  };
}

export function bottomNavItems(access: LayoutAccess, vocabulary: PortalVocabulary): BottomNavItem[] {
  const { isOperator } = access;
  const items: BottomNavItem[] = [];
  if (access.canAccessExecutions) {
    items.push({
      key: 'execucoes',
      label: vocabulary.execucao.plural,
      path: isOperator ? '/minha-rotina?tab=execucoes' : '/execucoes',
      icon: isOperator ? 'routine' : 'executions',
    });
  }
  if (access.canAccessReviews) {
    items.push({
      key: 'revisoes',
      label: vocabulary.revisao.plural,
      path: isOperator ? '/minha-rotina?tab=revisoes' : '/execucoes/revisoes',
      icon: 'reviews',
    });
  }
  if (access.canAccessTargets) {
    items.push({ key: 'alvos', label: vocabulary.alvo.plural, path: '/alvos', icon: 'targets' });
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

export function withoutBottomNavEntries<Entry extends { path: string }>(
  entries: Entry[],
  access: LayoutAccess,
): Entry[] {
  const offered: Record<string, boolean> = {
    '/minha-rotina': true,
    '/alvos': access.canAccessTargets,
    '/execucoes/revisoes': access.isOperator && access.canAccessReviews,
    '/execucoes': access.isOperator && !access.hasExecucoesVisualizar,
  };
  return entries.filter(({ path }) => !offered[path]);
}

/** Screens that need the whole height: filling, building and trying out a form. */
export function isFullScreenRoute(path: string): boolean {
  return ['/executar', '/builder', '/preview'].some((part) => path.includes(part));
}
