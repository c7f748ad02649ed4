/** The first page for users who open the program without an address, or with one that they may not see. */
import { FORM_PERMISSIONS } from '../../../../client/session/permissionLists';
import type { Access } from '../../session/access/access';
import { MENU_PAGES, type MenuPageName } from '../menuPages';

/** Users start at the first of these pages that they may open. If they may open none, they start at their profile. */
const PHONE_START_PAGES: MenuPageName[] = ['routine', 'reviews', 'executions', 'targets'];
const BROWSER_START_PAGES: MenuPageName[] = [
  'dashboard',
  'routine',
  'users',
  'teams',
  'targets',
  'classifications',
  'forms',
  'executions',
  'reviews',
  'bi',
  'profiles',
  'vocabulary',
  'branding',
  'audit',
];

export function mobileDefaultRoute(access: Access): string {
  return getStartPagePath(PHONE_START_PAGES.find((page) => MENU_PAGES[page].mayOpen(access)));
}

export function webLandingRoute(access: Access): string {
  if (access.isProprietario || access.isSuporte) return MENU_PAGES.audit.path;
  return getStartPagePath(BROWSER_START_PAGES.find((page) => canBeStartPage(page, access)));
}

/** Whether a user may start at a page. For most pages, the permission to open it is enough. */
function canBeStartPage(page: MenuPageName, access: Access): boolean {
  if (page === 'users' && access.isPortalAdmin) return true;
  // users who only manage automations may open the forms, but start elsewhere
  if (page === 'forms') return FORM_PERMISSIONS.some(access.hasPermission);
  return MENU_PAGES[page].mayOpen(access);
}

const getStartPagePath = (page: MenuPageName | undefined) => (page ? MENU_PAGES[page].path : '/meu-perfil');
