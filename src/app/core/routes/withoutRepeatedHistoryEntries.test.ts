/*
 * Checks with an in-memory router that a repeated move replaces its history entry, whether the
 * address is given as text or as parts.
 */
import { createMemoryRouter } from 'react-router';
import { expect, test } from 'vitest';
import { withoutRepeatedHistoryEntries } from './withoutRepeatedHistoryEntries';

// The second case has no pathname: it is completed from the current location to
// `/lista?execucao=1`, which the second tap then matches.
test.each([
  ['another page', '/execucoes/1?returnTo=%2Flista'],
  ['a dialog on the same page', { search: 'execucao=1', hash: '' }],
])('after two taps on a link to %s, one step back returns to the former page', async (_case, to) => {
  const router = withoutRepeatedHistoryEntries(
    createMemoryRouter([{ path: '*' }], { initialEntries: ['/lista?status=A'] }),
  );
  const open = () => router.navigate(to, { state: { returnTo: '/lista' } });
  await open();
  await open();
  expect(router.state.location.state).toEqual({ returnTo: '/lista' });
  await router.navigate(-1);
  expect(router.state.location).toMatchObject({ pathname: '/lista', search: '?status=A' });
});
