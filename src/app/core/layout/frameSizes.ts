/** What opens over a screen but leaves the top bar in reach starts below it. */
export const APP_BAR_HEIGHT = { xs: '56px', sm: '64px' };

/** Of a wide window's height, what the top bar and its line take together with the screen's margins. */
export const FRAME_HEIGHT = '113px';

export const SIDEBAR_WIDTH = 248;
export const SIDEBAR_COLLAPSED_WIDTH = 72;
