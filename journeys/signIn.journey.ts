/*
 * Runs sign-in in a real browser: return links, the session limit, a change of user across tabs
 * and the first password. Each test drives the page through the harness and steers the server
 * through `backend`, whose `interference` refuses, holds or loses chosen responses and whose `log`
 * counts requests. An interference has to be set before the click that sends the request, or the
 * response gets through undisturbed.
 */
import type { Page } from '@playwright/test';
import type { Backend } from '../standins/backend/backend';
import { getAccountByEmail } from '../standins/backend/data/backendData';
import { hashToken } from '../standins/backend/tokens';
import { expect, signIn, submitCredentials, test } from './harness';

test('a user who opens a link and has to sign in first is then taken to the link’s page', async ({
  page,
  backend,
}) => {
  // The encoded text, which reads "São José", and the fragment show whether the address survives
  // the detour unchanged. If it were decoded once too often or cut at the `#`, the final
  // comparison would fail.
  const link = '/alvos/7?origem=aviso&nome=S%C3%A3o%20Jos%C3%A9#fotos';
  await page.goto(link);
  await expect(page.getByLabel('E-mail', { exact: true })).toBeFocused();
  await signIn(page, backend, 'fernanda@sabia.example', 'Mercados Sabiá');
  await expect(page).toHaveURL(link);
});

// The first address starts with a slash like a path, yet a browser resolves it to another host.
// The second would run as a script instead of opening a page.
for (const returnTo of ['//evil.example/x', 'javascript:alert(1)']) {
  test(`signing in ignores a return address outside the program: ${returnTo}`, async ({ page, backend }) => {
    // Encoding keeps the address within one parameter: `//evil.example/x` becomes
    // `%2F%2Fevil.example%2Fx`.
    await page.goto(`/login?returnTo=${encodeURIComponent(returnTo)}`);
    await signIn(page, backend, 'beatriz@sabia.example');
    await expect(page).toHaveURL('/dashboard');
  });
}

test('a user at the session limit can sign in by ending another session', async ({ page, backend }) => {
  await page.goto('/login');
  await submitCredentials(page, backend, 'priscila@ipe.example');
  const dialog = page.getByRole('dialog', { name: 'Limite de sessões simultâneas' });
  await expect(dialog).toContainText('5 sessões simultâneas');

  // Without a count, the refusal is used up by one request, so the second attempt below gets
  // through.
  backend.interference.refuse('POST /auth/recuperar-sessao', 409, 'SESSION_ALREADY_CLOSED');
  const first = dialog.getByRole('button', { name: 'Desconectar e entrar' }).first();
  await first.click();
  await expect(dialog.getByRole('alert')).toContainText('já havia sido encerrada');
  await expect(first).toBeFocused();

  // Forgets the refused request, so that the count at the end covers the second attempt only.
  backend.log.clear();
  const response = backend.interference.holdResponse('POST /auth/recuperar-sessao');
  // `nth` counts from zero, so this is the second session in the list. The response is held, so
  // both clicks fall into the time in which the request is pending, and only one may send.
  await dialog.getByRole('button', { name: 'Desconectar e entrar' }).nth(1).dblclick();
  await response.arrived;
  // Escape must not close the dialog while the request is under way.
  await page.keyboard.press('Escape');
  await expect(dialog).toBeVisible();
  response.release();
  await expect(page).not.toHaveURL(/login/);
  expect(backend.log.matching('POST /auth/recuperar-sessao')).toHaveLength(1);
});

