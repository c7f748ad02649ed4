/** Where somebody lands who named no address, or one that isn't theirs to see. */
import { FORM_PERMISSIONS } from '../../../../client/session/permissionLists';
import type { Access } from '../../session/access/access';
import { PLACES, type PlaceName } from '../places';

/** The first of them that somebody may open. Everybody has a profile. */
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

/** Mostly whoever may open a place begins there, when no earlier one is open to them. */
function beginsWith(place: PlaceName, access: Access): boolean {
  if (place === 'users' && access.isPortalAdmin) return true;
  // whoever only looks after automations may open the forms, but begins elsewhere
  if (place === 'forms') return FORM_PERMISSIONS.some(access.hasPermission);
  return PLACES[place].mayOpen(access);
}

const pathOf = (place: PlaceName | undefined) => (place ? PLACES[place].path : '/meu-perfil');
