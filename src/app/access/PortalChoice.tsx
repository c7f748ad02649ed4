/*
 * Draws the list of Portals to choose from in two forms, as cards in the sign-in layout and as a
 * full-width list for phones. Both take the same props and hold no choice of their own: a click
 * passes the Portal's id up, and the parent answers by setting the chosen id. While that id is not
 * null, the choice buttons are disabled and the matching entry shows progress; setting it back to
 * null makes the list usable again.
 */
import ArrowBackIcon from '@mui/icons-material/ArrowBack';
import BusinessIcon from '@mui/icons-material/Business';
import CheckIcon from '@mui/icons-material/Check';
import ChevronRightIcon from '@mui/icons-material/ChevronRight';
import {
  AppBar,
  Box,
  Button,
  Chip,
  CircularProgress,
  List,
  ListItem,
  ListItemButton,
  ListItemIcon,
  ListItemText,
  Paper,
  Stack,
  Typography,
} from '@mui/material';
import { useId } from 'react';
import type { PortalSummary } from '../../client/records/account';
import { formatCnpj } from '../../text/cnpj';
import { OptionCard } from '../core/widgets/lists/OptionCard';
import { FailureMessage } from './FailureMessage';
import { BrandLogo, SignInLayout } from './SignInLayout';

interface PortalChoiceProps {
  /**
   * Shown in the given order. The first entry gets the focus, so the order also decides what the
   * Enter key picks at first.
   */
  portals: PortalSummary[];
  /** Id of the Portal that is being entered. Meanwhile, no other Portal can be chosen. */
  chosenId: string | null;
  /**
   * Message of the last failed attempt, empty if there is none.
   */
  error: string;
  onChoose: (portalId: string) => void;
  /**
   * Stays usable while a Portal is being entered, unlike the choice buttons.
   */
  onBack: () => void;
}

/**
 * Splits the chosen id into two flags for each card. With Portals A and B and B chosen, both cards
 * are disabled but only B shows the loading state; with null, neither flag is set.
 */
export function PortalCards({ portals, chosenId, error, onChoose, onBack }: PortalChoiceProps) {
  return (
    <SignInLayout width={620}>
      <Stack spacing={3} useFlexGap>
        <BrandLogo />
        <Box sx={{ textAlign: 'center' }}>
          <Typography component="h1" variant="h5" sx={{ fontWeight: 700, mb: 1 }}>
            Escolha o Portal de trabalho
          </Typography>
          <Typography color="textSecondary">
            Cada Portal mantém sua operação, usuários e indicadores separados com segurança.
          </Typography>
        </Box>
        <FailureMessage text={error} isWaiting={chosenId !== null} />
        <Stack component="ul" spacing={1.5} sx={{ p: 0, m: 0 }}>
          {portals.map((portal, index) => (
            <PortalCard
              key={portal.empresa_id}
              portal={portal}
              isFirst={index === 0}
              isChosen={portal.empresa_id === chosenId}
              disabled={chosenId !== null}
              onChoose={() => onChoose(portal.empresa_id)}
            />
          ))}
        </Stack>
        <Button startIcon={<ArrowBackIcon />} onClick={onBack} sx={{ alignSelf: 'center' }}>
          Voltar ao login
        </Button>
      </Stack>
    </SignInLayout>
  );
}

interface PortalCardProps {
  portal: PortalSummary;
  isFirst: boolean;
  /**
   * Marks the one card whose Portal is being entered, whereas the flag below is set on the whole
   * list at once.
   */
  isChosen: boolean;
  disabled: boolean;
  onChoose: () => void;
}

/**
 * Shows one Portal with its own button. The name is a real label tied to that button, so clicking
 * the name acts like clicking the button, and does nothing while the button is disabled.
 */
function PortalCard({ portal, isFirst, isChosen, disabled, onChoose }: PortalCardProps) {
  // Generated per card, because several cards share the page and each label and description must
  // point at its own button.
  const buttonId = useId();
  // Since the button's spoken name is the same on each card, this id lets the Portal's name be
  // read as its description and tells the cards apart.
  const nameId = `${buttonId}-name`;
  return (
    <OptionCard
      icon={<BusinessIcon color="primary" />}
      button={{
        id: buttonId,
        // otherwise, screen readers would call the button by its `label`, which is the Portal's name
        'aria-label': 'Acessar Portal',
        'aria-describedby': nameId,
        autoFocus: isFirst,
        loading: isChosen,
        disabled,
        onClick: onChoose,
        children: 'Acessar Portal',
      }}
    >
      <Stack direction="row" spacing={1} useFlexGap sx={{ flexWrap: 'wrap', alignItems: 'center' }}>
        <Typography
          id={nameId}
          component="label"
          htmlFor={buttonId}
          variant="subtitle1"
          sx={{ fontWeight: 600, overflowWrap: 'anywhere', cursor: 'pointer' }}
        >
          {portal.nome}
        </Typography>
        {portal.principal && <Chip icon={<CheckIcon />} label="Principal" size="small" color="primary" />}
      </Stack>
      <Typography variant="body2" color="textSecondary">
        {formatCnpj(portal.cnpj)}
      </Typography>
    </OptionCard>
  );
}

/**
 * Here the whole row is the button, so there is no separate label or description as on the cards.
 * The arrow at the end of a row turns into a spinner when its id is the chosen one. Long names are
 * cut to one line, and the top bar leaves room for the device's status area.
 */
export function PhonePortalList({ portals, chosenId, error, onChoose, onBack }: PortalChoiceProps) {
  return (
    <Box sx={{ minHeight: '100dvh', bgcolor: 'background.default' }}>
      <AppBar position="sticky" elevation={0} sx={{ pt: 'env(safe-area-inset-top)' }}>
        <Button
          color="inherit"
          startIcon={<ArrowBackIcon />}
          onClick={onBack}
          sx={{ height: 54, px: 2, alignSelf: 'flex-start', fontSize: '1.0625rem' }}
        >
          Selecione seu Portal
        </Button>
      </AppBar>
      <Box component="main" sx={{ p: 2 }}>
        <FailureMessage text={error} isWaiting={chosenId !== null} sx={{ mb: 2 }} />
        <Paper variant="outlined" sx={{ overflow: 'hidden' }}>
          <List disablePadding>
            {portals.map(({ empresa_id, nome, cnpj }, index) => (
              <ListItem key={empresa_id} disablePadding divider>
                <ListItemButton
                  component="button"
                  autoFocus={index === 0}
                  disabled={chosenId !== null}
                  onClick={() => onChoose(empresa_id)}
                  sx={{ minHeight: 72 }}
                >
                  <ListItemIcon sx={{ minWidth: 44 }}>
                    <BusinessIcon color="primary" />
                  </ListItemIcon>
                  <ListItemText
                    primary={nome}
                    secondary={formatCnpj(cnpj)}
                    slotProps={{ primary: { noWrap: true } }}
                  />
                  {empresa_id === chosenId ? (
                    <CircularProgress size={22} />
                  ) : (
                    <ChevronRightIcon color="action" />
                  )}
                </ListItemButton>
              </ListItem>
            ))}
          </List>
        </Paper>
      </Box>
    </Box>
  );
}
