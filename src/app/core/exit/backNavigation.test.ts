/*
 * Tests the back button's choice of action, the stack of closable layers and the removal of native
 * listeners. The layers live in a map shared by the whole module, so the test that registers some
 * must remove them again.
 */
import { expect, test, vi } from 'vitest';
import {
  decideBackAction,
  registerBackLayer,
  registerNativeListenerSafely,
  runTopBackLayer,
} from './backNavigation';

// Profile tabs count as home only if the home is /meu-perfil. An index of 0 or undefined means no
// known earlier page, hence HOME.
test.each([
  ['/minha-rotina', '/minha-rotina', 4, 'EXIT'],
  ['/meu-perfil/sessoes', '/meu-perfil', 4, 'EXIT'],
  ['/meu-perfil/sessoes', '/minha-rotina', 4, 'HISTORY'],
  ['/login', '/meu-perfil', 4, 'EXIT'],
  ['/execucoes/7', '/minha-rotina', 1, 'HISTORY'],
  ['/execucoes/7', '/minha-rotina', 0, 'HOME'],
  ['/execucoes/7', '/minha-rotina', undefined, 'HOME'],
])('the back button’s action on page %s (home %s, %s earlier pages): %s', (path, home, index, expected) => {
  expect(decideBackAction(path, home, index)).toBe(expected);
});

test('each press of the back button closes only the panel that was opened last', () => {
  const closed: string[] = [];
  const remove = ['painel', 'legenda'].map((name) => registerBackLayer(() => closed.push(name)));
  runTopBackLayer();
  remove[1]?.();
  runTopBackLayer();
  remove[0]?.();
  expect([closed, runTopBackLayer()]).toEqual([['legenda', 'painel'], false]);
});

test('an event listener gets no more events if it is removed while it is still being registered', async () => {
  const remove = vi.fn(async () => {});
  const pressed = vi.fn();
  let press = () => {};
  const dispose = registerNativeListenerSafely(
    async (handler) => {
      press = handler;
      return { remove };
    },
    pressed,
    () => {},
  );
  press();
  dispose();
  // Ignored through the `disposed` flag, as `remove` is called only in a later microtask; hence
  // the wait below.
  press();
  await vi.waitFor(() => expect(remove).toHaveBeenCalledOnce());
  expect(pressed).toHaveBeenCalledOnce();
});
