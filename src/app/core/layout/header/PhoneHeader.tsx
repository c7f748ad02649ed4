/*
 * Draws a sticky bar with the Portal's logo and name and an account menu behind the user's avatar.
 * Everything shown comes from the session; no list of Portals is fetched, so `portalSwitchState`
 * gets undefined and only its `currentPortal` is used. If the session's Portal doesn't match the
 * user's current one, that is null and the name stays a skeleton. Both menu actions leave through
 * `useProtectedNavigation` instead of calling the router or the session directly.
 */
import {
  AppBar,
  Box,
  Divider,
  IconButton,
  ListSubheader,
  Menu,
  MenuItem,
  Toolbar,
  Tooltip,
  Typography,
} from '@mui/material';
import { useState } from 'react';
import { PortalLogo } from '../../branding/PortalLogoBox';
import { useAuth } from '../../session/authContext';
import { useProtectedNavigation } from '../useProtectedNavigation';
import { AccountAvatar } from './AccountAvatar';
import { PortalName } from './PortalName';
import { portalSwitchState } from './portalSwitch';

/** Header of the Android app. The Portal's name is no button, as another Portal is chosen by signing in again. */
export function PhoneHeader() {
  const { session } = useAuth();
  const { goTo, signOut } = useProtectedNavigation();
  // Holds the clicked button, which is both the menu's anchor and its open state: null means
  // closed.
  const [accountMenu, setAccountMenu] = useState<HTMLElement | null>(null);

  // Wraps an action into a click handler that closes the menu first, so that it isn't left open
  // over whatever the action shows. The action is called without arguments, so the click event
  // never reaches `signOut`.
  const choose = (action: () => void) => () => {
    setAccountMenu(null);
    action();
  };

  return (
    <AppBar position="sticky" elevation={0} sx={{ pt: 'env(safe-area-inset-top)' }}>
      <Toolbar disableGutters sx={{ '&&': { minHeight: 56 }, px: 1.5, gap: 1.25 }}>
        <Box
          sx={{
            flex: 'none',
            display: 'grid',
            placeItems: 'center',
            width: 36,
            height: 36,
            borderRadius: 1,
            bgcolor: 'common.white',
          }}
        >
          <PortalLogo empresaId={session?.user.empresa_id} variant="compact" height={28} />
        </Box>
        <Tooltip title="Para mudar de Portal, saia e entre novamente." describeChild>
          <Typography component="div" sx={{ flex: 1, minWidth: 0, display: 'flex', fontWeight: 600 }}>
            {session?.user.empresa_id && (
              <PortalName name={portalSwitchState(session, undefined).currentPortal?.nome} />
            )}
          </Typography>
        </Tooltip>
        <Tooltip title="Conta e opções" describeChild>
          <IconButton
            aria-label="Meu perfil"
            aria-haspopup="menu"
            aria-expanded={accountMenu !== null}
            onClick={(event) => setAccountMenu(event.currentTarget)}
            sx={{ p: 0.5 }}
          >
            <AccountAvatar size={40} />
          </IconButton>
        </Tooltip>
        <Menu
          anchorEl={accountMenu}
          open={accountMenu !== null}
          onClose={() => setAccountMenu(null)}
          slotProps={{ paper: { sx: { minWidth: 200, maxWidth: 300 } } }}
        >
          <ListSubheader role="presentation" sx={{ color: 'text.primary', lineHeight: 1.5, pb: 1 }}>
            {session?.user.nome || 'Usuário'}
          </ListSubheader>
          <Divider component="li" sx={{ mb: 1 }} />
          <MenuItem onClick={choose(() => goTo('/meu-perfil'))}>Meu perfil</MenuItem>
          <MenuItem onClick={choose(signOut)}>Sair</MenuItem>
        </Menu>
      </Toolbar>
    </AppBar>
  );
}
