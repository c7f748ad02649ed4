import { expect, test } from 'vitest';
import { stubBrowser } from '../../../../client/testBrowser';
import { readLegacyPreference } from '../../preferences/uiPreferences';

stubBrowser();
const { sidebarStateFrom } = await import('./sidebarState');

test.each([
  ['true', 'collapsed'],
  ['false', 'expanded'],
])('if an earlier version stored “%s”, the menu starts %s', (kept, state) => {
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
