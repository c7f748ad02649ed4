/** The first page for users who open the program without an address, or with one that they may not see. */
import { FORM_PERMISSIONS } from '../../../../client/session/permissionLists';
import type { Access } from '../../session/access/access';
import { PLACES, type PlaceName } from '../places';

/** Users start at the first of these pages that they may open, or else at their profile. */
const ON_PHONE: PlaceName[] = ['routine', 'reviews', 'executions', 'targets'];
const IN_BROWSER: PlaceName[] = [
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
  return pathOf(ON_PHONE.find((place) => PLACES[place].mayOpen(access)));
}

export function webLandingRoute(access: Access): string {
  if (access.isProprietario || access.isSuporte) return PLACES.audit.path;
  return pathOf(IN_BROWSER.find((place) => beginsWith(place, access)));
}

/** Whether a user may start at a page. For most pages, the permission to open it is enough. */
function beginsWith(place: PlaceName, access: Access): boolean {
  if (place === 'users' && access.isPortalAdmin) return true;
  // users who only manage automations may open the forms, but start elsewhere
  if (place === 'forms') return FORM_PERMISSIONS.some(access.hasPermission);
  return PLACES[place].mayOpen(access);
}

const pathOf = (place: PlaceName | undefined) => (place ? PLACES[place].path : '/meu-perfil');
