/*
 * Two tabs share one session while the switch to another Portal is held back at the backend. Both
 * tabs then send requests that are refused, and neither may fall back to the login page; once the
 * switch completes, both must show the new Portal and its data.
 */
import { changePortal, expect, signIn, test } from './harness';

const [FORMER, NEXT] = ['Mercados Sabiá', 'Ipê Manutenção Predial'];

test('a user stays signed in in all tabs while a slow switch to another Portal is pending', async ({
  page,
  context,
  backend,
}) => {
  await signIn(page, backend, 'fernanda@sabia.example', FORMER);
  const neighbour = await context.newPage();
  await neighbour.goto('/classificacoes');
  await expect(neighbour.getByText('Hipermercado')).toBeVisible();

  // the user's access token has expired, too, so the switch has to renew it first
  backend.interference.refuse('POST /auth/trocar-portal', 401, 'INVALID_TOKEN');
  const newSession = backend.interference.holdResponse('POST /auth/trocar-portal');
  await changePortal(page, FORMER, NEXT);
  await newSession.arrived;

  // the server has ended the former session, which both tabs still use
  backend.log.clear();
  await page.getByRole('link', { name: 'Lojas', exact: true }).click();
  await neighbour.reload();
  const refused = (path: `GET /${string}`) => backend.log.matching(path).some(({ status }) => status === 401);
  // Release the new session only after both tabs have met a 401, or they might never have to wait
  // for the pending switch.
  await expect.poll(() => refused('GET /alvos') && refused('GET /alvos/classificacoes')).toBe(true);
  newSession.release();

  for (const tab of [page, neighbour]) {
    await expect(tab.getByRole('button', { name: NEXT })).toBeVisible();
    await expect(tab).not.toHaveURL(/login/);
  }
  await expect(neighbour.getByText('Residencial')).toBeVisible();
  await expect(neighbour.getByText('Hipermercado')).toBeHidden();
});
