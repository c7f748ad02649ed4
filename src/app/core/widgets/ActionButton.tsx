import { IconButton, type IconButtonProps, Tooltip } from '@mui/material';

export interface ActionButtonProps extends Omit<IconButtonProps, 'aria-label' | 'title'> {
  /** What the button does: its tooltip and its accessible name. */
  label: string;
  /** A tooltip that says more than the name, such as how many filters are active. */
  tooltip?: string;
}

/** A button that is only an icon, with the words that everybody needs to use it. */
export function ActionButton({ label, tooltip = label, ...button }: ActionButtonProps) {
  return (
    <Tooltip title={tooltip}>
      {/* A disabled button tells nobody that the pointer is over it; the span does. The name is the button's. */}
      <span aria-label={undefined}>
        <IconButton aria-label={label} {...button} />
      </span>
    </Tooltip>
  );
}
