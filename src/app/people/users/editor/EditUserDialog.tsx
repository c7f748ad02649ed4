/*
 * Edits a portal user's account and shows the profiles, teams and access status around it. Only
 * the account fields and the switch for activation belong to the form that is saved; resetting the
 * password and inactivating have their own callbacks and dialogs. Which sections appear depends on
 * the saved user, the session and the viewer's permissions.
 */
import { Alert, AlertTitle, Box, Button, Chip, Typography } from '@mui/material';
import { useState } from 'react';
import type { UserSave } from '../../../../client/records/people/user';
import { useProtectedExitCoordinator } from '../../../core/exit/ProtectedExit';
import { useRecordForm } from '../../../core/saving/edits/useRecordForm';
import { useAuth } from '../../../core/session/authContext';
import { EditorDialog } from '../../../core/widgets/dialogs/EditorDialog';
import { SwitchWithHelp } from '../../../core/widgets/forms/fields/SwitchWithHelp';
import { PasswordResetDialog } from '../password/PasswordResetDialog';
import { BLOCKED_HERE_TEXT, getUserBlockDetailsWithAuthor, isBlockedOnPlatform } from '../portalUser';
import { AssignedProfiles } from './AssignedProfiles';
import { type EditedUser, userFormValues } from './editedUser';
import { UserAccountFields } from './UserAccountFields';
import { UserEditorSection } from './UserEditorSection';
import { UserTeamsSection } from './UserTeamsSection';
import { INCOMPLETE_USER, requiredUserFieldErrors } from './userLookup';

interface EditUserDialogProps {
  edited: EditedUser;
  onClose: () => void;
  onSave: (values: UserSave) => unknown;
  onResetPassword: (password: string) => Promise<unknown>;
  onInactivate: () => void;
}

export function EditUserDialog(props: EditUserDialogProps) {
  const { edited, onClose, onSave, onResetPassword, onInactivate } = props;
  // The profiles are only displayed: the form starts from the user alone, so saving doesn't send
  // them from here.
  const { user, profiles } = edited;
  const { session, hasPermission } = useAuth();
  const { requestProtectedExit } = useProtectedExitCoordinator();
  // The password dialog is rendered beside the editor and not instead of it, so entered values are
  // still there after it closes.
  const [isGivingPassword, setGivingPassword] = useState(false);
  // Taken from the saved user, not from the form. An active user gets a chip and a separate button
  // for inactivation, and an inactive one gets the switch, which therefore stays in place when it
  // is turned on.
  const isActive = user.portal_ativo;
  // A blocked user always gets the warning with the details of the block. If the user is also
  // inactive here, the switch is disabled and an error explains why.
  const blocked = isBlockedOnPlatform(user);
  const form = useRecordForm(userFormValues(user), requiredUserFieldErrors);

  // The callback for inactivation is passed to requestProtectedExit and not called directly,
  // because it replaces this editor with another dialog and edits not yet saved would be lost with
  // it. The password section is left out when the edited user is the one signed in.
  return (
    <>
      <EditorDialog
        title="Editar usuário do portal"
        {...form.editor(onSave)}
        incompleteText={INCOMPLETE_USER}
        onClose={onClose}
      >
        {blocked && (
          <Alert severity="warning">
            <AlertTitle>Usuário bloqueado na plataforma</AlertTitle>
            Este usuário pode estar ativo neste portal, mas não pode acessar o sistema enquanto estiver
            bloqueado na plataforma.
            {getUserBlockDetailsWithAuthor(user).map(([label, text]) => (
              <Box key={label} sx={{ overflowWrap: 'anywhere' }}>
                {label}: {text}
              </Box>
            ))}
          </Alert>
        )}
        <UserAccountFields form={form} />
        {user.id !== session?.user.id && (
          <UserEditorSection
            title="Acesso"
            text="Use esta ação apenas para redefinir a senha de acesso do usuário ao Tovalin."
          >
            <Button variant="outlined" onClick={() => setGivingPassword(true)}>
              Redefinir senha
            </Button>
          </UserEditorSection>
        )}
        <AssignedProfiles profiles={profiles} />
        <UserTeamsSection userId={user.id} />
        {blocked && !isActive && <Alert severity="error">{BLOCKED_HERE_TEXT}</Alert>}
        {isActive ? (
          <Typography component="div">
            Status neste Portal <Chip size="small" color="success" label="Ativo" />
          </Typography>
        ) : (
          <SwitchWithHelp {...form.flag('ativo')} label="Ativo no portal" disabled={blocked} />
        )}
        {isActive && hasPermission('USUARIOS_INATIVAR') && (
          <UserEditorSection
            title="Ação administrativa"
            text="Revise os vínculos operacionais antes de inativar este usuário."
          >
            <Button variant="outlined" color="error" onClick={() => requestProtectedExit(onInactivate)}>
              Inativar usuário...
            </Button>
          </UserEditorSection>
        )}
      </EditorDialog>
      {isGivingPassword && (
        <PasswordResetDialog
          name={user.nome}
          onClose={() => setGivingPassword(false)}
          onSave={onResetPassword}
        />
      )}
    </>
  );
}
