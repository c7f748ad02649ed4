import { Box, Button, DialogActions, DialogContent, Stack } from '@mui/material';
import type { ReactNode } from 'react';
import { useProtectedExit } from '../../exit/useProtectedExit';
import { type FormSubmitOptions, useFormSubmit } from '../forms/useFormSubmit';
import { BaseDialog } from './BaseDialog';
import { DialogTitleWithClose } from './DialogTitleWithClose';

interface EditorDialogProps extends FormSubmitOptions {
  title: string;
  /** There are edits that leaving would lose: it asks first. */
  dirty: boolean;
  /** The fields, each in an element whose `data-form-field` holds its name. */
  children: ReactNode;
  /** For any other work that the form has to wait for. */
  busy?: boolean;
  onClose: () => void;
}

/** The frame around every form in a dialog: saving once, correcting, and leaving without losing edits. */
export function EditorDialog(props: EditorDialogProps) {
  const { title, dirty, children, validate, onSave, onClose } = props;
  const form = useFormSubmit({ validate, onSave });
  const busy = form.busy || props.busy === true;
  const exit = useProtectedExit({ enabled: dirty });
  const leave = () => exit.requestExit(onClose);

  return (
    <>
      <BaseDialog open fullWidth maxWidth="sm" busy={busy} onClose={leave}>
        <Box component="form" noValidate onSubmit={form.submit} sx={{ display: 'contents' }}>
          <DialogTitleWithClose onClose={leave} disabled={busy}>
            {title}
          </DialogTitleWithClose>
          <DialogContent>
            <Stack spacing={2} inert={busy} sx={{ opacity: busy ? 0.6 : 1 }}>
              {children}
            </Stack>
          </DialogContent>
          <DialogActions>
            <Button onClick={leave} disabled={busy}>
              Cancelar
            </Button>
            <Button type="submit" variant="contained" loading={busy}>
              Salvar
            </Button>
          </DialogActions>
        </Box>
      </BaseDialog>
      {exit.dialog}
    </>
  );
}
