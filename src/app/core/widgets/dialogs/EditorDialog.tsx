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
import { useIsPhoneWidth } from '../../layout/useIsPhoneWidth';
import { type FormSubmitOptions, useFormSubmit } from '../../saving/useFormSubmit';
import { BusyButton } from '../BusyButton';
import { focusFirstControl } from '../forms/focusFormField';
import { InvalidFieldsProvider, useInvalidFields } from '../forms/invalidFields/InvalidFields';
import { BaseDialog } from './BaseDialog';
import { DialogTitleWithClose } from './DialogTitleWithClose';

interface EditorDialogProps extends FormSubmitOptions {
  title: ReactNode;
  /** Id of the title element, if other code refers to it. */
  titleId?: string;
  /** Whether there are unsaved edits: the user is then asked before leaving. */
  dirty?: boolean;
  /** The fields, each in an element whose `data-form-field` holds its name. */
  children: ReactNode;
  /** Name of the visible step, in a form with several: the focus moves to the first field of each. */
  step?: string;
  /** Whether the form must wait for other work than its own save. */
  busy?: boolean;
  /** Whether the form is still checking if the current choice can be saved. The user can change it meanwhile. */
  checking?: boolean;
  /** Forms wider than `sm` fill the whole screen of a phone. */
  maxWidth?: DialogProps['maxWidth'];
  saveText?: string;
  /** Label of the save button during the save. */
  busyText?: string;
  /** False until the user has confirmed a serious change by typing or choosing something. */
  canSave?: boolean;
  /** Label of the button that closes the dialog, if that discards nothing. */
  closeText?: string;
  /** Colour of the save button, such as red for blocking a user. */
  saveColor?: ButtonProps['color'];
  /** Whether the form only shows the record, without a save button. */
  readOnly?: boolean;
  /** Other actions for the record, before the usual buttons. */
  actions?: ReactNode;
  onClose: () => void;
}

/** The dialog around a form: validates it, saves it once, and asks before edits are lost. */
export function EditorDialog(props: EditorDialogProps) {
  const { title, dirty = false, children, maxWidth = 'sm', readOnly, actions, onClose } = props;
  const { saveText = 'Salvar', canSave = true, closeText = readOnly ? 'Fechar' : 'Cancelar' } = props;
  const form = useFormSubmit(props);
  const busy = form.busy || props.busy === true;
  const invalidFields = useInvalidFields();
  const exit = useProtectedExit({ enabled: dirty || invalidFields.exist, isSending: form.busy });
  const leave = () => exit.requestExit(onClose);
  const isPhone = useIsPhoneWidth();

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
        // the edits have been sent, so the user needn't be asked
        onStopWaiting={() => exit.bypassAndRun(onClose)}
      >
        <Box
          component="form"
          noValidate
          onSubmit={(event) => (invalidFields.focusFirst() ? event.preventDefault() : form.submit(event))}
          sx={{ display: 'contents' }}
        >
          <DialogTitleWithClose onClose={leave} disabled={busy}>
            {title}
          </DialogTitleWithClose>
          <DialogContent>
            <AutoFocusedFields key={props.step} busy={busy}>
              <InvalidFieldsProvider invalidFields={invalidFields}>{children}</InvalidFieldsProvider>
            </AutoFocusedFields>
          </DialogContent>
          {/* a gap, as the usual margins would follow the order of the Tab key */}
          <DialogActions disableSpacing sx={{ gap: 1 }}>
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
            {actions && (
              // last for the Tab key: if the last field is disabled, a space in the text for it would press this button
              <Box inert={busy} sx={{ order: -1, mr: 'auto', opacity: busy ? 0.6 : 1 }}>
                {actions}
              </Box>
            )}
          </DialogActions>
        </Box>
      </BaseDialog>
      {exit.dialog}
    </>
  );
}

/** Moves the focus to the first field, as soon as the form has loaded its data. */
function AutoFocusedFields({ busy, children }: { busy: boolean; children: ReactNode }) {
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
