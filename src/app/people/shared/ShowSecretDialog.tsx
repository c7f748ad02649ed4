import { Button, DialogActions, DialogContent, DialogTitle, Stack, TextField } from '@mui/material';
import { type ReactNode, useEffect, useState } from 'react';
import { BaseDialog } from '../../core/widgets/dialogs/BaseDialog';
import { hideOutdatedNotice, showErrorNotice, showSuccessNotice } from '../../core/widgets/notices/notice';

interface ShowSecretDialogProps {
  title: string;
  /** Says whose secret it is, and what to do with it. */
  children: ReactNode;
  label: string;
  secret: string;
  copyText: string;
  /** Button text for 3 seconds after copying. Without it, `copiedNotice` is shown. */
  copiedText?: string;
  copiedNotice?: string;
  failedText: string;
  onClose: () => void;
}

const COPIED_MS = 3000;

/** Shows a password, or a link to set one, which can't be displayed again. */
export function ShowSecretDialog(props: ShowSecretDialogProps) {
  const { title, children, label, secret, copyText, copiedText, copiedNotice, failedText, onClose } = props;
  const [copiedAt, setCopiedAt] = useState(0);

  useEffect(() => {
    if (copiedAt === 0) return;
    const timer = setTimeout(setCopiedAt, COPIED_MS, 0);
    return () => clearTimeout(timer);
  }, [copiedAt]);

  async function copy() {
    try {
      await navigator.clipboard.writeText(secret);
      setCopiedAt(Date.now());
      if (copiedNotice) showSuccessNotice(copiedNotice);
      else hideOutdatedNotice();
    } catch {
      // the browser may deny access to the clipboard, and has none without HTTPS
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
            // selects the text for users who copy it by hand
            onFocus={({ target }) => target.select()}
            slotProps={{ htmlInput: { readOnly: true, style: { fontFamily: 'monospace' } } }}
          />
        </Stack>
      </DialogContent>
      <DialogActions>
        <Button onClick={onClose}>Fechar</Button>
        <Button variant="contained" aria-live="polite" onClick={copy}>
          {(copiedAt > 0 && copiedText) || copyText}
        </Button>
      </DialogActions>
    </BaseDialog>
  );
}
