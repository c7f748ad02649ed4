import CheckIcon from '@mui/icons-material/Check';
import CloseIcon from '@mui/icons-material/Close';
import { Box, Button, type DialogProps, DialogTitle, Stack } from '@mui/material';
import type { ComponentProps, ReactNode } from 'react';
import { useIsNarrow } from '../layout/useIsNarrow';
import { useIsPhone } from '../layout/useIsPhone';
import { ActionButton } from '../widgets/ActionButton';
import { BaseDialog } from '../widgets/dialogs/BaseDialog';
import { GridPager } from './lists/GridPager';

interface ListDialogProps extends Pick<DialogProps, 'maxWidth'> {
  title: string;
  /** What ends the choice. Where room is scarce, its button is only an icon. */
  confirmation?: ConfirmationProps;
  list: ComponentProps<typeof GridPager>['list'];
  /** Above the pages of the list. */
  footer?: ReactNode;
  /** Nothing closes it meanwhile, nor changes what was chosen. */
  busy?: boolean;
  onClose: () => void;
  /** The list and its toolbar. */
  children: ReactNode;
}

/** A list to choose from, over the page that needs the choice. On a phone it takes the whole screen. */
export function ListDialog(props: ListDialogProps) {
  const { title, confirmation, list, footer, busy, maxWidth = 'xl', onClose, children } = props;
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
        {confirmation && <ConfirmationButton {...confirmation} />}
        <ActionButton label="Fechar" disabled={busy} onClick={onClose}>
          <CloseIcon />
        </ActionButton>
      </Stack>
      <Stack sx={LIST} inert={busy}>
        {children}
      </Stack>
      <Box sx={{ px: { xs: 0.5, sm: 2 } }} inert={busy}>
        {footer}
        <GridPager list={list} compact />
      </Box>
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
  onClick: () => void;
  /** Of the icon. */
  testId?: string;
}

function ConfirmationButton({ label, testId, ...button }: ConfirmationProps) {
  const isNarrow = useIsNarrow();
  if (!isNarrow) {
    return (
      <Button variant="contained" {...button}>
        {label}
      </Button>
    );
  }
  return (
    <ActionButton label={label} color="primary" {...button}>
      <CheckIcon data-testid={testId} />
    </ActionButton>
  );
}
