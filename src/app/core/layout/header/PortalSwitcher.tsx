/*
 * Shows the current Portal's name on a button and lets the user move the session to another
 * Portal. The name comes from the session, the menu's entries from a query, and
 * `portalSwitchState` combines the two. A choice passes through `requestProtectedExit`, then a
 * confirmation about unsent work, and only then reaches `switchPortal`. Success ends in
 * `onPortalEntered`, whether the switch worked directly or through the session limit dialog.
 */
import BusinessIcon from '@mui/icons-material/BusinessOutlined';
import CheckIcon from '@mui/icons-material/Check';
import ExpandMoreIcon from '@mui/icons-material/ExpandMore';
import {
  Box,
  Button,
  CircularProgress,
  ListItemIcon,
  ListItemText,
  Menu,
  MenuItem,
  Tooltip,
} from '@mui/material';
import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { useNavigate } from 'react-router';
import { formatCnpj } from '../../../../text/cnpj';
import { cacheKeys } from '../../cacheKeys';
import { useProtectedExitCoordinator } from '../../exit/ProtectedExit';
import { useAuth } from '../../session/authContext';
import { confirmLeavingWithUnsentWork } from '../../session/leaving/confirmLeavingWithUnsentWork';
import { useSessionLimitDialog } from '../../session/openSessions/useSessionLimitDialog';
import {
  hideOutdatedNotice,
  isWarningShown,
  showFailure,
  showSuccessNotice,
} from '../../widgets/notices/notice';
import { PortalName } from './PortalName';
import { portalSwitchState } from './portalSwitch';

/** Button with the name of the current Portal; its menu lists the user's other Portals. */
export function PortalSwitcher() {
  const { session, listPortals, switchPortal } = useAuth();
  const navigate = useNavigate();
  const { requestProtectedExit } = useProtectedExitCoordinator();
  const currentId = session?.user.empresa_id;
  // The user and the current Portal are part of the key, so after a switch or another sign-in the
  // list is queried anew instead of being taken from the previous entry. Within the same key, it
  // counts as fresh for a minute.
  const portals = useQuery({
    queryKey: [...cacheKeys.ownPortals, session?.user.id, currentId],
    queryFn: listPortals,
    staleTime: 60_000,
  });
  // Without data, `options` is empty and `canSwitch` false: the button already shows the session's
  // Portal but stays disabled.
  const { currentPortal, options, canSwitch } = portalSwitchState(session, portals.data);
  const [menu, setMenu] = useState<HTMLElement | null>(null);
  // The Portal being entered, or null. While it is set, all entries of the menu are disabled, so
  // that no second switch can start from there.
  const [switchingTo, setSwitchingTo] = useState<string | null>(null);
  const { openSessionLimitDialog, recoveryDialog } = useSessionLimitDialog(onPortalEntered);

  function onPortalEntered() {
    // keeps a warning about lost edits on screen, if there is one
    if (!isWarningShown()) showSuccessNotice('Portal alterado com sucesso.');
    // Replaces the history entry, so that stepping back doesn't lead to the page that was open
    // under the previous Portal.
    navigate('/', { replace: true });
  }

  async function enterPortal(portalId: string) {
    // Stands before any state changes, so a refusal leaves nothing to undo.
    if (!(await confirmLeavingWithUnsentWork())) return;
    setSwitchingTo(portalId);
    // Comes before `switchPortal`, so that it can't hide a notice which the switch itself brings
    // up.
    hideOutdatedNotice();
    try {
      await switchPortal(portalId);
      onPortalEntered();
    } catch (failure) {
      // The dialog gets the first chance to deal with the failure; the general message appears
      // only if it declines.
      if (!(await openSessionLimitDialog(failure))) showFailure(failure);
    } finally {
      setSwitchingTo(null);
    }
  }

  function choosePortal(portalId: string) {
    setMenu(null);
    // Choosing the current Portal merely closes the menu.
    if (portalId !== currentId) requestProtectedExit(() => enterPortal(portalId));
  }

  return (
    <>
      <Tooltip title={canSwitch ? 'Trocar Portal' : (currentPortal?.nome ?? '')} describeChild>
        <Box component="span" sx={{ flex: { xs: 1, sm: '0 1 auto' }, minWidth: 0 }}>
          {/* platform owners may belong to no Portal */}
          {currentId && (
            <Button
              color="inherit"
              disabled={!canSwitch}
              aria-haspopup="menu"
              aria-expanded={menu !== null}
              endIcon={canSwitch && (switchingTo ? <CircularProgress size={18} /> : <ExpandMoreIcon />)}
              onClick={(event) => setMenu(event.currentTarget)}
              sx={{ maxWidth: 'min(100%, 320px)', '&.Mui-disabled': { color: 'text.primary' } }}
            >
              <PortalName name={currentPortal?.nome} />
            </Button>
          )}
        </Box>
      </Tooltip>
      <Menu
        anchorEl={menu}
        open={menu !== null}
        onClose={() => setMenu(null)}
        slotProps={{ paper: { sx: { maxWidth: 'min(440px, 100% - 32px)' } } }}
      >
        {options.map(({ empresa_id, nome, cnpj }) => (
          <MenuItem
            key={empresa_id}
            selected={empresa_id === currentId}
            disabled={switchingTo !== null}
            onClick={() => choosePortal(empresa_id)}
          >
            <ListItemIcon>
              {empresa_id === switchingTo ? (
                <CircularProgress size={20} />
              ) : empresa_id === currentId ? (
                <CheckIcon color="primary" />
              ) : (
                <BusinessIcon />
              )}
            </ListItemIcon>
            <ListItemText primary={nome} secondary={formatCnpj(cnpj)} />
          </MenuItem>
        ))}
      </Menu>
      {recoveryDialog}
    </>
  );
}
