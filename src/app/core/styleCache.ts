import createCache from '@emotion/cache';

export const styleCache = createCache({ key: 'css' });

/**
 * The kit's fields have a rule for when they are invalid, because of which the browser styles a field anew at every key.
 * All that it does is to take a shadow away, which it may as well do always.
 */
const insert = styleCache.insert;
styleCache.insert = (selector, { styles, ...serialized }, ...place) =>
  insert(selector, { ...serialized, styles: styles.replaceAll(':invalid', '') }, ...place);
