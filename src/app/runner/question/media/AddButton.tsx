import { Button, type ButtonProps, Tooltip } from '@mui/material';

interface AddButtonProps extends ButtonProps {
  /** Why nothing can be added; empty while something can. */
  refusal: string;
}

/** As wide as a phone, for a thumb in a glove. */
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
