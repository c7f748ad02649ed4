/*
 * Drives the user's own profile page in a browser: personal data, password, sessions and photo.
 * Each test gets a page and a backend from the harness, signs in, acts through labels and roles,
 * then checks what the page shows and, in several tests, what the backend has stored or logged.
 * The backend can refuse a request or hold back its response, so the tests set up such a failure
 * before the click that sends the request. Locators such as the name field are looked up anew at
 * each use, which is why one constant still works after the field has been hidden and shown again.
 */
import type { Page } from '@playwright/test';
import sharp from 'sharp';
import type { Backend } from '../standins/backend/backend';
import { getAccountByEmail } from '../standins/backend/data/backendData';
import { expect, setSoniasPermissions, signIn, submitCredentials, test } from './harness';

/**
 * Signs in as the same user each time and goes straight to one tab of the profile. The tab is the
 * last part of the path, so without an argument the page opens at /meu-perfil/dados.
 */
async function openProfile(page: Page, backend: Backend, tab = 'dados') {
  await signIn(page, backend, 'joao@sabia.example');
  await page.goto(`/meu-perfil/${tab}`);
}

test('the profile page keeps an unsaved name when the user looks at its other tab, and asks before leaving', async ({
  page,
  backend,
}) => {
  await openProfile(page, backend);
  const name = page.getByLabel('Nome');
  await name.fill('João B. Ferreira');
  // The phone number is emptied as well, to check below that an empty field is stored as null and
  // not as an empty text.
  await page.getByLabel('Telefone').fill('');
  await page.getByRole('tab', { name: 'Minhas sessões' }).click();
  await expect(name).toBeHidden();
  await page.getByRole('tab', { name: 'Dados pessoais' }).click();

  // Both ways out must ask first. Choosing to continue stays on the page with the edit intact, so
  // the second way can be tried right after the first and the edit can still be saved.
  for (const wayOut of [
    page.getByRole('link', { name: 'Lojas' }),
    page.getByRole('button', { name: 'Fechar' }),
  ]) {
    await wayOut.click();
    await page.getByRole('button', { name: 'Continuar editando' }).click();
  }
  await page.getByRole('button', { name: 'Salvar dados' }).click();
  await expect(page.getByRole('alert')).toHaveText('Dados atualizados com sucesso.');
  await expect(page.getByRole('banner')).toContainText('João B. Ferreira');
  // Reads the account from the backend's data, since the page could show the new name without
  // having stored it.
  expect(getAccountByEmail(backend.data, 'joao@sabia.example')).toMatchObject({
    nome: 'João B. Ferreira',
    telefone: null,
  });

  // With nothing left unsaved, the same link that asked before now leaves at once.
  await page.getByRole('link', { name: 'Lojas' }).click();
  await expect(page).toHaveURL('/alvos');
});

test('on a phone, the error message on the profile page does not cover the save button', async ({
  page,
  backend,
}) => {
  await page.setViewportSize({ width: 390, height: 800 });
  await openProfile(page, backend);
  const name = page.getByLabel('Nome');
  const save = page.getByRole('button', { name: 'Salvar dados' });
  // An empty name is refused, which brings up the error message. The second save has to work while
  // that message may still be there.
  await name.fill('');
  await save.click();
  await expect(page.getByRole('alert')).toHaveText('Preencha os campos obrigatórios dos dados pessoais.');
  await name.fill('João B. Ferreira');
  // clicks before the message disappears by itself, as it must not cover the button
  await save.click({ timeout: 3000 });
  await expect(page.getByRole('alert')).toHaveText('Dados atualizados com sucesso.');
});

test('the profile page hides an unsaved name while offline, and shows it again after reconnecting', async ({
  page,
  context,
  backend,
}) => {
  await openProfile(page, backend);
  await page.getByLabel('Nome').fill('João B.');
  await context.setOffline(true);
  await expect(page.getByText('Meu perfil está disponível somente online.')).toBeVisible();
  await expect(page.getByLabel('Nome')).toBeHidden();
  await context.setOffline(false);
  // The field was hidden while offline, so its value must have been kept elsewhere than in the
  // visible page. Nothing was saved in between.
  await expect(page.getByLabel('Nome')).toHaveValue('João B.');
});

