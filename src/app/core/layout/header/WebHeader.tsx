import LogoutIcon from '@mui/icons-material/LogoutOutlined';
import MenuIcon from '@mui/icons-material/Menu';
import MenuOpenIcon from '@mui/icons-material/MenuOpen';
import { AppBar, Box, Button, IconButton, Toolbar, Tooltip, Typography } from '@mui/material';
import { useAuth } from '../../session/authContext';
import { ActionButton } from '../../widgets/ActionButton';
import { APP_BAR_HEIGHT } from '../frameSizes';
import { useProtectedNavigation } from '../useProtectedNavigation';
import { AccountAvatar } from './AccountAvatar';
import { PortalSwitcher } from './PortalSwitcher';

interface WebHeaderProps {
  /** Null if there is no menu to open. */
  menuButton: { label: string; isOpen: boolean; onClick: () => void } | null;
}

export function WebHeader({ menuButton }: WebHeaderProps) {
  const { goTo, signOut } = useProtectedNavigation();
  const { session } = useAuth();
  const openProfile = () => goTo('/meu-perfil');
  const name = session?.user.nome || 'Usuário';

  return (
    <AppBar
      position="sticky"
      color="inherit"
      elevation={0}
      // in front of the narrow screen's menu, so that the button which opens the menu can also close it
      sx={{ zIndex: (theme) => theme.zIndex.drawer + 1, borderBottom: 1, borderColor: 'divider' }}
    >
      <Toolbar
        disableGutters
        sx={{ '&&': { minHeight: APP_BAR_HEIGHT }, height: APP_BAR_HEIGHT, px: { xs: 1, sm: 2 }, gap: 1 }}
      >
        {menuButton && (
          <ActionButton
            label={`${menuButton.label} lateral`}
            tooltip={menuButton.label}
            aria-expanded={menuButton.isOpen}
            onClick={menuButton.onClick}
          >
            {menuButton.isOpen ? <MenuOpenIcon /> : <MenuIcon />}
          </ActionButton>
        )}
        {/* moves the buttons to the right, except on narrow screens */}
        <Box sx={{ flex: { sm: 1 } }} />
        <Button
          color="inherit"
          // begins with the visible text: users of voice control say it to press the button
          aria-label={`${name} — Ir para Meu perfil`}
          onClick={openProfile}
          sx={{ display: { xs: 'none', sm: 'inline-flex' }, minWidth: 0, fontWeight: 500 }}
        >
          <Typography component="span" variant="inherit" noWrap>
            {name}
          </Typography>
        </Button>
        <PortalSwitcher />
        <Tooltip title="Meu perfil">
          <IconButton onClick={openProfile} sx={{ p: 0 }}>
            <AccountAvatar size={51} />
          </IconButton>
        </Tooltip>
        <ActionButton label="Sair" onClick={signOut}>
          <LogoutIcon />
        </ActionButton>
      </Toolbar>
    </AppBar>
  );
}
