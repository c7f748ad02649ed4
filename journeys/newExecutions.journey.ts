import type { APIRequestContext, Page } from '@playwright/test';
import type { Backend } from '../standins/backend/backend';
import { accountOf } from '../standins/backend/data/backendData';
import { expect, signIn, test } from './harness';
import { plannedAudit } from './storeAudit';

const JOAO = 'joao@sabia.example';

/** The planner gives João one more visit, far away from here; answers what the push service would carry to him. */
async function assignVisit(backend: Backend, planner: APIRequestContext) {
  const { formulario_id, alvo_id, usuario_id: executor_id } = plannedAudit(backend, JOAO).record;
  const { email, password: senha } = backend.users.find((user) => user.email.startsWith('thiago')) ?? {};
  const login = await planner.post('/api/auth/login', { data: { email, senha } });
  const { access_token } = await login.json();
  const created = await planner.post('/api/execucoes', {
    headers: { Authorization: `Bearer ${access_token}` },
    data: { formulario_id, alvo_id, executor_id, data_programada_data: '2031-05-07' },
  });
  expect(created.status()).toBe(201);
  return backend.data.pushMessages.at(-1);
}

/** The message reaches the phone. */
async function deliver(page: Page, message: Awaited<ReturnType<typeof assignVisit>>) {
  if (!message) throw new Error('Nobody was told of the new execution.');
  const { contextKey, executionIds } = message;
  await page.evaluate((news) => window.phone.pushMessage(news), {
    contextKey,
    executionIds,
    deltaAdded: 1,
    count: 1,
    accumulatedCount: 1,
    minCount: 1,
    exact: true,
    displayChanged: true,
  });
}

const callsOf = (page: Page, operation: string) =>
  page.evaluate((name) => window.phone.calls().filter((call) => call.operation === name).length, operation);

/** Whose phone the server takes it for. */
const holders = (backend: Backend) => [...backend.data.installations.values()].map((each) => each.usuario_id);

test('a worker hears of new executions, and whoever takes over the phone hears nothing of them', async ({
  phone,
  backend,
  request,
}) => {
  const { page } = phone;
  const shot = (name: string) => page.screenshot({ path: `/tmp/push213/${name}.png` });
  await phone.open('/login');
  await signIn(page, backend, JOAO);
  await expect.poll(() => holders(backend)).toEqual([accountOf(backend.data, JOAO).id]);
  await expect.poll(() => callsOf(page, 'requestNotificationPermission')).toBe(1);
  await page.evaluate(() =>
    window.addEventListener('tovalin-auto-sync', (e) =>
      console.log(
        'SYNC',
        JSON.stringify({
          ...(e as CustomEvent).detail.result,
          executionSnapshot: !!(e as CustomEvent).detail.result.executionSnapshot,
        }),
      ),
    ),
  );
  page.on('console', (m) => console.log(m.text()));
  await page.waitForTimeout(12000);
  console.log(backend.log.entries.map((e) => `${e.method} ${e.path} ${e.status}`).join('\n'));
  await expect.poll(() => callsOf(page, 'consumeDeliveredPushExecutions')).toBeGreaterThan(0);
  await page.waitForTimeout(1500);
  await shot('1-first');
  await page.goto(`${new URL(page.url()).origin}/fila-de-envio`);
  await page.waitForTimeout(1500);
  await shot('2-queue');

  const banner = page.getByTestId('new-executions-banner');
  await deliver(page, await assignVisit(backend, request));
  await expect(banner).toContainText('1 novo chamado atribuído');
  await page.waitForTimeout(1500);
  await shot('3-banner');
  await banner.getByRole('button', { name: 'Ver' }).click();
  await expect(page).toHaveURL(/minha-rotina/);
  await page.waitForTimeout(1500);
  await shot('4-routine');
  await expect(banner).toBeHidden();

  console.log(backend.log.matching('POST /mobile/push/*').map((e) => JSON.stringify(e)));
  const late = await assignVisit(backend, request);
  const farewell = backend.interference.holdAnswer('POST /mobile/push/unregister');
  await page.getByRole('button', { name: 'Meu perfil' }).click();
  await page.getByRole('menuitem', { name: 'Sair' }).click();
  await expect(page).toHaveURL(/login/);
  await farewell.arrived;
  await signIn(page, backend, 'patricia@sabia.example');
  await expect.poll(() => holders(backend)).toEqual([accountOf(backend.data, 'patricia@sabia.example').id]);
  farewell.release();
  await deliver(page, late);
  await page.waitForTimeout(1500);
  await shot('5-patricia');
  await expect(banner).toBeHidden();
  console.log(
    backend.log.matching('POST /mobile/push/*').map((e) => JSON.stringify(e)),
    backend.log.matching('POST /auth/logout').map((e) => JSON.stringify(e)),
  );
  console.log(
    await page.evaluate(() =>
      window.phone
        .calls()
        .map((c) => c.operation)
        .filter((n) => /ush|otif/.test(n)),
    ),
  );
});
