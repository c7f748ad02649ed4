import { useState } from 'react';
import { useLocation } from 'react-router';
import { getServerCatalogue, serverScope } from '../../../../boot/selectedServer';
import { resetContextualParams, type UiPreferenceContext } from '../../preferences/uiPreferences';
import { useAuth } from '../../session/authContext';

/**
 * Returns the URL parameters with which a list was opened. If another user or Portal has left them in this tab, the
 * parameters in `contextualKeys` are removed, and `changed` is true.
 */
export function useInitialUrlParams(screen: string, contextualKeys: string[]) {
  const { search } = useLocation();
  const context = useUiPreferenceContext();
  const [arrival] = useState(() =>
    resetContextualParams({
      context,
      screen,
      params: new URLSearchParams(search),
      contextualKeys,
    }),
  );
  return arrival;
}

/**
 * Returns a function to call before linking to a filtered list. Otherwise the list might take the filters for those of
 * another user, and remove them.
 */
export function usePrepareFilteredListLink(): (screen: string) => void {
  const context = useUiPreferenceContext();
  return (screen) =>
    resetContextualParams({ context, screen, params: new URLSearchParams(), contextualKeys: [] });
}

function useUiPreferenceContext(): UiPreferenceContext {
  const user = useAuth().session?.user;
  const catalogue = getServerCatalogue();
  const serverId = catalogue ? serverScope(catalogue.selected) : undefined;
  return { userId: user?.id, empresaId: user?.empresa_id, serverId };
}
