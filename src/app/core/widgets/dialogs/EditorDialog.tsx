import {
  Box,
  Button,
  type ButtonProps,
  DialogActions,
  DialogContent,
  type DialogProps,
  Stack,
} from '@mui/material';
import { type ReactNode, useEffect, useRef } from 'react';
import { useProtectedExit } from '../../exit/useProtectedExit';
import { useIsPhone } from '../../layout/useIsPhone';
import { type FormSubmitOptions, useFormSubmit } from '../../saving/useFormSubmit';
import { BusyButton } from '../BusyButton';
import { focusFirstControl } from '../forms/focusFormField';
import { FieldsOfRecord, useUnreadTexts } from '../forms/unread/UnreadTexts';
import { BaseDialog } from './BaseDialog';
import { DialogTitleWithClose } from './DialogTitleWithClose';

interface EditorDialogProps extends FormSubmitOptions {
  title: ReactNode;
  /** The id of its title, where others look for it. */
  titleId?: string;
  /** There are edits that leaving would lose: it asks first. */
  dirty?: boolean;
  /** The fields, each in an element whose `data-form-field` holds its name. */
  children: ReactNode;
  /** Names the fields that show now, where a form has several sets of them: people begin each at its first field. */
  step?: string;
  /** For any other work that the form has to wait for. */
  busy?: boolean;
  /** Whether the present choice may be saved is being found out. People can go on choosing meanwhile. */
  checking?: boolean;
  /** A form wider than the usual one takes a phone's whole screen. */
  maxWidth?: DialogProps['maxWidth'];
  saveText?: string;
  /** What its button says while it saves. */
  busyText?: string;
  /** False until a grave change is confirmed by what is typed or chosen. */
  canSave?: boolean;
  /** Of the button that leaves, where nothing is given up by it. */
  closeText?: string;
  /** Of the button that saves, where it decides about something. */
  saveColor?: ButtonProps['color'];
  /** Only to be looked at: there is nothing to save. */
  readOnly?: boolean;
  /** What else can be done with the record, before the usual buttons. */
  actions?: ReactNode;
  onClose: () => void;
}

/** The frame around every form in a dialog: saving once, correcting, and leaving without losing edits. */
export function EditorDialog(props: EditorDialogProps) {
  const { title, dirty = false, children, maxWidth = 'sm', readOnly, actions, onClose } = props;
  const { saveText = 'Salvar', canSave = true, closeText = readOnly ? 'Fechar' : 'Cancelar' } = props;
  const form = useFormSubmit(props);
  const busy = form.busy || props.busy === true;
  const unread = useUnreadTexts();
  const exit = useProtectedExit({ enabled: dirty || unread.areThere, isSending: form.busy });
  const leave = () => exit.requestExit(onClose);
  const isPhone = useIsPhone();

  return (
    <>
      <BaseDialog
        open
        fullWidth
        maxWidth={maxWidth}
        fullScreen={isPhone && maxWidth !== 'sm'}
        busy={busy}
        aria-labelledby={props.titleId}
        onClose={leave}
        // what was typed has been sent
        onStopWaiting={() => exit.bypassAndRun(onClose)}
      >
        <Box
          component="form"
          noValidate
          onSubmit={(event) => (unread.correct() ? event.preventDefault() : form.submit(event))}
          sx={{ display: 'contents' }}
        >
          <DialogTitleWithClose onClose={leave} disabled={busy}>
            {title}
          </DialogTitleWithClose>
          <DialogContent>
            <Fields key={props.step} busy={busy}>
              <FieldsOfRecord unread={unread}>{children}</FieldsOfRecord>
            </Fields>
          </DialogContent>
          <DialogActions>
            {actions && (
              <Box inert={busy} sx={{ mr: 'auto', opacity: busy ? 0.6 : 1 }}>
                {actions}
              </Box>
            )}
            <Button onClick={leave} disabled={busy}>
              {closeText}
            </Button>
            {!readOnly && (
              <BusyButton
                type="submit"
                variant="contained"
                color={props.saveColor}
                disabled={!canSave}
                loading={busy || props.checking}
                busyText={busy ? props.busyText : undefined}
              >
                {saveText}
              </BusyButton>
            )}
          </DialogActions>
        </Box>
      </BaseDialog>
      {exit.dialog}
    </>
  );
}

/** People begin at the first field, also where it had to wait for the form's data. */
function Fields({ busy, children }: { busy: boolean; children: ReactNode }) {
  const fields = useRef<HTMLDivElement>(null);
  const hasBegun = useRef(false);
  useEffect(() => {
    if (busy || hasBegun.current || !fields.current) return;
    hasBegun.current = true;
    focusFirstControl(fields.current);
  }, [busy]);

  return (
    <Stack ref={fields} spacing={2} useFlexGap inert={busy} sx={{ opacity: busy ? 0.6 : 1 }}>
      {children}
    </Stack>
  );
}
