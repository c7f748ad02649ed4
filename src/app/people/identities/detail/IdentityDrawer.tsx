/*
 * Loads one identity by id and shows its account and its Portals in a side drawer. The two parts
 * get the same loaded identity and the same `actions`, while `portals` goes to the second part
 * alone.
 */
import { type UseQueryResult, useQuery } from '@tanstack/react-query';
import type { IdentityPortalOption } from '../../../../client/records/people/globalIdentity';
import { SideDrawer } from '../../../core/widgets/dialogs/SideDrawer';
import { QueryContent } from '../../../core/widgets/loading/QueryContent';
import { identityQuery } from '../identityQuery';
import type { IdentityActions } from '../useIdentityActions';
import { IdentityAccount } from './IdentityAccount';
import { IdentityPortals } from './IdentityPortals';

interface IdentityDrawerProps {
  id: string;
  isOpen: boolean;
  /**
   * Passed on as a query, not as a plain list, so the receiver can tell loading and failure from
   * an empty list.
   */
  portals: UseQueryResult<IdentityPortalOption[]>;
  /** Undefined for users who may only read. */
  actions: IdentityActions | undefined;
  onClose: () => void;
}

/** A user's global account, and their profiles and teams in each Portal. */
export function IdentityDrawer({ id, isOpen, portals, actions, onClose }: IdentityDrawerProps) {
  // The query is disabled while the drawer is closed, so mounting it closed causes no request.
  // Opening it fetches the identity unless the cache holds fresh data.
  const query = useQuery({ ...identityQuery(id), enabled: isOpen });
  return (
    <SideDrawer
      isWide
      title="Detalhe da identidade"
      subtitle="Dados globais e vínculos locais por Portal."
      open={isOpen}
      onClose={onClose}
      closeLabel="Fechar detalhe"
    >
      <QueryContent query={query} loadingText="Carregando identidade...">
        {(identity) => (
          <>
            <IdentityAccount identity={identity} actions={actions} />
            <IdentityPortals identity={identity} portals={portals} actions={actions} />
          </>
        )}
      </QueryContent>
    </SideDrawer>
  );
}
