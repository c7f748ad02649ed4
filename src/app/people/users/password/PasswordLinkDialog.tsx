import { Alert, Button, DialogActions, DialogContent, Stack, TextField } from '@mui/material';
import { useEffect, useState } from 'react';
import { BaseDialog } from '../../../core/widgets/dialogs/BaseDialog';
import { DialogTitleWithClose } from '../../../core/widgets/dialogs/DialogTitleWithClose';
import { showErrorNotice } from '../../../core/widgets/notices/notice';
import type { SentLink } from '../useUserChanges';

const COPIED_MS = 3000;

/** The link by which somebody chooses their own password: administrators never know it. */
export function PasswordLinkDialog({ user, address, onClose }: SentLink & { onClose: () => void }) {
  const [isCopied, setCopied] = useState(false);
  useEffect(() => {
    if (!isCopied) return;
    const timer = setTimeout(() => setCopied(false), COPIED_MS);
    return () => clearTimeout(timer);
  }, [isCopied]);

  async function copy() {
    try {
      await navigator.clipboard.writeText(address);
      setCopied(true);
    } catch {
      // the browser may forbid it, or have no clipboard without https
      showErrorNotice('Não foi possível copiar o link automaticamente.');
    }
  }

  const isFirst = user.senha_configurada === false;
  return (
    <BaseDialog open fullWidth maxWidth="sm" onClose={onClose}>
      <DialogTitleWithClose onClose={onClose}>
        {isFirst ? 'Link de definição de primeira senha' : 'Link de redefinição de senha'}
      </DialogTitleWithClose>
      <DialogContent>
        <Stack spacing={2.5}>
          <Alert severity="info">
            Copie e envie o link abaixo para <strong>{user.nome}</strong> ({user.email}) para que ele possa
            definir sua {isFirst ? 'primeira' : 'nova'} senha. O link vale uma única vez e por tempo limitado;
            os gerados antes deixaram de funcionar.
          </Alert>
          <TextField
            fullWidth
            multiline
            label="Link de definição de senha"
            value={address}
            onFocus={({ target }) => target.select()}
            slotProps={{ htmlInput: { readOnly: true } }}
          />
        </Stack>
      </DialogContent>
      <DialogActions>
        <Button onClick={onClose}>Fechar</Button>
        <Button variant="contained" onClick={copy}>
          {isCopied ? 'Link copiado!' : 'Copiar link'}
        </Button>
      </DialogActions>
    </BaseDialog>
  );
}
