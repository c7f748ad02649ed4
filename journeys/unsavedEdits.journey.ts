/*
 * Checks that edits are not lost without a question or a notice when the user goes back, reloads,
 * switches the Portal or presses the phone's back button. The tests take both answers, continuing
 * and discarding, and compare the field and the address afterwards. Listeners and held responses
 * are set up before the step that needs them.
 */
import { changePortal, expect, signIn, test } from './harness';

test('the program asks before a step back or a reload in the browser discards unsaved edits', async ({
  page,
  backend,
}) => {
  await signIn(page, backend, 'thiago@sabia.example');
  await page.getByRole('link', { name: 'Formatos' }).click();
  await page.getByRole('button', { name: 'Criar Formato' }).click();
  const name = page.getByLabel('Nome — Formato');
  await name.fill('Quiosque');

  const question = page.getByRole('dialog', { name: 'Descartar alterações?' });
  await page.goBack();
  // The focus is on the harmless answer, so a hasty Enter keeps the edits.
  await expect(question.getByRole('button', { name: 'Continuar editando' })).toBeFocused();
  await page.keyboard.press('Enter');
  await expect(question).toBeHidden();
  await expect(name).toHaveValue('Quiosque');
  await expect(page).toHaveURL('/classificacoes');

  // Dismissing the browser's own question means staying on the page, so the text must survive.
  page.once('dialog', (browserQuestion) => browserQuestion.dismiss());
  // Reloads from within the page, as page.reload() would wait for a navigation that is being
  // refused.
  await page.evaluate(() => window.location.reload());
  await expect(name).toHaveValue('Quiosque');

  // The first step back was called off and must not have used up the history: this one still leads
  // to the dashboard.
  await page.goBack();
  await question.getByRole('button', { name: 'Descartar' }).click();
  await expect(page).toHaveURL('/dashboard');
});

test('the program asks before switching to another Portal discards unsaved edits', async ({
  page,
  context,
  backend,
}) => {
  await signIn(page, backend, 'fernanda@sabia.example', 'Mercados Sabiá');
  await page.goto('/meu-perfil/dados');
  await page.getByLabel('Nome').fill('Nanda');
  await changePortal(page, 'Mercados Sabiá', 'Ipê Manutenção Predial');
  await page.getByRole('button', { name: 'Continuar editando' }).click();
  await expect(page.getByLabel('Nome')).toHaveValue('Nanda');
  // No switch may be requested before the user has decided.
  expect(backend.log.matching('POST /auth/trocar-portal')).toHaveLength(0);
  await changePortal(page, 'Mercados Sabiá', 'Ipê Manutenção Predial');
  await page.getByRole('button', { name: 'Descartar' }).click();
  await expect(page.getByRole('button', { name: 'Ipê Manutenção Predial' })).toBeVisible();

  await page.goto('/meu-perfil/dados');
  await page.getByLabel('Nome').fill('Nanda');
  // A second tab of the same context shares cookies and storage with the first, so its switch
  // concerns both.
  const neighbour = await context.newPage();
  await neighbour.goto('/');
  await changePortal(neighbour, 'Ipê Manutenção Predial', 'Mercados Sabiá');
  const loss = page.getByText('O Portal foi trocado. O que você editava aqui pode não ter sido salvo.');
  await expect(loss).toBeVisible();

  // Holds the switch open while the user starts and saves a new format. The earlier notice has
  // gone by then, and must return because this edit may be lost, too.
  const change = backend.interference.holdResponse('POST /auth/trocar-portal');
  await changePortal(page, 'Mercados Sabiá', 'Ipê Manutenção Predial');
  await change.arrived;
  await expect(loss).toBeHidden();
  await page.getByRole('link', { name: 'Formatos' }).click();
  await page.getByRole('button', { name: 'Criar Formato' }).click();
  await page.getByLabel('Nome — Formato').fill('Quiosque');
  await page.getByRole('button', { name: 'Salvar' }).click();
  change.release();
  await expect(page).toHaveURL(/dashboard/);
  await expect(loss).toBeVisible();
});

test('the phone’s back button closes an open menu, and exits the app from its first page', async ({
  phone,
  backend,
}) => {
  await phone.open('/login');
  await signIn(phone.page, backend, 'joao@sabia.example');
  await expect(phone.page).toHaveURL(/\/minha-rotina$/);
  const account = phone.page.getByRole('button', { name: 'Meu perfil' });
  const menu = phone.page.getByRole('menu');
  await account.click();
  await expect(menu).toBeVisible();
  await phone.pressBack();
  await expect(menu).toBeHidden();
  await expect(phone.page).toHaveURL(/\/minha-rotina$/);

  await account.click();
  await menu.getByRole('menuitem', { name: 'Meu perfil' }).click();
  await phone.page.getByLabel('Nome').fill('João B. Ferreira');
  await phone.pressBack();
  await phone.page.getByRole('button', { name: 'Descartar' }).click();
  await expect(phone.page).toHaveURL(/\/minha-rotina$/);

  // Not awaited yet: the listener has to be in place before the back button sends the app to the
  // background.
  const isInForeground = phone.page.evaluate(
    () =>
      new Promise((resolve) => {
        window.addEventListener('tovalin-connectivity', (event) =>
          resolve((event as CustomEvent).detail.foreground),
        );
      }),
  );
  await phone.pressBack();
  expect(await isInForeground).toBe(false);
});
