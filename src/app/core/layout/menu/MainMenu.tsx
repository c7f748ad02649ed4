/*
 * Renders the navigation column: the Portal's logo on top, a scrolling list of grouped links, and
 * the product's signature below. The caller supplies the groups and the navigation callback, while
 * the session and the address come from hooks. `MainMenu` determines one selected path and hands
 * each `MenuLink` its state, which also sets `aria-current`; the effect that scrolls to the
 * current page finds its link by that attribute. When collapsed, captions and labels move into
 * tooltips.
 */
import {
  Box,
  Divider,
  List,
  ListItem,
  ListItemButton,
  ListItemIcon,
  ListItemText,
  listItemTextClasses,
  Tooltip,
  Typography,
} from '@mui/material';
import { alpha, type Theme } from '@mui/material/styles';
import { useEffect, useRef } from 'react';
import { useLocation } from 'react-router';
import { PortalLogo } from '../../branding/PortalLogoBox';
import { navigateOnLinkClick } from '../../exit/navigateOnLinkClick';
import { useAuth } from '../../session/authContext';
import { useVocabularyLoadingStyle } from '../vocabularyLoadingStyle';
import { MENU_PAGE_ICONS } from './menuPageIcons';
import { type MenuGroup, type NavigationEntry, selectedMenuPath } from './navigation';
import { ProductSignature } from './ProductSignature';

export interface MainMenuProps {
  /**
   * A group's caption is also its React key, so two groups must not share one. It names the list
   * for screen readers too, which is why the visible caption is hidden from them and the name
   * survives collapsing.
   */
  groups: MenuGroup[];
  /** Whether only the icons show. */
  isCollapsed: boolean;
  /**
   * Gets the path of the clicked entry, by way of `navigateOnLinkClick`.
   */
  onNavigate: (path: string) => void;
}

/** The Portal's logo, and links to the pages that the user may open. */
export function MainMenu({ groups, isCollapsed, onNavigate }: MainMenuProps) {
  const { session } = useAuth();
  const { pathname } = useLocation();
  // Computed once for the whole menu; the links only compare their own path with it.
  const selectedPath = selectedMenuPath(groups, pathname);
  const vocabularyLoadingStyle = useVocabularyLoadingStyle();
  // The scrolling part only, without logo and signature.
  const places = useRef<HTMLElement>(null);

  // scrolls to the current page's link only at first: after a click, scrolling would move another link under a double
  // click
  useEffect(() => {
    const current = places.current?.querySelector('[aria-current]');
    // The current page may have no link in this menu.
    if (!current) return;
    // an observer, as measuring now would force the browser to lay out the page twice
    const observer = new IntersectionObserver(([page]) => {
      // An observer reports once soon after it starts, even for an element out of view.
      // Disconnecting here keeps later scrolling by the user from triggering another jump.
      observer.disconnect();
      // A link that is half cut off has a ratio of 0.5 and is scrolled just far enough to show;
      // one that is fully visible has 1 and stays put.
      if (page && page.intersectionRatio < 1) current.scrollIntoView({ block: 'nearest' });
    });
    observer.observe(current);
    // Covers a menu that is removed before the observer has reported.
    return () => observer.disconnect();
  }, []);

  return (
    <Box
      component="nav"
      aria-label="Menu principal"
      sx={{ flex: 1, minHeight: 0, display: 'flex', flexDirection: 'column' }}
    >
      <Box
        sx={{
          flex: 'none',
          display: 'grid',
          placeItems: 'center',
          minHeight: isCollapsed ? 72 : { xs: 92, sm: 98 },
          px: isCollapsed ? 0 : 1.25,
        }}
      >
        <PortalLogo empresaId={session?.user.empresa_id} variant={isCollapsed ? 'compact' : 'main'} />
      </Box>
      <Box
        ref={places}
        sx={{ flex: 1, overflowY: 'auto', pb: 1, [`& .${listItemTextClasses.root}`]: vocabularyLoadingStyle }}
      >
        {groups.map(({ caption, entries }, index) => (
          <Box key={caption}>
            {index > 0 && <Divider sx={{ mx: 2, my: 1 }} />}
            {caption && !isCollapsed && (
              <Typography
                aria-hidden
                sx={[captionStyle, UPPERCASE_CAPTIONS.includes(caption) && uppercaseStyle]}
              >
                {caption}
              </Typography>
            )}
            <List disablePadding aria-label={caption ?? undefined}>
              {entries.map((entry) => (
                <MenuLink
                  key={entry.path}
                  entry={entry}
                  isSelected={entry.path === selectedPath}
                  tooltip={isCollapsed ? [caption, entry.label].filter(Boolean).join(' · ') : ''}
                  onNavigate={onNavigate}
                />
              ))}
            </List>
          </Box>
        ))}
      </Box>
      <ProductSignature empresaId={session?.user.empresa_id} compact={isCollapsed} />
    </Box>
  );
}

