/*
 * Checks which addresses are accepted, which of them the Android app may open, and how the
 * routine's address is put together. The last three tests build on the first: the route check and
 * the return address both pass through `safeInternalPath`, so they see normalised paths.
 */
import { expect, test } from 'vitest';
import { isNativeAllowedRoute, nativeSafeReturnTo, routineUrl, safeInternalPath } from './internalPaths';

// Some links look internal until they are parsed. The URL parser drops the tab in
// `/\t/evil.example`, which leaves another origin, and resolves `/..//evil.example` to a path that
// begins with two slashes.
test.each([
  ['/execucoes/1?aba=fotos#fim', '/execucoes/1?aba=fotos#fim'],
  ['  /alvos/../execucoes?q=a b ', '/execucoes?q=a%20b'],
  ['//evil.example/x', '-'],
  ['/\\evil.example', '-'],
  ['/\t/evil.example', '-'],
  ['/..//evil.example', '-'],
  ['https://evil.example/', '-'],
  ['javascript:alert(1)', '-'],
  ['/alvos\nSet-Cookie: a=b', '-'],
  ['alvos', '-'],
  ['', '-'],
  [null, '-'],
])('the link %j leads to the address %s (“-”: the link is rejected)', (path, expected) => {
  expect(safeInternalPath(path, '-')).toBe(expected);
});

// `nova` and `revisoes` can't stand for an id, so `/execucoes/nova/executar` fails where
// `/execucoes/7/executar` passes. `/minha-rotina/../usuarios` is matched as `/usuarios`.
test.each([
  ['/minha-rotina?tab=revisoes', true],
  ['/alvos/7', true],
  ['/alvos/7/fotos', false],
  ['/execucoes/7/executar', true],
  ['/execucoes/revisoes/7', true],
  ['/execucoes/nova/individual', true],
  ['/execucoes/nova', false],
  ['/execucoes/nova/lote', false],
  ['/execucoes/nova/executar', false],
  ['/meu-perfil/sessoes', true],
  ['/seguranca/sessoes', true],
  ['/seguranca/sessoes-portal', false],
  ['/minha-rotina/../usuarios', false],
  ['/', false],
])('whether the Android app may open the page %s (expected: %s)', (path, expected) => {
  expect(isNativeAllowedRoute(path)).toBe(expected);
});

test('after sign-in, the Android app never opens a page that only browsers can show', () => {
  expect(nativeSafeReturnTo('/usuarios', true)).toBe('');
  expect(nativeSafeReturnTo('/usuarios', false)).toBe('/usuarios');
});

test('keeps the sort order in the routine’s address when the tab or view changes', () => {
  const current = new URLSearchParams('tab=execucoes&sort=ALVO');
  // `set` replaces `tab` where it stands and appends the missing `view`, hence this order.
  expect(routineUrl('revisoes', 'mapa', current)).toBe('/minha-rotina?tab=revisoes&sort=ALVO&view=mapa');
});
