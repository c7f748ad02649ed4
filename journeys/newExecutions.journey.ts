/*
 * Follows a new execution from its planning to the banner on the worker's phone, and checks what
 * happens to these notifications at sign-out. A planner creates the execution through the API,
 * then the test hands the backend's latest push message to the phone. Planning must therefore come
 * before delivery. The phone's registration on the backend shows whose messages it should get.
 */
import type { APIRequestContext, Page } from '@playwright/test';
import type { Backend } from '../standins/backend/backend';
import { getAccountByEmail } from '../standins/backend/data/backendData';
import { COMING_DAY } from '../standins/backend/testing/comingDay';
import { expect, signIn, signOut, test } from './harness';
import { findPlannedAudit } from './storeAudit';

const JOAO = 'joao@sabia.example';
const PATRICIA = 'patricia@sabia.example';

/** Creates an execution for João, as a planner on another device. */
async function planExecutionForJoao(backend: Backend, planner: APIRequestContext) {
  // Borrows the form, the target and the worker from an audit that is already planned, so the new
  // execution is valid and differs in its day. The planner signs in through a separate request
  // context, which leaves the session on the phone alone.
  const { formulario_id, alvo_id, usuario_id: executor_id } = findPlannedAudit(backend, JOAO).record;
  const thiago = backend.users.find(({ email }) => email === 'thiago@sabia.example');
  const login = await planner.post('/api/auth/login', {
    data: { email: thiago?.email, senha: thiago?.password },
  });
  const { access_token } = await login.json();
  const created = await planner.post('/api/execucoes', {
    headers: { Authorization: `Bearer ${access_token}` },
    data: { formulario_id, alvo_id, executor_id, data_programada_data: COMING_DAY },
  });
  // Fails here if planning was refused, rather than later with a missing banner.
  expect(created.status()).toBe(201);
}

async function deliverPushMessage(page: Page, backend: Backend) {
  // Takes the last message that the backend recorded. If there is none, the phone receives an
  // empty one instead of the test stopping here.
  const { contextKey = '', executionIds = [] } = backend.data.pushMessages.at(-1) ?? {};
  const counts = { deltaAdded: 1, count: 1, accumulatedCount: 1, minCount: 1 };
  // The function runs in the browser and can't see the variables of the test, so the message is
  // passed as an argument.
  await page.evaluate((message) => window.phone.pushMessage(message), {
    ...{ contextKey, executionIds, ...counts },
    ...{ exact: true, displayChanged: true },
  });
}

const countPermissionRequests = (page: Page) =>
  page.evaluate(
    () =>
      window.phone.calls().filter(({ operation }) => operation === 'requestNotificationPermission').length,
  );

test('a worker is notified of new executions, but not of those of the phone’s former user', async ({
  phone,
  backend,
  request,
}) => {
  const { page } = phone;
  // Compares the whole list of installations, so it also proves that the former user's
  // registration is gone.
  const isRegisteredFor = (email: string) =>
    expect
      .poll(() => [...backend.data.installations.values()].map(({ usuario_id }) => usuario_id))
      .toEqual([getAccountByEmail(backend.data, email).id]);
  const banner = page.getByTestId('new-executions-banner');

  await phone.open('/login');
  await signIn(page, backend, JOAO);
  await isRegisteredFor(JOAO);
  await expect.poll(() => countPermissionRequests(page)).toBe(1);
  await page.getByRole('button', { name: 'Lojas', exact: true }).click();
  await expect(page).toHaveURL(/alvos/);
  await planExecutionForJoao(backend, request);
  await deliverPushMessage(page, backend);
  await expect(banner).toContainText('1 novo chamado atribuído');
  await banner.getByRole('button', { name: 'Ver' }).click();
  await expect(page).toHaveURL(/minha-rotina/);
  await expect(banner).toBeHidden();

  // on a slow connection, neither the sign-out nor the next sign-in waits for this response
  await planExecutionForJoao(backend, request);
  // Held until the next user has signed in, so the late response to the first user's sign-out must
  // not undo the second user's registration.
  const farewell = backend.interference.holdResponse('POST /mobile/push/unregister');
  await signOut(page);
  await farewell.arrived;
  await signIn(page, backend, PATRICIA);
  farewell.release();
  await isRegisteredFor(PATRICIA);
  // Nothing was planned since the sign-out, so this is still the message for the first user.
  await deliverPushMessage(page, backend);
  // Goes to the page where the banner appeared for the first user, so that its absence means
  // something.
  await page.getByRole('button', { name: 'Lojas', exact: true }).click();
  await expect(page).toHaveURL(/alvos/);
  await expect(banner).toBeHidden();
  await expect.poll(() => backend.log.matching('POST /auth/logout')).toHaveLength(1);
});

test('the banner about a new execution also appears if the message arrives while the app starts', async ({
  phone,
  backend,
  request,
}) => {
  const { page } = phone;
  await phone.open('/login');
  await signIn(page, backend, JOAO);
  await expect.poll(() => backend.data.installations.size).toBe(1);
  await phone.open('/alvos');
  // The app's frame is visible, but the test deliberately doesn't wait until the phone is idle, as
  // the message should arrive during the start.
  await expect(page.getByRole('button', { name: 'Meu perfil' })).toBeVisible();
  await planExecutionForJoao(backend, request);
  await deliverPushMessage(page, backend);
  await expect(page.getByTestId('new-executions-banner')).toContainText('1 novo chamado atribuído');
});

test('signing out on the phone ends the server session even if the notification code cannot load', async ({
  phone,
  backend,
}) => {
  const { page } = phone;
  // Must be in place before the app is opened, or the script might already be loaded.
  await page.route('**/assets/*phonePush*', (route) => route.abort());
  await phone.open('/login');
  await signIn(page, backend, JOAO);
  await signOut(page);
  await expect.poll(() => backend.log.matching('POST /auth/logout')).toHaveLength(1);
});