test('the profile page keeps an unsaved name if permissions change or a dialog cannot be loaded', async ({
  page,
  backend,
}) => {
  await signIn(page, backend, 'sonia@sabia.example');
  await page.getByRole('button', { name: 'Meu perfil', exact: true }).dblclick();
  const name = page.getByLabel('Nome');
  await name.fill('Sônia M.');
  // Going back in the browser's history has to ask as well, not only links and buttons on the
  // page.
  await page.goBack();
  await page.getByRole('button', { name: 'Continuar editando' }).click();
  await expect(name).toHaveValue('Sônia M.');

  // The permissions change in the backend first, then the access tokens expire, so that the page
  // has to refresh its token while the name is still unsaved.
  setSoniasPermissions(backend);
  backend.expireAccessTokens();
  await page.getByRole('button', { name: 'Recolher menu lateral' }).click();
  // The pattern is an array with one entry, so it matches only if exactly one refresh was logged
  // and it succeeded.
  await expect.poll(() => backend.log.matching('POST /auth/refresh')).toMatchObject([{ status: 200 }]);
  await page.getByRole('tab', { name: 'Minhas sessões' }).click();
  await page.getByRole('tab', { name: 'Dados pessoais' }).click();
  await expect(name).toHaveValue('Sônia M.');

  // Aborts the request for the dialog's code, as a lost connection would. The name typed before
  // must survive this.
  await page.route('**/PhotoCropDialog*', (route) => route.abort());
  // An empty file is enough here, because the dialog that would show the picture never loads.
  const photo = { name: 'foto.png', mimeType: 'image/png', buffer: Buffer.of() };
  const choosePhoto = () => page.locator('input[type=file]').first().setInputFiles(photo);
  await choosePhoto();
  await expect(page.getByRole('alert')).toHaveText(
    'Não foi possível carregar esta parte do Tovalin. Verifique sua conexão e tente novamente.',
  );
  // some browsers never request a failed chunk again, so the message now suggests a reload
  await choosePhoto();
  await expect(page.getByRole('alert')).toHaveText(
    'Não foi possível carregar esta parte do Tovalin. Salve o que estiver editando e recarregue a página.',
  );
  await expect(name).toHaveValue('Sônia M.');

  // Saving with Enter leaves the focus in the field, which a click on the save button would not.
  // The next checks depend on that.
  await name.press('Enter');
  await expect(page.getByRole('alert')).toHaveText('Dados atualizados com sucesso.');
  // new permissions change the page only after the user has left the field
  await expect(name).toBeFocused();
  // Clicking the heading takes the focus out of the field. Only then may the new permissions hide
  // the link to the stores, and the saved name must still be there.
  await page.getByRole('heading', { name: 'Informações cadastrais' }).click();
  await expect(page.getByRole('link', { name: 'Lojas' })).toBeHidden();
  await expect(name).toHaveValue('Sônia M.');
});

