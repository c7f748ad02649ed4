import { Box, type BoxProps } from '@mui/material';
import { WIDTH_LIMITS } from '../../columns/gridColumns';

export type GripHandlers = Pick<BoxProps, 'onPointerDown' | 'onKeyDown'>;

interface ResizeGripProps extends GripHandlers {
  label: string;
  width: number;
  leastWidth?: number;
}

/** The right edge of a heading. It is dragged, or moved with the arrow keys. */
export function ResizeGrip(props: ResizeGripProps) {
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
  // a finger on it drags the edge and not the table
  touchAction: 'none',
  borderRight: '2px solid transparent',
  '&:hover, &:active, &:focus-visible': { borderColor: 'primary.main' },
} as const;
