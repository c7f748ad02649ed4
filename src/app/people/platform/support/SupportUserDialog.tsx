/*
 * Form for a new support user with a name, an e-mail and a temporary password. It starts from the
 * draft it is given and hands the current entries back on closing, so the caller can restore them
 * later.
 */
import { TextField } from '@mui/material';
import { describePasswordPolicy, PasswordPolicyCheck } from '../../../../text/passwordPolicy';
import { useRecordForm } from '../../../core/saving/edits/useRecordForm';
import { EditorDialog } from '../../../core/widgets/dialogs/EditorDialog';
import { usePasswordRequirements } from '../../shared/usePasswordRequirements';
import type { SupportDraft } from './useSupportUserActions';

interface SupportUserDialogProps {
  draft: SupportDraft;
  /** Receives the unsaved entries, to restore them when the dialog is opened again. */
  onClose: (draft: SupportDraft) => void;
  /**
   * Called with the entries as typed: the trimming in the rules below is only for the check.
   */
  onSave: (values: SupportDraft) => unknown;
}

export function SupportUserDialog({ draft, onClose, onSave }: SupportUserDialogProps) {
  const requirements = usePasswordRequirements('global');
  // Only the first problem is shown at a time. Without one the result is undefined, which marks
  // the field as valid, as in the other rules. The same text also serves as the dialog's
  // incompleteText.
  const findPasswordError = (password: string) => PasswordPolicyCheck(password, requirements)[0];
  // Blanks alone count as empty for the name and the e-mail.
  const form = useRecordForm(draft, ({ nome, email, senha }) => ({
    nome: nome.trim() ? undefined : 'Obrigatório',
    email: email.trim() ? undefined : 'Obrigatório',
    senha: findPasswordError(senha),
  }));
  return (
    <EditorDialog
      title="Novo usuário de Suporte"
      saveText="Criar Suporte"
      {...form.editor(onSave)}
      incompleteText={findPasswordError(form.values.senha)}
      // closing asks no confirmation, as the entries are kept
      dirty={false}
      onClose={() => onClose(form.values)}
    >
      <TextField {...form.field('nome')} fullWidth required label="Nome" autoComplete="off" />
      <TextField {...form.field('email')} fullWidth required type="email" label="E-mail" autoComplete="off" />
      <TextField
        {...form.field('senha', describePasswordPolicy(requirements))}
        fullWidth
        required
        type="password"
        label="Credencial temporária"
        autoComplete="new-password"
      />
    </EditorDialog>
  );
}
