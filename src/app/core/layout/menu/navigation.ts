import type { PortalVocabulary } from '../../../../client/records/portal';
import { PLACE_NAMES, PLACES, type PlaceName, placeLabel } from '../../routes/places';
import type { Access } from '../../session/access/access';
import { isInBottomNavigation } from './bottomNavigation';

export interface NavigationEntry {
  place: PlaceName;
  path: string;
  label: string;
}

export interface MenuGroup {
  caption: string | null;
  entries: NavigationEntry[];
}

const HEADINGS = new Set(PLACE_NAMES.map((place) => PLACES[place].heading));

/**
 * Returns the pages that the user may open, by heading. A narrow screen's menu omits those of the bottom navigation.
 */
export function menuGroups(access: Access, vocabulary: PortalVocabulary, isWide: boolean): MenuGroup[] {
  const offered = PLACE_NAMES.filter(
    (place) => PLACES[place].mayOpen(access) && (isWide || !isInBottomNavigation(place, access)),
  );
  const groups = [...HEADINGS].map((heading) => ({
    caption: heading ?? (isWide ? null : 'Web Administrativa'),
    entries: offered
      .filter((place) => PLACES[place].heading === heading)
      .map((place) => ({ place, path: PLACES[place].path, label: placeLabel(place, vocabulary) })),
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
