/**
 * Height of the top bar, which on phones extends behind the status bar. Overlays that leave the bar usable start below
 * it.
 */
export const APP_BAR_HEIGHT = {
  xs: 'calc(56px + env(safe-area-inset-top))',
  sm: 'calc(64px + env(safe-area-inset-top))',
};

/** Height of the top bar, its border and the screen's margins together, in a wide window. */
export const FRAME_HEIGHT = '113px';

export const SIDEBAR_WIDTH = 248;
export const SIDEBAR_COLLAPSED_WIDTH = 72;
