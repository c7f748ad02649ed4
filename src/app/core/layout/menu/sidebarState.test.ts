/*
 * Checks that the menu still honours the value that was stored under the older `localStorage` key.
 */
import { expect, test } from 'vitest';
import { stubBrowser } from '../../../../client/testBrowser';
import { readLegacyPreference } from '../../preferences/uiPreferences';

stubBrowser();
/**
 * Static imports run before any other statement, so this module is imported dynamically to load
 * after `stubBrowser` has set up the browser's globals.
 */
const { sidebarStateFrom } = await import('./sidebarState');

test.each([
  ['true', 'collapsed'],
  ['false', 'expanded'],
])('if a former app version has stored “collapsed: %s”, the menu starts %s', (kept, state) => {
  localStorage.setItem('tovalin-sidebar-collapsed', kept);
  const read = readLegacyPreference({
    context: {},
    screen: 'layout',
    preference: 'sidebar-collapsed',
    fallback: 'expanded',
    validate: sidebarStateFrom,
    legacyKeys: ['tovalin-sidebar-collapsed'],
  });
  expect(read).toBe(state);
});
