/*
 * Loads one user by id and shows the account card and the list of Portals in a side drawer. Both
 * parts receive the same loaded identity and the same `actions`, so they agree on the data and on
 * what the reader may change.
 */
import { type UseQueryResult, useQuery } from '@tanstack/react-query';
import type { IdentityPortalOption } from '../../../../client/records/people/globalIdentity';
import { SideDrawer } from '../../../core/widgets/dialogs/SideDrawer';
import { QueryContent } from '../../../core/widgets/loading/QueryContent';
import { globalUserQuery } from '../globalUserQuery';
import type { GlobalUserActions } from '../useGlobalUserActions';
import { GlobalUserAccount } from './GlobalUserAccount';
import { PortalsOfGlobalUser } from './PortalsOfGlobalUser';

interface GlobalUserDrawerProps {
  id: string;
  isOpen: boolean;
  /**
   * The whole query instead of its data, so that the list of Portals can also show a failure to
   * load them.
   */
  portals: UseQueryResult<IdentityPortalOption[]>;
  /** Undefined for users who may only read. */
  actions: GlobalUserActions | undefined;
  onClose: () => void;
}

/** A user's global account, and their profiles and teams in each Portal. */
export function GlobalUserDrawer({ id, isOpen, portals, actions, onClose }: GlobalUserDrawerProps) {
  // Nothing is fetched while the drawer is closed, although it stays mounted then. Data already in
  // the cache is still returned, so the content remains visible during closing.
  const query = useQuery({ ...globalUserQuery(id), enabled: isOpen });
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
            <GlobalUserAccount identity={identity} actions={actions} />
            <PortalsOfGlobalUser identity={identity} portals={portals} actions={actions} />
          </>
        )}
      </QueryContent>
    </SideDrawer>
  );
}
