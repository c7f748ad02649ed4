/** Keeps a signature's ground light in browsers that darken pages: its dark ink would be invisible on a dark ground. */
export const INK_ON_WHITE = { colorScheme: 'only light', forcedColorAdjust: 'none' } as const;
