/*
 * Asks for a new password twice and hands it to `onSave`. `useRecordForm` holds the two values and
 * gets `validatePasswords` as its check, which also supplies the text on what is still incomplete.
 * Closing and the success notice follow only once saving has succeeded.
 */
import { Alert, TextField } from '@mui/material';
import { describePasswordPolicy, PasswordPolicyCheck } from '../../../../text/passwordPolicy';
import { useRecordForm } from '../../../core/saving/edits/useRecordForm';
import { EditorDialog } from '../../../core/widgets/dialogs/EditorDialog';
import { createSuccessMessageFormatter } from '../../../core/widgets/notices/actionName';
import { showSuccessNotice } from '../../../core/widgets/notices/notice';
import { useIsMounted } from '../../../core/widgets/useIsMounted';
import { usePasswordRequirements } from '../../shared/usePasswordRequirements';

interface PasswordResetDialogProps {
  /** Name of the user who gets the new password. */
  name: string;
  onClose: () => void;
  /**
   * Must reject if saving fails, as `save` otherwise closes the dialog and reports success.
   */
  onSave: (password: string) => Promise<unknown>;
}

/** Sets another user's password. The administrator must tell the user the new password. */
export function PasswordResetDialog({ name, onClose, onSave }: PasswordResetDialogProps) {
  const requirements = usePasswordRequirements('portal');
  const form = useRecordForm(EMPTY, validatePasswords);
  const isShown = useIsMounted();

  function validatePasswords({ nova_senha, confirmar_nova_senha }: typeof EMPTY): Partial<typeof EMPTY> {
    // Only the first fault is shown. The policy is checked before the repetition, so two equal
    // passwords that break it get the policy's message and not an empty result.
    const [fault] = PasswordPolicyCheck(nova_senha, requirements);
    if (fault) return { nova_senha: fault };
    return nova_senha === confirmar_nova_senha ? {} : { confirmar_nova_senha: 'As senhas não conferem.' };
  }

  async function save({ nova_senha }: { nova_senha: string }) {
    const named = createSuccessMessageFormatter();
    await onSave(nova_senha);
    // The dialog may be gone by the time the response arrives, and `onClose` must not run then.
    // The notice appears in either case, because the password has changed.
    if (isShown()) onClose();
    showSuccessNotice(named('Senha redefinida com sucesso.'));
  }

  return (
    <EditorDialog
      title="Redefinir senha"
      saveText="Redefinir senha"
      {...form.editor(save)}
      incompleteText={Object.values(validatePasswords(form.values))[0]}
      onClose={onClose}
    >
      <Alert severity="info">
        A senha atual de <span data-subject>{name}</span> deixará de valer em todos os portais, e as sessões
        abertas serão encerradas.
      </Alert>
      <TextField
        {...form.field('nova_senha', describePasswordPolicy(requirements))}
        {...PASSWORD}
        label="Nova senha"
      />
      <TextField {...form.field('confirmar_nova_senha')} {...PASSWORD} label="Confirmar nova senha" />
    </EditorDialog>
  );
}

/**
 * Also gives the form's values their type, so a field added here becomes known to the validation.
 */
const EMPTY = { nova_senha: '', confirmar_nova_senha: '' };

/**
 * `new-password` asks the browser not to fill in the administrator's own stored password.
 */
const PASSWORD = { type: 'password', autoComplete: 'new-password', required: true, fullWidth: true };
