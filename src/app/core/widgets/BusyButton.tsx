import { Button, type ButtonProps } from '@mui/material';

interface BusyButtonProps extends Omit<ButtonProps, 'sx'> {
  /** What it says while its work is on its way. Without it, a wheel hides the label. */
  busyText?: string;
}

export function BusyButton({ busyText, children, ...button }: BusyButtonProps) {
  if (!button.loading || !busyText) return <Button {...button}>{children}</Button>;
  return (
    <Button {...button} loadingPosition="start" sx={READABLE}>
      {busyText}
    </Button>
  );
}

/** It can't be pressed, but unlike others of which that is true it has something to say. */
const READABLE = { '&.Mui-disabled': { color: 'text.secondary' } };
