import type {
  GlobalIdentityDetail,
  IdentityPortalOption,
} from '../../../../client/records/people/globalIdentity';

/** Returns the Portals without an active link to the user. Inactive links can be activated again. */
export function listLinkablePortals({ portais }: GlobalIdentityDetail, portals: IdentityPortalOption[] = []) {
  const isLinked = (id: string) => portais.some((link) => link.empresa_id === id && link.vinculo_ativo);
  return portals.filter(({ id }) => !isLinked(id));
}