test('a user can crop a profile photo of 4000 × 3000 pixels with the keyboard', async ({ page, backend }) => {
  const red = { r: 200, g: 30, b: 40 };
  // A red strip, 1000 pixels wide and as high as the photo. Placed at left 3000 on the white
  // picture below, it fills the columns from 3000 to 3999, the last quarter of the width.
  const right = await sharp({ create: { width: 1000, height: 3000, channels: 3, background: red } })
    .png()
    .toBuffer();
  const photo = await sharp({ create: { width: 4000, height: 3000, channels: 3, background: 'white' } })
    .composite([{ input: right, left: 3000, top: 0 }])
    .jpeg()
    .toBuffer();

  await openProfile(page, backend);
  const change = page.getByRole('button', { name: 'Alterar foto do perfil' });
  // Chooses a file through the real menu. The wait for the file chooser begins before the click
  // that opens it, as the event could otherwise pass unnoticed.
  const pick = async (file: { name: string; mimeType: string; buffer: Buffer }) => {
    await change.click();
    const picker = page.waitForEvent('filechooser');
    await page.getByRole('button', { name: 'Galeria' }).click();
    await (await picker).setFiles(file);
  };

  // The bytes are the same JPEG as in the next call. Only the name and type differ, so the refusal
  // comes from what the file claims to be.
  await pick({ name: 'foto.heic', mimeType: 'image/heic', buffer: photo });
  await expect(page.getByRole('alert')).toHaveText('Use uma imagem JPEG, PNG ou WebP.');
  await pick({ name: 'foto.jpg', mimeType: 'image/jpeg', buffer: photo });
  const dialog = page.getByRole('dialog', { name: 'Ajustar foto' });
  const save = dialog.getByRole('button', { name: 'Salvar foto' });
  await expect(save).toBeEnabled();

  // zooms in and moves the frame to the right edge, where the photo is red
  await dialog.getByRole('slider', { name: 'Zoom' }).press('End');
  const frame = dialog.getByRole('group', { name: /^Enquadramento/ });
  for (let step = 0; step < 70; step++) await frame.press('ArrowLeft');

  // Refuses the first upload only. The dialog must stay open with the chosen frame, so that
  // pressing save again is enough to succeed.
  backend.interference.refuse('PUT /auth/me/foto', 413, 'FILE_TOO_LARGE');
  await save.click();
  await expect(page.getByText('Não foi possível concluir a operação.')).toBeVisible();
  await save.click();
  await expect(dialog).toBeHidden();
  // After the dialog closes, keyboard users must be back at the button from which they started.
  await expect(change).toBeFocused();
  await expect(page.getByRole('banner').getByRole('img', { name: 'João Batista Ferreira' })).toBeVisible();

  const stored = sharp(getAccountByEmail(backend.data, 'joao@sabia.example').foto?.bytes);
  // The photo went in as a JPEG of 4000 × 3000, but what is stored is a square WebP.
  expect(await stored.metadata()).toMatchObject({ format: 'webp', width: 1000, height: 1000 });
  const { channels } = await stored.stats();
  for (const [index, expected] of [red.r, red.g, red.b].entries()) {
    // Compares the mean of each colour, with some room for the losses of JPEG and WebP. A crop
    // that was one tenth white would raise green from 30 to about 52, far beyond the limit of 5. A
    // missing channel counts as 0 and fails too, as all three expected values are above 5.
    expect(Math.abs((channels[index]?.mean ?? 0) - expected)).toBeLessThan(5);
  }

  await page.getByRole('button', { name: 'Remover foto' }).click();
  // Without the exact match, this name would also fit the button “Remover foto”.
  await page.getByRole('button', { name: 'Remover', exact: true }).click();
  await expect(page.getByRole('dialog')).toBeHidden();
  await expect(page.getByRole('button', { name: 'Remover foto' })).toBeHidden();
  expect(getAccountByEmail(backend.data, 'joao@sabia.example').foto).toBeNull();
});

test('a user who changes their password is signed out, and can sign in with the new one', async ({
  page,
  backend,
}) => {
  await openProfile(page, backend, 'seguranca');
  await page.getByLabel('Senha atual').fill('errada');
  // The exact match is needed because the label of the confirmation field contains the same words.
  await page.getByLabel('Nova senha', { exact: true }).fill('Caju-com-2-mangas');
  // Two mistakes at once: the current password is wrong and the confirmation differs. The
  // confirmation is reported first, and the wrong password only after that is corrected.
  await page.getByLabel('Confirmar nova senha').fill('Caju');
  await page.keyboard.press('Enter');
  await expect(page.getByLabel('Confirmar nova senha')).toBeFocused();
  await expect(page.getByText('A confirmação não confere com a nova senha.')).toBeVisible();

  await page.getByLabel('Confirmar nova senha').fill('Caju-com-2-mangas');
  await page.keyboard.press('Enter');
  await expect(page.getByRole('alert').filter({ hasText: 'A senha atual está incorreta.' })).toBeVisible();

  // unsaved edits on another tab don't delay the sign-out
  await page.getByRole('tab', { name: 'Dados pessoais' }).click();
  await page.getByLabel('Nome').fill('João B.');
  await page.getByRole('tab', { name: 'Senha e segurança' }).click();
  // Only the current password is typed again. The new one and its confirmation must have survived
  // the refusal and the visit to the other tab.
  await page.getByLabel('Senha atual').fill('tovalin123');
  await page.keyboard.press('Enter');
  await expect(page).toHaveURL('/login');
  await submitCredentials(page, backend, 'joao@sabia.example', 'Caju-com-2-mangas');
  await expect(page).toHaveURL('/minha-rotina');
});

