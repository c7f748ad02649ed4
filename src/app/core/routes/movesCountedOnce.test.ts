/*
 * Checks with an in-memory router that opening the same address twice leaves a single step back to
 * the list, including its query.
 */
import { createMemoryRouter } from 'react-router';
import { expect, test } from 'vitest';
import { movesCountedOnce } from './movesCountedOnce';

test('whoever taps twice goes back with one step', async () => {
  const router = movesCountedOnce(
    createMemoryRouter([{ path: '*' }], { initialEntries: ['/lista?status=A'] }),
  );
  const open = () => router.navigate('/execucoes/1?returnTo=%2Flista', { state: { returnTo: '/lista' } });
  await open();
  await open();
  // The second move replaces the entry, so it must pass its state on again.
  expect(router.state.location.state).toEqual({ returnTo: '/lista' });
  await router.navigate(-1);
  expect(router.state.location).toMatchObject({ pathname: '/lista', search: '?status=A' });
});
