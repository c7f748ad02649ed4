import { Button, type ButtonProps, Tooltip } from '@mui/material';

interface AddButtonProps extends ButtonProps {
  /** Tooltip that says why nothing can be added; empty if the button works. */
  refusal: string;
}

/** Full width on phones, to be easy to press with gloves. */
export function AddButton({ refusal, disabled, ...button }: AddButtonProps) {
  return (
    <Tooltip title={refusal}>
      <span>
        <Button
          variant="outlined"
          size="large"
          disabled={disabled || refusal !== ''}
          sx={{ width: { xs: 1, sm: 'auto' } }}
          {...button}
        />
      </span>
    </Tooltip>
  );
}
