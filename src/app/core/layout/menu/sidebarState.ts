import { useUiPreference } from '../../preferences/useUiPreference';
import { useAuth } from '../../session/authContext';

type SidebarState = 'expanded' | 'collapsed';

/** Earlier versions stored "true" for a collapsed menu, which is read as the text or as what it means. */
export function sidebarStateFrom(stored: unknown): SidebarState {
  return stored === 'collapsed' || String(stored) === 'true' ? 'collapsed' : 'expanded';
}

/** Whether the person keeps the wide screen's menu small. The choice follows them to other devices. */
export function useSidebarState(): { isCollapsed: boolean; toggle: () => void } {
  const { session } = useAuth();
  const [state, setState] = useUiPreference({
    context: { userId: session?.user.id, empresaId: session?.user.empresa_id },
    screen: 'layout',
    preference: 'sidebar-collapsed',
    fallback: 'expanded',
    validate: sidebarStateFrom,
    legacyKeys: ['tovalin-sidebar-collapsed'],
  });
  return {
    isCollapsed: state === 'collapsed',
    toggle: () => setState((current) => (current === 'collapsed' ? 'expanded' : 'collapsed')),
  };
}
