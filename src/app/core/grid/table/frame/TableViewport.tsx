import { Box, TableContainer } from '@mui/material';
import type { ReactNode, RefObject } from 'react';
import { LoadingOverlay } from '../../lists/LoadingOverlay';
import { TableTooltip } from './TableTooltip';
import { useScrollShadows } from './useScrollShadows';
import { useTableViewportWidth } from './useTableViewportWidth';

interface TableViewportProps {
  container: RefObject<HTMLDivElement | null>;
  /** Width in pixels of the fixed columns on the left. */
  fixedWidth: number;
  isWaiting: boolean;
  maxHeight?: string;
  children: ReactNode;
}

/** Scrollable container of a table, with a shadow on each side where more columns follow. */
export function TableViewport(props: TableViewportProps) {
  const { container, fixedWidth, isWaiting, maxHeight, children } = props;
  useTableViewportWidth(container);
  useScrollShadows(container);
  return (
    <Box
      sx={{
        ...SHADOWS,
        '&::before': { ...SHADOW, left: fixedWidth, transform: 'scaleX(-1)' },
      }}
    >
      <TableContainer
        ref={container}
        tabIndex={-1}
        aria-busy={isWaiting}
        // keeps focused elements from being hidden behind the header or the fixed columns
        style={{ maxHeight, scrollPaddingTop: HEADER_HEIGHT, scrollPaddingLeft: fixedWidth }}
        sx={CONTAINER}
      >
        {children}
      </TableContainer>
      <TableTooltip container={container} />
      <LoadingOverlay isWaiting={isWaiting} top={HEADER_HEIGHT} />
    </Box>
  );
}

/** Pixels at the top that the loading overlay leaves free, so that the table's header stays usable. */
const HEADER_HEIGHT = 38;

const CONTAINER = {
  containerType: 'inline-size',
  // on wide screens, the page limits the height
  maxHeight: { xs: '70dvh', md: '100%' },
  bgcolor: 'background.paper',
  border: 1,
  borderColor: 'divider',
  borderRadius: 1,
};

const SHADOW = {
  content: '""',
  position: 'absolute',
  insetBlock: 0,
  width: 12,
  zIndex: 4,
  pointerEvents: 'none',
  opacity: 0,
  transition: 'opacity 150ms',
  background: 'linear-gradient(to left, rgb(0 0 0 / 0.18), transparent)',
};

const SHADOWS = {
  position: 'relative',
  display: 'flex',
  flexDirection: 'column',
  minHeight: 0,
  '&::after': { ...SHADOW, right: 0 },
  '&[data-more-left]::before, &[data-more-right]::after': { opacity: 1 },
};
