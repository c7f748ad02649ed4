import { Button, type ButtonProps } from '@mui/material';

interface BusyButtonProps extends Omit<ButtonProps, 'sx'> {
  /** Label while the action is running. Without it, a spinner replaces the label. */
  busyText?: string;
}

export function BusyButton({ busyText, children, ...button }: BusyButtonProps) {
  if (!button.loading || !busyText) return <Button {...button}>{children}</Button>;
  return (
    <Button {...button} loadingPosition="start" sx={READABLE_WHILE_DISABLED}>
      {busyText}
    </Button>
  );
}

/** Keeps the text of a disabled button readable, as it says what is happening. */
const READABLE_WHILE_DISABLED = { '&.Mui-disabled': { color: 'text.secondary' } };
