import { Box, GlobalStyles } from '@mui/material';
import type { PropsWithChildren } from 'react';
import { useElementHeight } from './useElementHeight';

interface StickyPanelProps {
  /** Distance in pixels from the top of the window, or from the phone's status bar. */
  top: number;
  /** Minimum height of the window in pixels: in lower ones the panel scrolls with the page. */
  minWindowHeight: number;
}

/** Panel that stays in view while the page scrolls, but covers neither the focused element nor the text cursor. */
export function StickyPanel({ top, minWindowHeight, children }: PropsWithChildren<StickyPanelProps>) {
  const [panel, height] = useElementHeight();
  // not in print, where it would cover text
  const highWindow = `@media screen and (min-height: ${minWindowHeight}px)`;
  const belowStatusBar = (distance: number) => `calc(${distance}px + env(safe-area-inset-top))`;
  return (
    <>
      <GlobalStyles
        styles={{ [highWindow]: { html: { scrollPaddingTop: belowStatusBar(top + height + 8) } } }}
      />
      <Box
        ref={panel}
        sx={{ zIndex: 'appBar', [highWindow]: { position: 'sticky', top: belowStatusBar(top) } }}
      >
        {children}
      </Box>
    </>
  );
}
