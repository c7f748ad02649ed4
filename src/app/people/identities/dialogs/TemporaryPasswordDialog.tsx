import ContentCopyIcon from '@mui/icons-material/ContentCopy';
import { Alert, Button, DialogActions, DialogContent, DialogTitle, Stack, TextField } from '@mui/material';
import type { TemporaryPassword } from '../../../../client/records/people/globalIdentity';
import { BaseDialog } from '../../../core/widgets/dialogs/BaseDialog';
import { showErrorNotice, showSuccessNotice } from '../../../core/widgets/notices/notice';
import { PersonBox } from '../../shared/PersonBox';

interface TemporaryPasswordDialogProps {
  password: TemporaryPassword;
  isNew: boolean;
  onClose: () => void;
}

/** The only place where a password that the server has made up can be read. */
export function TemporaryPasswordDialog({ password, isNew, onClose }: TemporaryPasswordDialogProps) {
  const { usuario, senha_temporaria: text } = password;

  async function copy() {
    try {
      await navigator.clipboard.writeText(text);
      showSuccessNotice('Senha temporária copiada.');
    } catch {
      showErrorNotice('Não foi possível copiar a senha temporária automaticamente.');
    }
  }

  return (
    <BaseDialog open fullWidth onClose={onClose}>
      <DialogTitle>Senha redefinida</DialogTitle>
      <DialogContent>
        <Stack spacing={2}>
          <Alert severity="success">
            {isNew ? 'Usuário criado' : 'Senha redefinida'}. Copie a senha temporária agora, pois ela não será
            exibida novamente.
          </Alert>
          <PersonBox person={usuario} />
          <TextField
            label="Senha temporária"
            value={text}
            // for whoever copies it by hand
            onFocus={({ target }) => target.select()}
            slotProps={{ input: { readOnly: true, sx: { fontFamily: 'monospace' } } }}
          />
        </Stack>
      </DialogContent>
      <DialogActions>
        <Button onClick={onClose}>Fechar</Button>
        <Button variant="contained" startIcon={<ContentCopyIcon />} onClick={copy}>
          Copiar senha
        </Button>
      </DialogActions>
    </BaseDialog>
  );
}
