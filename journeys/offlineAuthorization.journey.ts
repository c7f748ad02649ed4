import type { Page } from '@playwright/test';
import type { NativeScope } from '../src/native/tovalinOffline';
import type { Backend } from '../standins/backend/backend';
import { getAccountByEmail, getPortalByName } from '../standins/backend/data/backendData';
import { expect, type Phone, signIn, signOut, test } from './harness';
import { allowGeolocation, findPlannedAudit, findQuestionCard, readStoredAnswers } from './storeAudit';

const JOAO = 'joao@sabia.example';
const PATRICIA = 'patricia@sabia.example';
const CHALLENGE = 'POST /auth/offline-authorization/challenge';
const GRANT = 'POST /auth/offline-authorization';

/** Lists the program's calls to the phone that authorise and unlock the vault. */
const listAuthorizationCalls = (page: Page) =>
  page.evaluate(() =>
    window.phone
      .calls()
      .map(({ operation }) => operation)
      .filter((name) => /Authorization|^unlock$/.test(name)),
  );

function vaultScopeOf(backend: Backend, email: string): NativeScope {
  return {
    serverId: 'tovalin-prod',
    usuarioId: getAccountByEmail(backend.data, email).id,
    empresaId: getPortalByName(backend.data, 'Mercados Sabiá').id,
  };
}

const unlock = (page: Page, scope: NativeScope) =>
  page.evaluate((place) => Capacitor.nativePromise('TovalinOffline', 'unlock', place), scope);

/** Reads the entry `draft` of an open vault, after writing it if a text is given. */
function readOrWriteDraft(page: Page, scope: NativeScope, text?: string) {
  return page.evaluate(
    async ([place, json]) => {
      const native = <Result>(operation: string, call: object) =>
        Capacitor.nativePromise<Result>('TovalinOffline', operation, { ...place, ...call, key: 'draft' });
      const open = await native<object>('beginTransaction', {});
      if (json) await native('putEntry', { ...open, json });
      const entry = await native<{ json?: string }>('getEntry', open);
      await native('commitTransaction', open);
      return entry.json;
    },
    [scope, text] as const,
  );
}

/** Signs João in, stores a draft in his vault, and returns the vault's scope. */
async function signInWithDraft(phone: Phone, backend: Backend): Promise<NativeScope> {
  const scope = vaultScopeOf(backend, JOAO);
  await phone.open('/login');
  await signIn(phone.page, backend, JOAO);
  await expect(async () =>
    expect(await readOrWriteDraft(phone.page, scope, '"Extintor vencido"')).toBeTruthy(),
  ).toPass();
  return scope;
}

test('signing in requests an offline grant only once, even if the app is put in the background', async ({
  phone,
  backend,
}) => {
  await phone.open('/login');
  const response = backend.interference.holdResponse(CHALLENGE);
  await signIn(phone.page, backend, JOAO);
  await response.arrived;
  await phone.page.evaluate(() => {
    window.phone.toBackground();
    window.phone.toForeground();
    for (let change = 0; change < 3; change += 1) window.dispatchEvent(new Event('tovalin-session'));
  });
  response.release();
  // attempts to unlock the vault fail until the grant has arrived
  await expect
    .poll(async () => (await listAuthorizationCalls(phone.page)).join(' '))
    .toMatch(/^beginAuthorization (unlock )*proveAuthorization (unlock )*updateAuthorization unlock$/);
  expect(backend.log.matching(CHALLENGE)).toHaveLength(1);
  expect(backend.log.matching(GRANT)).toHaveLength(1);
});

test('the phone requests no offline grant when an owner of the platform signs in', async ({
  phone,
  backend,
}) => {
  await phone.open('/login');
  await signIn(phone.page, backend, 'helena@tovalin.example', 'Mercados Sabiá');
  await signOut(phone.page);
  expect(await listAuthorizationCalls(phone.page)).toEqual([]);
  expect(backend.log.matching(CHALLENGE)).toEqual([]);
});

test('an offline grant that arrives after another user has signed in is not stored', async ({
  phone,
  backend,
}) => {
  const { page } = phone;
  const patricia = vaultScopeOf(backend, PATRICIA);
  const joao = await signInWithDraft(phone, backend);
  await signOut(page);

  const response = backend.interference.holdResponse(GRANT);
  await signIn(page, backend, JOAO);
  await response.arrived;
  await signOut(page);
  await signIn(page, backend, PATRICIA);
  response.release();
  await expect(async () => expect(await readOrWriteDraft(page, patricia)).toBeUndefined()).toPass();
  await expect(readOrWriteDraft(page, joao)).rejects.toThrow('OFFLINE_SCOPE_LOCKED');
  await expect(unlock(page, joao)).rejects.toThrow('OFFLINE_AUTHORIZATION_UNAVAILABLE');

  await signOut(page);
  await signIn(page, backend, JOAO);
  await expect(async () => expect(await readOrWriteDraft(page, joao)).toBe('"Extintor vencido"')).toPass();
});