const captionStyle = {
  px: 2.5,
  pb: 0.5,
  color: 'text.secondary',
  fontSize: 11,
  fontWeight: 600,
  lineHeight: '20px',
  letterSpacing: '0.06em',
};

/**
 * Compared with the caption's exact text, so a reworded caption loses its capitals unless it is
 * changed here as well. Only the style differs; the text itself keeps its case.
 */
const UPPERCASE_CAPTIONS = ['Web Administrativa', 'Administração'];
const uppercaseStyle = { textTransform: 'uppercase' };

interface MenuLinkProps {
  entry: NavigationEntry;
  isSelected: boolean;
  /** Replaces the label if only the icon shows. */
  tooltip: string;
  onNavigate: (path: string) => void;
}

/**
 * `tooltip` doubles as the sign that the menu is collapsed: empty, it shows the label and no
 * tooltip. Otherwise it holds caption and label, as in 'Administração · ' plus the label, or just
 * the label in a group without caption. Material UI then also uses it as the accessible name of
 * the link, which has only an icon left.
 */
function MenuLink({ entry: { page, path, label }, isSelected, tooltip, onNavigate }: MenuLinkProps) {
  const Icon = MENU_PAGE_ICONS[page];

  return (
    <ListItem disablePadding>
      <Tooltip title={tooltip} placement="right">
        <ListItemButton
          component="a"
          href={path}
          selected={isSelected}
          aria-current={isSelected ? 'page' : undefined}
          onClick={(event) => navigateOnLinkClick(event, () => onNavigate(path))}
          sx={getMenuLinkStyle}
        >
          <ListItemIcon sx={{ minWidth: 0, color: 'inherit' }}>
            <Icon sx={{ fontSize: 20 }} />
          </ListItemIcon>
          {!tooltip && (
            <ListItemText
              primary={label}
              sx={{ my: 0 }}
              slotProps={{ primary: { noWrap: true, title: label, sx: { font: 'inherit' } } }}
            />
          )}
        </ListItemButton>
      </Tooltip>
    </ListItem>
  );
}

/**
 * The `font` shorthand sets weight 500, which the selected state raises to 650; the label inherits
 * its font and so follows both. Centring matters for the collapsed menu, where the icon is alone
 * in the row.
 */
const getMenuLinkStyle = (theme: Theme) => ({
  height: 36,
  mx: 1.25,
  my: 0.125,
  px: 1.5,
  py: 0,
  gap: 1.5,
  justifyContent: 'center',
  borderRadius: 1,
  color: 'text.secondary',
  font: `500 14px/20px ${theme.typography.fontFamily}`,
  '&:hover': { color: 'text.primary' },
  '&.Mui-selected, &.Mui-selected:hover': {
    color: 'primary.dark',
    fontWeight: 650,
    bgcolor: alpha(theme.palette.primary.main, 0.1),
  },
});
