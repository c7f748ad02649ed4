/**
 * What opens over a screen but leaves the top bar in reach starts below it. On a phone that bar reaches up under the one
 * with the clock.
 */
export const APP_BAR_HEIGHT = {
  xs: 'calc(56px + env(safe-area-inset-top))',
  sm: 'calc(64px + env(safe-area-inset-top))',
};

/** Of a wide window's height, what the top bar and its line take together with the screen's margins. */
export const FRAME_HEIGHT = '113px';

export const SIDEBAR_WIDTH = 248;
export const SIDEBAR_COLLAPSED_WIDTH = 72;