test('stored answers stay accessible while the phone renews a rejected offline grant', async ({
  phone,
  backend,
}) => {
  const { page } = phone;
  const joao = await signInWithDraft(phone, backend);
  // while the notification prompt covers the app, the vault would stay open under its old grant
  await phone.waitUntilIdle();

  const response = backend.interference.holdResponse(CHALLENGE);
  backend.interference.refuse('POST /execucoes/minha-rotina/pacote', 412, 'OFFLINE_GRANT_INVALID');
  const wakeUp = () => page.evaluate(() => window.dispatchEvent(new Event('tovalin-background-sync-wakeup')));
  await wakeUp();
  await response.arrived;
  // retries, as the vault has one transaction at a time, and the program uses it, too; the response may take 10 s
  await expect(async () => expect(await readOrWriteDraft(page, joao, '"Extintor novo"')).toBeTruthy()).toPass(
    {
      intervals: [50],
    },
  );
  response.release();
  // triggers another sync, as the first one may have timed out on a busy machine
  await expect(async () => {
    await wakeUp();
    const calls = await listAuthorizationCalls(page);
    expect(calls.join(' ')).toMatch(/updateAuthorization .*updateAuthorization unlock/);
  }).toPass();
  await expect(async () => expect(await readOrWriteDraft(page, joao)).toBe('"Extintor novo"')).toPass();
});

test('unsent answers are available again after the server has revoked and restored the phone’s access', async ({
  phone,
  backend,
}) => {
  const { page } = phone;
  const sentBack = findPlannedAudit(backend, 'raissa@sabia.example');
  Object.assign(sentBack.record, {
    status: 'CORRECAO_SOLICITADA',
    usuario_id: getAccountByEmail(backend.data, JOAO).id,
  });
  const joao = await signInWithDraft(phone, backend);
  const reconnect = async () => {
    await phone.setFlightMode(true);
    await phone.setFlightMode(false);
  };
  await page.context().grantPermissions(['geolocation']);
  await phone.waitUntilIdle();
  const runner = `/execucoes/${findPlannedAudit(backend, JOAO).record.id}/executar?returnTo=/minha-rotina`;
  await phone.open(runner);
  const companion = findQuestionCard(page, 'Quem acompanhou a visita?').getByRole('textbox');
  await companion.fill('Maria');
  await phone.waitUntilIdle();

  for (const device of backend.data.devices.values()) device.revogado = true;
  await reconnect();
  await expect(async () => {
    await expect(unlock(page, joao)).rejects.toThrow('OFFLINE_AUTHORIZATION_UNAVAILABLE');
  }).toPass();
  // the open form is disabled, but keeps its text
  await expect(companion).toBeDisabled();
  await expect(companion).toHaveValue('Maria');
  // without the vault, only the phone's copy is unavailable: this execution is filled on the server
  await phone.open(`/execucoes/${sentBack.record.id}/executar?returnTo=/minha-rotina`);
  await companion.fill('Rita');
  await companion.blur();
  await expect.poll(() => readStoredAnswers(sentBack)).toEqual({ 'Quem acompanhou a visita?': 'Rita' });
  await phone.open(runner);
  await expect(page.getByText('Não foi possível carregar o chamado')).toBeVisible();

  for (const device of backend.data.devices.values()) device.revogado = false;
  await reconnect();
  await expect(companion).toBeEnabled();
  await expect(companion).toHaveValue('Maria');
  await phone.waitUntilIdle();
  await expect(async () => expect(await readOrWriteDraft(page, joao)).toBe('"Extintor vencido"')).toPass();
});

