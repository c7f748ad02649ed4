import { useState } from 'react';
import { useLocation } from 'react-router';
import { getServerCatalogue, serverScope } from '../../../../boot/selectedServer';
import { resetContextualParams, type UiPreferenceContext } from '../../preferences/uiPreferences';
import { useAuth } from '../../session/authContext';

/**
 * The address with which a list was opened. `ownKeys` mean nothing to another person or in another Portal: what
 * somebody else has left there is dropped, and `changed` says so.
 */
export function useArrivalAddress(screen: string, ownKeys: string[]) {
  const { search } = useLocation();
  const context = useAddressOwner();
  const [arrival] = useState(() =>
    resetContextualParams({
      context,
      screen,
      params: new URLSearchParams(search),
      contextualKeys: ownKeys,
    }),
  );
  return arrival;
}

/**
 * Before a link leads to a list with a filter: that is meant for this person and Portal, whoever has last opened the
 * list in this tab.
 */
export function useListHandover(): (screen: string) => void {
  const context = useAddressOwner();
  return (screen) =>
    resetContextualParams({ context, screen, params: new URLSearchParams(), contextualKeys: [] });
}

function useAddressOwner(): UiPreferenceContext {
  const user = useAuth().session?.user;
  const catalogue = getServerCatalogue();
  const serverId = catalogue ? serverScope(catalogue.selected) : undefined;
  return { userId: user?.id, empresaId: user?.empresa_id, serverId };
}
