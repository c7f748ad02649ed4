/*
 * Renders the account card of one user: name, status, e-mail, phone, platform roles and dates. The
 * buttons between the fields open a dialog through `actions`, and the change itself happens from
 * there. Which buttons appear depends on three things: whether `actions` was passed, whether the
 * account is the reader's own, and which platform roles it holds. A blocked user also gets a
 * warning with the details of the block.
 */
import { Alert, AlertTitle, Button, Chip, Paper, Stack, Typography } from '@mui/material';
import type { GlobalIdentityDetail } from '../../../../client/records/people/globalIdentity';
import { formatCellValue, joinOrDash, textOrDash } from '../../../../text/cells';
import { CardField } from '../../../core/grid/cards/CardField';
import { useAuth } from '../../../core/session/authContext';
import { platformAccessChips } from '../identityChips';
import { PLATFORM_ROLES } from '../identityTexts';
import type { GlobalUserActions } from '../useGlobalUserActions';

interface GlobalUserAccountProps {
  identity: GlobalIdentityDetail;
  /**
   * Without it the card shows the same data but none of its buttons.
   */
  actions: GlobalUserActions | undefined;
}

/** Account data that all Portals share, with buttons to change it. */
export function GlobalUserAccount({ identity, actions }: GlobalUserAccountProps) {
  // `roles` decides more than the role buttons: the password reset is offered just for users with
  // at least one platform role.
  const { nome, ativo, papeis_globais: roles } = identity;
  // On their own account, owners get no button to block it or to reset its password. The buttons
  // for the e-mail and the roles stay. Without a session this is false.
  const isOwn = useAuth().session?.user.id === identity.id;
  return (
    <Paper variant="outlined" sx={{ p: 2 }}>
      <Stack spacing={1}>
        <Stack direction="row" spacing={1} sx={{ justifyContent: 'space-between', alignItems: 'flex-start' }}>
          <Typography component="h3" sx={{ fontWeight: 700, minWidth: 0, overflowWrap: 'anywhere' }}>
            {nome}
          </Typography>
          <Chip
            size="small"
            label={ativo ? 'Global ativo' : 'Global inativo'}
            color={ativo ? 'success' : 'default'}
          />
        </Stack>
        {actions && !isOwn && (
          <Button
            size="small"
            variant="outlined"
            color={ativo ? 'error' : 'success'}
            onClick={() => actions.openDialog({ to: ativo ? 'block' : 'unblock', identity })}
            sx={RIGHT_ALIGNED}
          >
            {ativo ? 'Bloquear na plataforma' : 'Desbloquear na plataforma'}
          </Button>
        )}
        <CardField label="E-mail global">{identity.email}</CardField>
        {actions && (
          <Button
            size="small"
            variant="outlined"
            sx={RIGHT_ALIGNED}
            onClick={() => actions.openDialog({ to: 'changeEmail', identity })}
          >
            Alterar e-mail global
          </Button>
        )}
        <CardField label="Telefone">{textOrDash(identity.telefone)}</CardField>
        <CardField label="Acessos da plataforma">{platformAccessChips(identity)}</CardField>
        {actions && (
          <Stack direction="row" useFlexGap spacing={1} sx={{ flexWrap: 'wrap', justifyContent: 'flex-end' }}>
            {PLATFORM_ROLES.map(({ role, label }) => {
              // One button per platform role, which either grants or removes it. With `roles` of
              // `['SUPORTE']`, the button for that role says "Remover" and is outlined in red,
              // while one for a role not held says "Conceder". Both pass just the identity and the
              // role to `openRoleDialog`, not the direction.
              const isHeld = roles.includes(role);
              return (
                <Button
                  key={role}
                  size="small"
                  variant={isHeld ? 'outlined' : 'contained'}
                  color={isHeld ? 'error' : 'primary'}
                  onClick={() => actions.openRoleDialog(identity, role)}
                >
                  {isHeld ? 'Remover' : 'Conceder'} acesso de {label}
                </Button>
              );
            })}
          </Stack>
        )}
        {actions && !isOwn && roles.length > 0 && (
          <Button
            size="small"
            variant="outlined"
            color="warning"
            onClick={() => actions.openDialog({ to: 'resetPassword', identity })}
            sx={RIGHT_ALIGNED}
          >
            Redefinir senha
          </Button>
        )}
        {!ativo && <BlockedUserAlert identity={identity} />}
        <CardField label="Último acesso">{formatCellValue(identity.ultimo_login_em, 'datetime')}</CardField>
        <CardField label="Criado em">{formatCellValue(identity.created_at, 'datetime')}</CardField>
        <CardField label="Atualizado em">{formatCellValue(identity.updated_at, 'datetime')}</CardField>
      </Stack>
    </Paper>
  );
}

/**
 * A column `Stack` stretches its children to full width; this keeps a button at its own width, on
 * the right. The component above may use the constant because it reads it while rendering, after
 * the module has loaded.
 */
const RIGHT_ALIGNED = { alignSelf: 'flex-end' };

/**
 * Rendered just for users whose `ativo` is false. The message part of an `Alert` is as wide as its
 * text by default, so `flex: 1` lets the fields use the full width. Name and e-mail of the person
 * who blocked the user are joined by ' - '.
 */
function BlockedUserAlert({ identity }: { identity: GlobalIdentityDetail }) {
  return (
    <Alert severity="warning" sx={{ '& .MuiAlert-message': { flex: 1 } }}>
      <AlertTitle>Usuário bloqueado na plataforma</AlertTitle>
      Este usuário não pode acessar nenhum portal enquanto estiver bloqueado na plataforma.
      <CardField label="Motivo do bloqueio">{textOrDash(identity.bloqueio_motivo)}</CardField>
      <CardField label="Bloqueado em">{formatCellValue(identity.bloqueio_em, 'datetime')}</CardField>
      <CardField label="Bloqueado por">
        {joinOrDash([identity.bloqueado_por_nome, identity.bloqueado_por_email], ' - ')}
      </CardField>
    </Alert>
  );
}