test('a worker stays signed in if the login page of a hotel’s Wi-Fi answers in place of the server', async ({
  phone,
  backend,
}) => {
  const { page } = phone;
  const joao = await signInWithDraft(phone, backend);
  await phone.waitUntilIdle();

  await phone.setFlightMode(true);
  await page.route('**/api/**', (route) => route.fulfill({ status: 401, body: 'Login required' }));
  await phone.setFlightMode(false);
  await phone.waitUntilIdle();
  await page.reload();
  await expect(page.getByText(/^Chamado #/).first()).toBeVisible();
  // waits, as the vault has one transaction at a time, and this test's would block the program's
  await phone.waitUntilIdle();
  await expect(async () => expect(await readOrWriteDraft(page, joao)).toBe('"Extintor vencido"')).toPass();
});

test('a worker who cancels the screen lock prompt is asked again only after pressing a button', async ({
  phone,
  backend,
}) => {
  const { page } = phone;
  const timesAsked = () => page.evaluate(() => window.phone.screenLock.timesAsked());
  // the label depends on whether the list or another request found the vault closed
  const unlockButton = page.getByRole('button', { name: /^(Desbloquear ou )?tentar novamente$/i });
  await phone.open('/login');
  await signIn(page, backend, JOAO);
  await expect(page.getByText(/^Chamado #/).first()).toBeVisible();
  await phone.waitUntilIdle();

  const askedBefore = await timesAsked();
  await page.evaluate(() => {
    window.phone.screenLock.engage();
    window.phone.lockVault();
    window.phone.screenLock.refuseNext();
  });
  await phone.setFlightMode(true);
  await expect(unlockButton).toBeVisible();
  // reconnecting loads the list and the work package, neither of which may ask for the screen lock
  await phone.setFlightMode(false);
  await phone.waitUntilIdle();
  expect(await timesAsked()).toBe(askedBefore + 1);

  await page.evaluate(() => window.phone.screenLock.refuseNext());
  await unlockButton.tap();
  await phone.waitUntilIdle();
  expect(await timesAsked()).toBe(askedBefore + 2);
  await unlockButton.tap();
  await expect(unlockButton).toBeHidden();
  await expect(page.getByText(/^Chamado #/).first()).toBeVisible();
  expect(await timesAsked()).toBe(askedBefore + 3);

  // opening a form asks for the screen lock in the same way
  await phone.waitUntilIdle();
  await page.evaluate(() => {
    window.phone.screenLock.engage();
    window.phone.lockVault();
    window.phone.screenLock.refuseNext();
  });
  await page.getByRole('button', { name: 'Iniciar preenchimento' }).first().tap();
  await unlockButton.tap();
  await expect(page.getByRole('progressbar', { name: 'Respostas gravadas' })).toBeVisible();
  expect(await timesAsked()).toBe(askedBefore + 5);

  // the page of a result opens the vault by itself, too
  await phone.setFlightMode(true);
  await phone.killAndReopen(`/execucoes/${findPlannedAudit(backend, JOAO).record.id}`);
  await expect(phone.page.getByRole('heading', { name: 'Auditoria de padrão de loja' })).toBeVisible();
});

test('answers typed while the phone’s storage was locked are restored after the app was killed', async ({
  phone,
  backend,
}) => {
  const { page } = phone;
  const timesAsked = () => page.evaluate(() => window.phone.screenLock.timesAsked());
  const unlock = page.getByRole('button', { name: 'Desbloquear dados locais' });
  await allowGeolocation(page.context());
  await phone.open('/login');
  await page.evaluate(() => {
    window.phone.screenLock.refuseNext();
    window.phone.notifications.allow(false);
  });
  await signIn(page, backend, JOAO);
  await expect(unlock).toBeVisible();
  // the notification prompt covers the app, too, which must cause no second request
  await phone.waitUntilIdle();
  expect(await timesAsked()).toBe(1);
  await unlock.tap();
  await expect(page.getByText(/^Chamado #/).first()).toBeVisible();
  await phone.waitUntilIdle();

  const runner = `/execucoes/${findPlannedAudit(backend, JOAO).record.id}/executar?returnTo=/minha-rotina`;
  await phone.open(runner);
  const companion = () => findQuestionCard(phone.page, 'Quem acompanhou a visita?').getByRole('textbox');
  await expect(companion()).toBeEnabled();
  await phone.waitUntilIdle();
  const lockAndRefuse = () =>
    page.evaluate(() => {
      window.phone.screenLock.engage();
      window.phone.lockVault();
      window.phone.screenLock.refuseNext();
    });
  await lockAndRefuse();
  const askedBefore = await timesAsked();
  // neither a message nor the screen lock interrupts the user while typing
  await companion().fill('Maria');
  await phone.waitUntilIdle();
  await expect(unlock).toBeHidden();
  await findQuestionCard(page, 'A fachada está limpa').getByLabel('Observação').pressSequentially('Porta');
  await expect(unlock).toBeVisible();
  await phone.waitUntilIdle();
  expect((await timesAsked()) - askedBefore).toBe(1);
  await unlock.tap();
  await expect(unlock).toBeHidden();
  // waits, as a save that is still running would use up the next refusal
  await phone.waitUntilIdle();

  // this time the vault stays closed until the app is killed
  const notClean = () =>
    findQuestionCard(phone.page, 'A fachada está limpa').getByRole('radio', { name: 'Não' });
  await lockAndRefuse();
  await notClean().check();
  await expect(unlock).toBeVisible();
  await page.waitForTimeout(1500);
  await phone.killAndReopen(runner);
  await expect(companion()).toHaveValue('Maria');
  await expect(notClean()).toBeChecked();
});
