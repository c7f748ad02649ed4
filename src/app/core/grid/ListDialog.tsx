import CheckIcon from '@mui/icons-material/Check';
import CloseIcon from '@mui/icons-material/Close';
import { Box, Button, DialogActions, type DialogProps, DialogTitle, Stack } from '@mui/material';
import type { ComponentProps, ReactNode } from 'react';
import { useIsNarrow } from '../layout/useIsNarrow';
import { useIsPhone } from '../layout/useIsPhone';
import { ActionButton } from '../widgets/ActionButton';
import { BusyButton } from '../widgets/BusyButton';
import { BaseDialog } from '../widgets/dialogs/BaseDialog';
import { GridPager } from './lists/GridPager';

interface ListDialogProps extends Pick<DialogProps, 'maxWidth'> {
  title: string;
  /** What ends the choice. */
  confirmation: ConfirmationProps;
  /**
   * Of the button that leaves. Given where both buttons stand in words below the list; otherwise they are beside the
   * title, and only icons where room is scarce.
   */
  closeText?: string;
  list: ComponentProps<typeof GridPager>['list'];
  /** Above the pages of the list or, where the buttons are below them, beside these. */
  footer?: ReactNode;
  /** Nothing closes it meanwhile, nor changes what was chosen. */
  busy?: boolean;
  onClose: () => void;
  /** The list and its toolbar. */
  children: ReactNode;
}

/** A list to choose from, over the page that needs the choice. On a phone it takes the whole screen. */
export function ListDialog(props: ListDialogProps) {
  const { title, confirmation, closeText, list, footer, busy, maxWidth = 'xl', onClose, children } = props;
  const isPhone = useIsPhone();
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
      {/* a double click on the button would select the title beside it */}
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

/** A table scrolls by itself; cards scroll with what stands above them. */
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
  /** What the button says meanwhile. */
  busyText?: string;
  onClick: () => void;
  /** Of the icon. */
  testId?: string;
}

function ConfirmationButton(props: ConfirmationProps & { inWords?: boolean }) {
  const { label, testId, busyText, inWords = false, ...button } = props;
  const isNarrow = useIsNarrow();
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
