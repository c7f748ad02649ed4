/*
 * Collects a new e-mail address, a reason and a typed confirmation word for a user. The address
 * shown as current plays a part throughout: the new one is checked against it, the confirmation
 * text names it, and it goes to `onSave` together with the values. The rules for a valid change
 * are in `emailChange`.
 */
import { Alert, TextField, Typography } from '@mui/material';
import { useQuery } from '@tanstack/react-query';
import type { GlobalIdentity } from '../../../../client/records/people/globalIdentity';
import { useRecordForm } from '../../../core/saving/edits/useRecordForm';
import { EditorDialog } from '../../../core/widgets/dialogs/EditorDialog';
import { globalUserQuery } from '../globalUserQuery';
import {
  EMAIL_CHANGE_WORD,
  type EmailChange,
  isNewEmail,
  isValidEmailChange,
  MAX_EMAIL_LENGTH,
  MAX_REASON_LENGTH,
  normaliseEmail,
} from './emailChange';

interface EmailChangeDialogProps {
  identity: GlobalIdentity;
  onClose: () => void;
  /** `present` is the address shown as current. If it is outdated, the server refuses the change. */
  onSave: (values: EmailChange, present: string) => unknown;
}

export function EmailChangeDialog({ identity, onClose, onSave }: EmailChangeDialogProps) {
  // loads the current address, as the server would refuse every retry with an outdated one
  const { data } = useQuery(globalUserQuery(identity.id));
  // Starts with the values of the passed identity and switches to the loaded ones when they
  // arrive. Name and address come from the same object, so they cannot be from different states.
  const { nome, email: present } = data ?? identity;
  // The current address is not among the form values, so a newer one from the query leaves what
  // was typed untouched; just the checks and texts that use it change.
  const form = useRecordForm<EmailChange>({ email: '', motivo: '', confirmacao: '' });
  const { email } = form.values;
  // An empty field shows no error, as the dialog opens with one. The save button depends on the
  // separate check of the whole change, so it does not rely on this flag.
  const isUnusable = email !== '' && !isNewEmail(email, present);
  return (
    <EditorDialog
      title="Alterar e-mail global"
      saveText="Alterar e-mail"
      canSave={isValidEmailChange(form.values, present)}
      {...form.editor((values) => onSave(values, present))}
      onClose={onClose}
    >
      <Typography data-subject sx={{ fontWeight: 700 }}>
        {nome}
      </Typography>
      <TextField disabled label="E-mail atual" value={present} />
      <TextField
        {...form.field('email', isUnusable ? 'Informe um e-mail válido, diferente do atual.' : undefined)}
        required
        type="email"
        label="Novo e-mail"
        autoComplete="off"
        slotProps={{ htmlInput: { maxLength: MAX_EMAIL_LENGTH } }}
      />
      <Alert severity="warning">
        A alteração vale para todos os Portais vinculados. O e-mail anterior deixará de autenticar esta conta.
        A senha, os acessos, as sessões abertas e os dados offline serão preservados. Links de definição de
        senha e tokens de seleção de Portal e recuperação de sessão anteriores serão invalidados.
      </Alert>
      <TextField
        {...form.field('motivo')}
        required
        multiline
        minRows={2}
        label="Motivo da alteração"
        slotProps={{ htmlInput: { maxLength: MAX_REASON_LENGTH } }}
      />
      <Typography sx={{ overflowWrap: 'anywhere' }}>
        Confirme a troca de <strong>{present}</strong> para{' '}
        <strong>{normaliseEmail(email) || 'o novo e-mail'}</strong> digitando {EMAIL_CHANGE_WORD}.
      </Typography>
      <TextField {...form.field('confirmacao')} required label="Confirmação" autoComplete="off" />
    </EditorDialog>
  );
}
