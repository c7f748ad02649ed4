import { Button, type ButtonProps, Tooltip } from '@mui/material';

interface AddFileButtonProps extends ButtonProps {
  /** Tooltip that says why nothing can be added; empty if the button works. */
  refusal: string;
}

/** Full width on phones, to be easy to press with gloves. */
export function AddFileButton({ refusal, disabled, ...button }: AddFileButtonProps) {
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
