import { Button, DialogActions, DialogContent, DialogTitle, Stack, TextField } from '@mui/material';
import type { ReactNode } from 'react';
import { BaseDialog } from '../../core/widgets/dialogs/BaseDialog';
import { showErrorNotice, showSuccessNotice } from '../../core/widgets/notices/notice';

interface SecretDialogProps {
  title: string;
  /** Whose secret it is, and what to do with it. */
  children: ReactNode;
  label: string;
  secret: string;
  copyText: string;
  copiedText: string;
  failedText: string;
  onClose: () => void;
}

/** The only place where something can be read that lets somebody in. */
export function SecretDialog(props: SecretDialogProps) {
  const { title, children, label, secret, copyText, copiedText, failedText, onClose } = props;

  async function copy() {
    try {
      await navigator.clipboard.writeText(secret);
      showSuccessNotice(copiedText);
    } catch {
      // the browser may forbid it, or have no clipboard without https
      showErrorNotice(`${failedText} Selecione o texto acima e copie-o.`);
    }
  }

  return (
    <BaseDialog open fullWidth onClose={onClose}>
      <DialogTitle>{title}</DialogTitle>
      <DialogContent>
        <Stack spacing={2}>
          {children}
          <TextField
            fullWidth
            multiline
            label={label}
            value={secret}
            // for whoever copies it by hand
            onFocus={({ target }) => target.select()}
            slotProps={{ htmlInput: { readOnly: true, style: { fontFamily: 'monospace' } } }}
          />
        </Stack>
      </DialogContent>
      <DialogActions>
        <Button onClick={onClose}>Fechar</Button>
        <Button variant="contained" onClick={copy}>
          {copyText}
        </Button>
      </DialogActions>
    </BaseDialog>
  );
}
