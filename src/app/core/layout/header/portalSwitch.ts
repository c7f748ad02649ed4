import type { PortalSummary, SessionRecord } from '../../../../client/records/account';

export interface PortalSwitchState {
  currentPortal: PortalSummary | null;
  options: PortalSummary[];
  canSwitch: boolean;
}

/** `portals` lists the Portals that the user may enter. It is undefined until the server has responded. */
export function portalSwitchState(
  session: SessionRecord | null,
  portals: PortalSummary[] | undefined,
): PortalSwitchState {
  const portal = session?.portal;
  const currentId = session?.user.empresa_id;
  const options = (portals ?? []).filter(({ nome }) => nome.trim());
  return {
    currentPortal: portal && portal.empresa_id === currentId && portal.nome.trim() ? portal : null,
    options,
    canSwitch: options.length > 1 && options.some(({ empresa_id }) => empresa_id === currentId),
  };
}
