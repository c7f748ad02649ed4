import { Box, type BoxProps } from '@mui/material';

export type GripHandlers = Pick<BoxProps, 'onPointerDown' | 'onKeyDown'>;

interface ResizeGripProps extends GripHandlers {
  label: string;
  width: number;
}

/** The right edge of a heading. It is dragged, or moved with the arrow keys. */
export function ResizeGrip({ label, width, ...handlers }: ResizeGripProps) {
  return (
    <Box
      role="separator"
      aria-orientation="vertical"
      aria-label={`Largura de ${label}`}
      aria-valuenow={width}
      aria-valuemin={60}
      aria-valuemax={600}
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
