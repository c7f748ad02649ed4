import { Box, Button, DialogActions, DialogContent, Stack } from '@mui/material';
import { type FormEvent, type ReactNode, useRef } from 'react';
import { useProtectedExit } from '../../exit/useProtectedExit';
import { focusFormField } from '../forms/focusFormField';
import { useBusyAction } from '../useBusyAction';
import { BaseDialog } from './BaseDialog';
import { DialogTitleWithClose } from './DialogTitleWithClose';

interface EditorDialogProps {
  title: string;
  /** There are edits that leaving would lose: it asks first. */
  dirty: boolean;
  /** The fields, each in an element whose `data-form-field` holds its name. */
  children: ReactNode;
  /** Shows what must be corrected and names the first such field, to which people are taken. */
  validate: () => string | null;
  /** A returned promise keeps the dialog busy until it settles. */
  onSave: () => unknown;
  /** For any other work that the form has to wait for. */
  busy?: boolean;
  onClose: () => void;
}

/** The frame around every form in a dialog: saving once, correcting, and leaving without losing edits. */
export function EditorDialog(props: EditorDialogProps) {
  const { title, dirty, children, validate, onSave, onClose } = props;
  const saving = useBusyAction();
  const busy = saving.busy || props.busy === true;
  const exit = useProtectedExit({ enabled: dirty });
  const content = useRef<HTMLDivElement>(null);
  const leave = () => exit.requestExit(onClose);

  function submit(event: FormEvent) {
    event.preventDefault();
    const invalid = validate();
    if (invalid) requestAnimationFrame(() => focusFormField(content.current, invalid));
    else saving.run(onSave);
  }

  return (
    <>
      <BaseDialog open fullWidth maxWidth="sm" busy={busy} onClose={leave}>
        <Box component="form" noValidate onSubmit={submit} sx={{ display: 'contents' }}>
          <DialogTitleWithClose onClose={leave} disabled={busy}>
            {title}
          </DialogTitleWithClose>
          <DialogContent ref={content}>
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
