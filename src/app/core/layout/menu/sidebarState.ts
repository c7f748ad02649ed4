import { useUiPreference } from '../../preferences/useUiPreference';
import { useAuth } from '../../session/authContext';

type SidebarState = 'expanded' | 'collapsed';

/** Reads the stored state of the menu. For a collapsed one, earlier versions stored `true`, as a boolean or text. */
export function sidebarStateFrom(stored: unknown): SidebarState {
  return stored === 'collapsed' || String(stored) === 'true' ? 'collapsed' : 'expanded';
}

/** Whether the user has collapsed the wide screen's menu. The setting also applies on the user's other devices. */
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
