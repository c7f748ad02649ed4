import type { PortalVocabulary } from '../../../../client/records/portal';
import { MENU_PAGE_NAMES, MENU_PAGES, type MenuPageName, menuPageLabel } from '../../routes/menuPages';
import type { Access } from '../../session/access/access';
import { isInBottomNavigation } from './bottomNavigation';

export interface NavigationEntry {
  page: MenuPageName;
  path: string;
  label: string;
}

export interface MenuGroup {
  caption: string | null;
  entries: NavigationEntry[];
}

const HEADINGS = new Set(MENU_PAGE_NAMES.map((page) => MENU_PAGES[page].heading));

/**
 * Returns the pages that the user may open, by heading. A narrow screen's menu omits those of the bottom navigation.
 */
export function listMenuGroups(access: Access, vocabulary: PortalVocabulary, isWide: boolean): MenuGroup[] {
  const offered = MENU_PAGE_NAMES.filter(
    (page) => MENU_PAGES[page].mayOpen(access) && (isWide || !isInBottomNavigation(page, access)),
  );
  const groups = [...HEADINGS].map((heading) => ({
    caption: heading ?? (isWide ? null : 'Web Administrativa'),
    entries: offered
      .filter((page) => MENU_PAGES[page].heading === heading)
      .map((page) => ({ page, path: MENU_PAGES[page].path, label: menuPageLabel(page, vocabulary) })),
  }));
  return groups.filter(({ entries }) => entries.length > 0);
}

/** Returns the menu entry that the current page belongs to: the most specific one, if several match. */
export function selectedMenuPath(groups: MenuGroup[], currentPath: string): string | undefined {
  return groups
    .flatMap(({ entries }) => entries.map(({ path }) => path))
    .filter((path) => currentPath === path || currentPath.startsWith(`${path}/`))
    .sort((a, b) => b.length - a.length)[0];
}
