import { IconButton, type IconButtonProps, Tooltip } from '@mui/material';

export interface ActionButtonProps extends Omit<IconButtonProps, 'aria-label' | 'title'> {
  /** What the button does: its tooltip and its accessible name. */
  label: string;
  /** A tooltip that says more than the name, such as how many filters are active. */
  tooltip?: string;
}

/** An icon button with a tooltip and an accessible name. */
export function ActionButton({ label, tooltip = label, ...button }: ActionButtonProps) {
  return (
    // lets clicks through, as the tooltip may cover the next button
    <Tooltip title={tooltip} disableInteractive>
      {/* the tooltip needs the span, as a disabled button fires no events; only the button has a label */}
      <span aria-label={undefined}>
        <IconButton aria-label={label} {...button} />
      </span>
    </Tooltip>
  );
}
