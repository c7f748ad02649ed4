import CheckIcon from '@mui/icons-material/Check';
import CloseIcon from '@mui/icons-material/Close';
import { Box, Button, DialogActions, type DialogProps, DialogTitle, Stack } from '@mui/material';
import type { ComponentProps, ReactNode } from 'react';
import { useIsNarrowScreen } from '../layout/useIsNarrowScreen';
import { useIsPhoneWidth } from '../layout/useIsPhoneWidth';
import { ActionButton } from '../widgets/ActionButton';
import { BusyButton } from '../widgets/BusyButton';
import { BaseDialog } from '../widgets/dialogs/BaseDialog';
import { GridPager } from './lists/GridPager';

interface ListDialogProps extends Pick<DialogProps, 'maxWidth'> {
  title: string;
  /** The button that confirms the selection. */
  confirmation: ConfirmationProps;
  /** Label of the close button. With it, the dialog's buttons are below the list; without it, beside the title. */
  closeText?: string;
  list: ComponentProps<typeof GridPager>['list'];
  /** Content above the pager. With `closeText`, it is beside the dialog's buttons instead. */
  footer?: ReactNode;
  /** While true, the dialog can't be closed and the selection can't be changed. */
  busy?: boolean;
  onClose: () => void;
  /** The list and its toolbar. */
  children: ReactNode;
}

/** Dialog to choose from a list. Fills the screen on phones. */
export function ListDialog(props: ListDialogProps) {
  const { title, confirmation, closeText, list, footer, busy, maxWidth = 'xl', onClose, children } = props;
  const isPhone = useIsPhoneWidth();
  return (
    <BaseDialog
      open
      fullWidth
      maxWidth={maxWidth}
      fullScreen={isPhone}
      busy={busy}
      onClose={onClose}
      slotProps={{ paper: { sx: isPhone ? undefined : PAPER } }}
    >
      {/* no text selection: otherwise a double click on a button would select the title */}
      <Stack direction="row" spacing={1} sx={{ alignItems: 'center', pr: 1.5, userSelect: 'none' }}>
        <DialogTitle noWrap sx={{ flex: 1, fontWeight: 700 }}>
          {title}
        </DialogTitle>
        {!closeText && (
          <>
            <ConfirmationButton {...confirmation} />
            <ActionButton label="Fechar" disabled={busy} onClick={onClose}>
              <CloseIcon />
            </ActionButton>
          </>
        )}
      </Stack>
      <Stack sx={LIST} inert={busy}>
        {children}
      </Stack>
      <Box sx={{ px: { xs: 0.5, sm: 2 } }} inert={busy}>
        {!closeText && footer}
        <GridPager list={list} compact />
      </Box>
      {closeText && (
        <DialogActions sx={{ flexWrap: 'wrap' }}>
          {footer}
          <Button disabled={busy} onClick={onClose}>
            {closeText}
          </Button>
          <ConfirmationButton {...confirmation} inWords />
        </DialogActions>
      )}
    </BaseDialog>
  );
}

const PAPER = { height: 'min(900px, calc(100dvh - 32px))', maxHeight: 'none', my: 2 };

/** On wide screens the table scrolls by itself; on narrow ones the cards scroll together with the toolbar. */
const LIST = {
  flex: 1,
  minHeight: 0,
  px: { xs: 1.5, sm: 3 },
  pt: 1,
  overflowY: { xs: 'auto', md: 'visible' },
};

interface ConfirmationProps {
  label: string;
  disabled?: boolean;
  loading?: boolean;
  /** Label while `loading`. */
  busyText?: string;
  onClick: () => void;
  /** Test id of the icon that replaces the label on narrow screens. */
  testId?: string;
}

function ConfirmationButton(props: ConfirmationProps & { inWords?: boolean }) {
  const { label, testId, busyText, inWords = false, ...button } = props;
  const isNarrow = useIsNarrowScreen();
  if (isNarrow && !inWords) {
    return (
      <ActionButton label={label} color="primary" {...button}>
        <CheckIcon data-testid={testId} />
      </ActionButton>
    );
  }
  return (
    <BusyButton variant="contained" busyText={busyText} {...button}>
      {label}
    </BusyButton>
  );
}
