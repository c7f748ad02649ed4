import { useState } from 'react';
import { useLocation } from 'react-router';
import { getServerCatalogue, serverScope } from '../../../../boot/selectedServer';
import { resetContextualParams } from '../../preferences/uiPreferences';
import { useAuth } from '../../session/authContext';

/**
 * The address with which a list was opened. `ownKeys` mean nothing to another person or in another Portal: what
 * somebody else has left there is dropped, and `changed` says so.
 */
export function useArrivalAddress(screen: string, ownKeys: string[]) {
  const { search } = useLocation();
  const user = useAuth().session?.user;
  const [arrival] = useState(() => {
    const catalogue = getServerCatalogue();
    const serverId = catalogue ? serverScope(catalogue.selected) : undefined;
    return resetContextualParams({
      context: { userId: user?.id, empresaId: user?.empresa_id, serverId },
      screen,
      params: new URLSearchParams(search),
      contextualKeys: ownKeys,
    });
  });
  return arrival;
}