test('a user can end a single session on another device, all others at once, or the current one', async ({
  page,
  otherBrowser,
  backend,
}) => {
  await signIn(otherBrowser, backend, 'joao@sabia.example');
  await openProfile(page, backend, 'sessoes');
  // The exact match keeps the button that ends all other sessions out of the counts below, which
  // go from 3 to 2 to 1.
  const end = page.getByRole('button', { name: 'Encerrar', exact: true });
  const confirm = page.getByRole('dialog').getByRole('button', { name: 'Encerrar' });
  await expect(end).toHaveCount(3);

  backend.interference.refuse('DELETE /auth/sessions/*', 500, 'INTERNAL_ERROR');
  await end.last().click();
  // The second click of the double click must not send another request, which the log confirms
  // below.
  await confirm.dblclick();
  await expect(page.getByRole('dialog')).toBeHidden();
  await expect(page.getByText('Não foi possível concluir a operação.')).toBeVisible();
  expect(backend.log.matching('DELETE /auth/sessions/*')).toHaveLength(1);

  // The session itself can be ended now, but loading the list fails until the interference is
  // cleared. The page must then offer a retry instead of claiming that there are no sessions.
  backend.interference.refuse('GET /auth/sessions', 500, 'INTERNAL_ERROR', Number.POSITIVE_INFINITY);
  await end.last().click();
  await confirm.click();
  await expect(page.getByRole('button', { name: 'Tentar novamente' })).toBeVisible();
  await expect(page.getByText('Nenhuma sessão encontrada.')).toBeHidden();
  backend.interference.clear();
  await page.getByRole('button', { name: 'Tentar novamente' }).click();
  await expect(end).toHaveCount(2);

  const endOthers = page.getByRole('button', { name: 'Encerrar outras sessões' });
  await endOthers.click();
  await confirm.click();
  await expect(end).toHaveCount(1);
  await expect(endOthers).toBeDisabled();
  // The button that was pressed is disabled now and can't keep the focus, so the focus moves to
  // the tab's panel.
  await expect(page.getByRole('tabpanel')).toBeFocused();
  await otherBrowser.reload();
  await expect(otherBrowser).toHaveURL(/login/);

  await end.click();
  await expect(page.getByRole('dialog')).toContainText('Você será desconectado imediatamente');
  await confirm.click();
  await expect(page).toHaveURL('/login');
});

test('a late response to a request of the former user does not affect the user who has signed in since', async ({
  page,
  context,
  backend,
}) => {
  await openProfile(page, backend);
  // Both requests must reach the backend while the first user is signed in, so the test waits for
  // each arrival before it goes on. Their responses are held until someone else has signed in.
  const renamed = backend.interference.holdResponse('PUT /auth/me');
  await page.getByLabel('Nome').fill('João B.');
  await page.getByRole('button', { name: 'Salvar dados' }).click();
  await renamed.arrived;
  const ended = backend.interference.holdResponse('DELETE /auth/sessions/*');
  await page.getByRole('tab', { name: 'Minhas sessões' }).click();
  await page.getByRole('button', { name: 'Encerrar', exact: true }).first().click();
  await page.getByRole('dialog').getByRole('button', { name: 'Encerrar' }).click();
  await ended.arrived;

  // A second tab in the same context shares cookies and storage with the first. Signing in here
  // therefore also changes the user in the tab that still waits for its two responses.
  const neighbour = await context.newPage();
  await neighbour.goto('/minha-rotina');
  await neighbour.waitForURL(/login/);
  await signIn(neighbour, backend, 'beatriz@sabia.example');
  await expect(page.getByRole('banner')).toContainText('Beatriz Andrade');

  // Starts both waits before the responses are released, so that neither can be missed.
  const responses = ['PUT', 'DELETE'].map((method) =>
    page.waitForResponse((response) => response.request().method() === method),
  );
  renamed.release();
  ended.release();
  // Waits for the complete bodies. Checking earlier could pass merely because the late data had
  // not arrived yet.
  for (const response of responses) await (await response).finished();
  await page.getByRole('tab', { name: 'Dados pessoais' }).click();
  await expect(page.getByLabel('Nome')).toHaveValue('Beatriz Andrade');
  await expect(page.getByRole('banner')).toContainText('Beatriz Andrade');
});
