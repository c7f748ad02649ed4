/*
 * Presents a generated password with a button to copy it, next to the user it belongs to. Both
 * come from the same TemporaryPassword record, and ShowSecretDialog does the displaying and
 * copying. Meanwhile a guard on leaving is switched on.
 */
import { Alert } from '@mui/material';
import type { TemporaryPassword } from '../../../../client/records/people/globalIdentity';
import { ShowSecretDialog } from '../../shared/ShowSecretDialog';
import { UserPanel } from '../../shared/UserPanel';
import { useUncopiedPasswordWarning } from './useUncopiedPasswordWarning';

interface TemporaryPasswordDialogProps {
  password: TemporaryPassword;
  isNew: boolean;
  onClose: () => void;
}

/** Shows a password that the server has generated. It can't be displayed again later. */
export function TemporaryPasswordDialog({ password, isNew, onClose }: TemporaryPasswordDialogProps) {
  // The constant true keeps the guard enabled on every render of this dialog, so the parent should
  // mount it only while there is a password to show.
  useUncopiedPasswordWarning(true);
  return (
    <ShowSecretDialog
      title="Senha redefinida"
      label="Senha temporária"
      secret={password.senha_temporaria}
      copyText="Copiar senha"
      copiedNotice="Senha temporária copiada."
      failedText="Não foi possível copiar a senha temporária automaticamente."
      onClose={onClose}
    >
      <Alert severity="success">
        {isNew ? 'Usuário criado' : 'Senha redefinida'}. Copie a senha temporária agora, pois ela não será
        exibida novamente.
      </Alert>
      <UserPanel person={password.usuario} />
    </ShowSecretDialog>
  );
}
