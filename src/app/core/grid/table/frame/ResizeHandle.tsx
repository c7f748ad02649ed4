import { Box, type BoxProps } from '@mui/material';
import { WIDTH_LIMITS } from '../../columns/gridColumns';

export type ResizeHandlers = Pick<BoxProps, 'onPointerDown' | 'onKeyDown'>;

interface ResizeHandleProps extends ResizeHandlers {
  label: string;
  width: number;
  leastWidth?: number;
}

/** Right edge of a heading, to resize the column by dragging or with the arrow keys. */
export function ResizeHandle(props: ResizeHandleProps) {
  const { label, width, leastWidth = WIDTH_LIMITS.min, ...handlers } = props;
  return (
    <Box
      role="separator"
      aria-orientation="vertical"
      aria-label={`Largura de ${label}`}
      aria-valuenow={width}
      aria-valuemin={leastWidth}
      aria-valuemax={WIDTH_LIMITS.max}
      tabIndex={0}
      {...handlers}
      sx={GRIP}
    />
  );
}

const GRIP = {
  position: 'absolute',
  insetBlock: 0,
  right: 0,
  width: 8,
  cursor: 'col-resize',
  // a touch drags the edge instead of scrolling the table
  touchAction: 'none',
  borderRight: '2px solid transparent',
  '&:hover, &:active, &:focus-visible': { borderColor: 'primary.main' },
} as const;
