import { useState } from 'react';
import { useLocation } from 'react-router';
import { getServerCatalogue, serverScope } from '../../../boot/selectedServer';
import { resetContextualParams } from '../../core/preferences/uiPreferences';
import { useAuth } from '../../core/session/authContext';
import { OWN_KEYS, readLeftPosition, readListAddress, withoutPosition } from './filters/listAddress';
import { pageLeftAt } from './leftPage';
import type { ScopeOffer } from './scopes';

/** What the address asks for when the page opens; nothing, when another person or Portal has left it there. */
export function useArrival(scopes: ScopeOffer) {
  const { search, key } = useLocation();
  const user = useAuth().session?.user;
  const [arrival] = useState(() => {
    const catalogue = getServerCatalogue();
    const { params, changed } = resetContextualParams({
      context: {
        userId: user?.id,
        empresaId: user?.empresa_id,
        serverId: catalogue ? serverScope(catalogue.selected) : undefined,
      },
      screen: LIST_SCREEN,
      params: new URLSearchParams(search),
      contextualKeys: OWN_KEYS,
    });
    return {
      list: readListAddress(params, scopes),
      position: readLeftPosition(params),
      page: changed ? null : pageLeftAt(withoutPosition(params), key),
    };
  });
  return arrival;
}

export type Arrival = ReturnType<typeof useArrival>;

/** The name under which the arrangement of the list is kept. */
export const LIST_SCREEN = 'execucoes-grid';
