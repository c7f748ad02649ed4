import { createMemoryRouter } from 'react-router';
import { expect, test } from 'vitest';
import { withoutRepeatedHistoryEntries } from './withoutRepeatedHistoryEntries';

test.each([
  ['another page', '/execucoes/1?returnTo=%2Flista'],
  ['a dialog of the same page', { search: 'execucao=1', hash: '' }],
])('whoever taps twice goes back from %s with one step', async (_case, to) => {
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