test('a tab shows no data of the former user after another user has signed in in a second tab', async ({
  page,
  context,
  backend,
}) => {
  await signIn(page, backend, 'thiago@sabia.example');
  // Pages of one context share cookies and storage, so the second tab is signed in without
  // credentials.
  const neighbour = await context.newPage();
  await neighbour.goto('/dashboard');
  // Keeps the former user's list on its way until the new user is signed in.
  const late = backend.interference.holdResponse('GET /alvos/classificacoes');
  await page.goto('/classificacoes');
  await late.arrived;
  await expect(page.getByText('Thiago Rezende')).toBeVisible();

  await neighbour.getByRole('button', { name: 'Sair' }).click();
  await expect(page.getByRole('alert')).toContainText('Sua sessão foi encerrada.');
  await expect(neighbour.getByRole('button', { name: 'Fazer login' })).toBeVisible();
  // Only the tab that was signed out from elsewhere explains itself. The tab where the user
  // pressed the button doesn't.
  await expect(neighbour.getByRole('alert')).toBeHidden();
  await signIn(neighbour, backend, 'fernanda@sabia.example', 'Ipê Manutenção Predial');
  await expect(page.getByText('Fernanda Couto')).toBeVisible();
  await expect(page.getByRole('button', { name: 'Ipê Manutenção Predial' })).toBeVisible();
  await expect(page.getByText('Residencial')).toBeVisible();
  // The former user's response now arrives after the new list is on display, and must not replace
  // it.
  late.release();
  await expect(page.getByText('Hipermercado')).toBeHidden();
});

/**
 * Stores the token under its hash while the link carries the plain text, so both have to come from
 * the same word. The token is valid for 60,000 ms, which is one minute from the call.
 */
async function openFirstPasswordLink(page: Page, backend: Backend) {
  backend.data.oneTimeTokens.set(hashToken('convite'), {
    para: 'DEFINIR_SENHA',
    usuario_id: getAccountByEmail(backend.data, 'beatriz@sabia.example').id,
    valido_ate: Date.now() + 60_000,
  });
  await page.goto('/definir-senha?token=convite');
}

test('a new user can set a password through the link, and sign in with it', async ({ page, backend }) => {
  await openFirstPasswordLink(page, backend);
  await expect(page.getByLabel('E-mail do usuário')).toHaveValue('beatriz@sabia.example');
  await page.getByLabel('Nova senha', { exact: true }).fill('Caju-com-2-mangas');
  // A mismatch comes first: the link has to remain usable after it, as the same page then saves
  // the corrected password.
  await page.getByLabel('Confirmar nova senha').fill('outra');
  await page.getByRole('button', { name: 'Definir Senha' }).click();
  await expect(page.getByRole('alert')).toHaveText('As senhas informadas não coincidem.');
  await page.getByLabel('Confirmar nova senha').fill('Caju-com-2-mangas');
  await page.keyboard.press('Enter');
  await page.getByRole('button', { name: 'Ir para o Login' }).click();

  await expect(page.getByLabel('E-mail', { exact: true })).toHaveValue('beatriz@sabia.example');
  await page.getByLabel('Senha', { exact: true }).fill('Caju-com-2-mangas');
  await page.keyboard.press('Enter');
  await expect(page).toHaveURL('/dashboard');
});

test('a new user is told to sign in with the new password if the response to saving it got lost', async ({
  page,
  backend,
}) => {
  await openFirstPasswordLink(page, backend);
  await page.getByLabel('Nova senha', { exact: true }).fill('Caju-com-2-mangas');
  await page.getByLabel('Confirmar nova senha').fill('Caju-com-2-mangas');
  // The server handles the request, but the page never learns the result. The sign-in at the end
  // proves that the password was stored.
  backend.interference.loseResponse('POST /auth/definir-senha');
  await page.keyboard.press('Enter');
  await expect(page.getByRole('alert')).toContainText('Verifique sua conexão');
  await page.getByRole('button', { name: 'Definir Senha' }).click();
  await expect(page.getByRole('alert')).toContainText('tente entrar com ela');
  await page.getByRole('button', { name: 'Voltar ao Login' }).click();
  await submitCredentials(page, backend, 'beatriz@sabia.example', 'Caju-com-2-mangas');
  await expect(page).toHaveURL('/dashboard');
});
