import { Box, TableContainer } from '@mui/material';
import type { ReactNode, RefObject } from 'react';
import { LoadingOverlay } from '../../lists/LoadingOverlay';
import { TableTooltip } from './TableTooltip';
import { useHiddenColumns } from './useHiddenColumns';
import { useWindowWidth } from './useWindowWidth';

interface TableViewportProps {
  container: RefObject<HTMLDivElement | null>;
  /** How much of its left is taken by columns that don't scroll. */
  fixedWidth: number;
  isWaiting: boolean;
  maxHeight?: string;
  children: ReactNode;
}

/** The window through which a table is seen: it scrolls in both directions, and shows where there is more. */
export function TableViewport(props: TableViewportProps) {
  const { container, fixedWidth, isWaiting, maxHeight, children } = props;
  useWindowWidth(container);
  useHiddenColumns(container);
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
        // what the keyboard comes to must not lie under the headings, nor under the columns that stay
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

/** The headings stay in use while rows are on their way. */
const HEADER_HEIGHT = 38;

const CONTAINER = {
  containerType: 'inline-size',
  // on wide screens the page around it sets the limit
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
