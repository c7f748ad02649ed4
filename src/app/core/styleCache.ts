import createCache from '@emotion/cache';

export const styleCache = createCache({ key: 'css' });

/**
 * Removes `:invalid` from the styles of MUI's text fields, as it makes the browser restyle a field at every keystroke.
 * The rule only removes a shadow, so it may always apply.
 */
const insertStyles = styleCache.insert;
styleCache.insert = (selector, { styles, ...serialized }, ...place) =>
  insertStyles(selector, { ...serialized, styles: styles.replaceAll(':invalid', '') }, ...place);
