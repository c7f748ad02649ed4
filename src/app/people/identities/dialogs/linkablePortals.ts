import type {
  GlobalIdentityDetail,
  IdentityPortalOption,
} from '../../../../client/records/people/globalIdentity';

/** A Portal that somebody has left can be entered again. */
export function linkablePortals({ portais }: GlobalIdentityDetail, portals: IdentityPortalOption[] = []) {
  const isLinked = (id: string) => portais.some((link) => link.empresa_id === id && link.vinculo_ativo);
  return portals.filter(({ id }) => !isLinked(id));
}
