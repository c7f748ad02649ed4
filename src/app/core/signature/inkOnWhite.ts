/** Keeps the background of a signature light in browsers that darken pages, where its dark ink would be invisible. */
export const INK_ON_WHITE = { colorScheme: 'only light', forcedColorAdjust: 'none' } as const;
