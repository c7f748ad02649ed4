/*
 * Checks which tab an address opens and whether it redirects.
 */
import { expect, it } from 'vitest';
import { findProfileTabAndRedirect } from './profileTabs';

// An unknown `tab` leaves the route's tab alone, while a known one wins over both `secao` and the
// route.
it.each([
  ['seguranca', '', 'seguranca', null],
  ['seguranca', 'tab=outra', 'seguranca', null],
  ['outra', '', 'dados', '/meu-perfil/dados'],
  ['dados', 'secao=sessoes', 'sessoes', '/meu-perfil/sessoes'],
  ['dados', 'tab=seguranca&secao=sessoes', 'seguranca', '/meu-perfil/seguranca'],
])('the address /meu-perfil/%s?%s opens the profile tab %s', (routeTab, query, tab, redirectTo) => {
  expect(findProfileTabAndRedirect(routeTab, new URLSearchParams(query))).toEqual({ tab, redirectTo });
});
