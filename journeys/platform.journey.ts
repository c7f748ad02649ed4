/*
 * Drives the platform-wide pages for users and Portals in a real browser, signed in as helena,
 * against a simulated backend that runs under the test's control. The tests act through roles and
 * labels, then check the page and, in places, the backend's own data or request log.
 * `backend.interference` holds, refuses or loses a response, and has to be set up before the click
 * that sends the request. Within a test the steps build on each other: a user or Portal created at
 * the start is linked, changed and blocked or deactivated further down.
 */
import { getAccountByEmail, getPortalByName } from '../standins/backend/data/backendData';
import { changePortal, expect, signIn, submitCredentials, test } from './harness';

test('a platform owner can create and block users, but not remove their own owner access', async ({
  page,
  backend,
  otherBrowser,
}) => {
  await signIn(page, backend, 'helena@tovalin.example', 'Mercados Sabiá');
  await page.getByRole('link', { name: 'Usuários Globais' }).click();
  const detail = page.getByRole('dialog', { name: 'Detalhe da identidade' });
  // Locators are looked up again at each use, so this stands for whichever dialog is last in the
  // page at that moment. While a question is open over the detail it means the question.
  const question = page.getByRole('dialog').last();
  // Filling replaces the previous search, and the click waits for the matching row. The calls
  // below are made with the detail closed. A row name matches as a substring, but two matching
  // rows would fail the click.
  async function lookUp(email: string) {
    await page.getByLabel('Busca geral').fill(email);
    await page.getByRole('row', { name: email }).click();
  }

  await lookUp('wagner@sabia.example');
  await expect(detail.getByText('Vínculo inativo')).toBeVisible();
  await detail.getByRole('button', { name: 'Fechar detalhe' }).click();

  await page.getByRole('button', { name: 'Novo usuário' }).click();
  await page.getByRole('textbox', { name: 'Nome' }).fill('Nina Prado');
  await page.getByRole('textbox', { name: 'E-mail' }).fill('nina@tovalin.example');
  await page.getByLabel('Suporte').check();
  // The reloaded list is held back until the password has been read, so the dialog has to show the
  // password without waiting for the list.
  const list = backend.interference.holdResponse('GET /identidades-globais');
  // Double clicks stand for impatient users. If the second click created another Nina with the
  // same address, `lookUp` would find two rows and fail.
  await page.getByRole('button', { name: 'Criar usuário' }).dblclick();
  // Read it before the dialog closes: the sign-in in the other browser needs exactly this
  // password.
  const password = await page.getByLabel('Senha temporária').inputValue();
  list.release();
  await question.getByRole('button', { name: 'Fechar' }).click();

  await lookUp('nina@tovalin.example');
  await detail.getByRole('button', { name: 'Vincular Portal' }).click();
  await question.getByLabel('Portal').click();
  await page.getByRole('option', { name: 'Mercados Sabiá' }).click();
  await question.getByRole('button', { name: 'Vincular Portal' }).dblclick();
  // A second active link from the double click would match this text twice, which Playwright
  // rejects.
  await expect(detail.getByText('Vínculo ativo')).toBeVisible();
  // Nina gets a session of her own here, which stays open beside Helena's and is needed again
  // after the block.
  await otherBrowser.goto('/login');
  await submitCredentials(otherBrowser, backend, 'nina@tovalin.example', password);
  await otherBrowser.getByRole('link', { name: 'Usuários Globais' }).click();
  // Wait for a row first: a count of zero buttons would also hold on a page that is still loading.
  await expect(otherBrowser.getByRole('row', { name: 'alice@' })).toBeVisible();
  // support users only read
  await expect(otherBrowser.getByRole('button', { name: /Novo usuário|Bloquear/ })).toHaveCount(0);

  await detail.getByRole('button', { name: 'Alterar e-mail global' }).click();
  await page.getByLabel('Novo e-mail').fill('nina.prado@tovalin.example');
  await page.getByLabel('Motivo da alteração').fill('Novo padrão');
  await page.getByLabel('Confirmação').fill('ALTERAR EMAIL');
  // The address changes in the backend while the form is open, so the form was filled in against
  // an outdated one. The first submission must therefore lead to a question naming the current
  // address, and only the second one changes it.
  getAccountByEmail(backend.data, 'nina@tovalin.example').email = 'nprado@tovalin.example';
  await question.getByRole('button', { name: 'Alterar e-mail' }).click();
  await expect(question).toContainText('Confirme a troca de nprado@tovalin.example');
  await question.getByRole('button', { name: 'Alterar e-mail' }).click();
  await expect(detail).toContainText('nina.prado@tovalin.example');

  await detail.getByRole('button', { name: 'Bloquear na plataforma' }).click();
  // The detail has a button of the same name, so this one is looked up within the question.
  const block = question.getByRole('button', { name: 'Bloquear na plataforma' });
  await page.getByLabel('Motivo do bloqueio').fill('Saiu da empresa');
  // The confirmation word is case-sensitive: lower case leaves the button disabled.
  await page.getByLabel('Digite BLOQUEAR').fill('bloquear');
  await expect(block).toBeDisabled();
  await page.getByLabel('Digite BLOQUEAR').fill('BLOQUEAR');
  await block.dblclick();
  await expect(detail.getByText('Saiu da empresa')).toBeVisible();
  // Nina's page is still open from before the block. Using it must end at the login page, so a
  // block also reaches sessions that already exist.
  await otherBrowser.getByLabel('Busca geral').fill('nina');
  await expect(otherBrowser).toHaveURL(/login/);
  await detail.getByRole('button', { name: 'Fechar detalhe' }).click();

  await lookUp('davi@tovalin.example');
  await detail.getByRole('button', { name: 'Remover acesso de Proprietário' }).click();
  await page.getByLabel('Digite REMOVER').fill('REMOVER');
  // the change is shown even if the details can't be loaded again
  backend.interference.refuse('GET /identidades-globais/*', 403, 'FORBIDDEN');
  await question.getByRole('button', { name: 'Remover acesso' }).dblclick();
  await expect(detail.getByText('Sem acesso de plataforma')).toBeVisible();
  await detail.getByRole('button', { name: 'Fechar detalhe' }).click();
  await lookUp('helena@tovalin.example');
  await expect(detail.getByRole('button', { name: 'Bloquear na plataforma' })).toBeHidden();
  await detail.getByRole('button', { name: 'Remover acesso de Proprietário' }).click();
  await expect(page.getByText('Você não pode remover seu próprio acesso de Proprietário.')).toBeVisible();
  // Davi's removal was double-clicked but sent one request, and Helena's attempt on herself sent
  // none: 1 + 0 = 1.
  expect(backend.log.matching('DELETE /identidades-globais/*/acessos-plataforma/*')).toHaveLength(1);
});

test('a user’s new password stays visible until the platform owner closes the dialog', async ({
  page,
  context,
  backend,
}) => {
  await signIn(page, backend, 'helena@tovalin.example', 'Mercados Sabiá');
  await page.getByRole('link', { name: 'Usuários Globais' }).click();
  await page.getByLabel('Busca geral').fill('otavio');
  await page.getByRole('row', { name: 'otavio@' }).click();
  await page.getByRole('button', { name: 'Redefinir senha' }).click();
  const reset = backend.interference.holdResponse('POST /identidades-globais/*/redefinir-senha');
  await page.getByRole('dialog').last().getByRole('button', { name: 'Redefinir senha' }).click();
  // Go back only once the request has reached the backend, so that the navigation happens while
  // the reset is pending.
  await reset.arrived;
  await page.goBack();
  // the password is shown to the user who requested it, and stays there when another tab changes the Portal
  const neighbour = await context.newPage();
  await neighbour.goto('/plataforma/identidades-globais');
  await changePortal(neighbour, 'Mercados Sabiá', 'Ipê Manutenção Predial');
  // This tab must have taken over the other Portal before the response is released, so the
  // password arrives after the switch.
  await expect(page.getByText('Ipê Manutenção Predial')).toBeVisible();
  reset.release();
  await expect(page.getByLabel('Senha temporária')).not.toHaveValue('');
  await page.goBack();
  await expect(page.getByRole('dialog').getByText('A senha temporária só aparece aqui.')).toBeVisible();
  await changePortal(neighbour, 'Ipê Manutenção Predial', 'Mercados Sabiá');
  await expect(page.getByText('Mercados Sabiá')).toBeVisible();
  await expect(page.getByLabel('Senha temporária')).not.toHaveValue('');
  await page.getByRole('dialog').getByRole('button', { name: 'Fechar', exact: true }).click();
  // With the dialog closed, going back leaves the page again, unlike the attempts above.
  await page.goBack();
  await expect(page).not.toHaveURL(/identidades-globais/);
});

test('a platform owner can create Portals, and decide which of them a support user may enter', async ({
  page,
  backend,
}) => {
  await signIn(page, backend, 'helena@tovalin.example', 'Mercados Sabiá');
  await page.getByRole('link', { name: 'Plataforma' }).click();
  const dialog = page.getByRole('dialog').last();
  const portal = page.getByRole('row', { name: 'Jabuti Logística' });

  await page.getByRole('button', { name: 'Novo Portal' }).click();
  await dialog.getByLabel('Nome', { exact: false }).first().fill('Jabuti Logística');
  // The last check digit is missing, so the button stays disabled until the full number is
  // entered.
  await dialog.getByLabel('CNPJ').fill('11.222.333/0001-8');
  await expect(dialog.getByRole('button', { name: 'Criar Portal' })).toBeDisabled();
  await dialog.getByLabel('CNPJ').fill('11.222.333/0001-81');
  // The response to the first click gets lost, and the retry is a double click. That makes three
  // clicks, yet the log may hold only one POST.
  backend.interference.loseResponse('POST /plataforma/portais');
  await dialog.getByRole('button', { name: 'Criar Portal' }).click();
  await expect(dialog).toContainText('Verifique sua conexão');
  await dialog.getByRole('button', { name: 'Criar Portal' }).dblclick();
  await expect(portal).toContainText('0 usuário(s) vinculado(s)');
  expect(backend.log.matching('POST /plataforma/portais')).toHaveLength(1);

  await portal.getByRole('button', { name: 'Editar Portal' }).click();
  const limit = dialog.getByLabel('Tamanho máximo por arquivo (MB)');
  // A fraction is rejected on saving, not while typing: focus returns to the field, whose
  // description gives the reason.
  await limit.fill('1,5');
  await dialog.getByRole('button', { name: 'Salvar Portal' }).click();
  await expect(limit).toBeFocused();
  await expect(limit).toHaveAccessibleDescription('Informe um número inteiro.');
  await limit.fill('12');
  await dialog.getByRole('button', { name: 'Salvar Portal' }).click();
  // The dialog closes once the limit is saved. The plain `expect` on the backend's data doesn't
  // retry, so it has to wait for this.
  await expect(dialog).toBeHidden();
  expect(getPortalByName(backend.data, 'Jabuti Logística').alvo_anexo_tamanho_max_mb).toBe(12);

  const ligia = page.getByRole('listitem').filter({ hasText: 'ligia@' });
  for (const name of ['Jabuti', 'Ipê', 'Sabiá']) {
    await ligia.getByRole('button', { name: 'Vincular' }).click();
    await dialog.getByLabel('Portal').click();
    await page.getByRole('option', { name }).click();
    await dialog.getByRole('button', { name: 'Vincular' }).dblclick();
    // Wait for each link before starting the next, as all rounds use the same button and dialog.
    await expect(ligia.getByRole('button', { name })).toBeVisible();
  }
  await portal.getByRole('link', { name: '1 usuário(s) vinculado(s)' }).click();
  await expect(page.getByRole('row', { name: /ligia@/ })).toBeVisible();
  const helena = page.getByRole('row', { name: /helena@/ });
  // Helena is filtered out because the link leads to the users of one Portal. The menu link drops
  // that filter, and going back restores it.
  await expect(helena).toBeHidden();
  await page.getByRole('link', { name: 'Usuários Globais' }).click();
  await expect(helena).toBeVisible();
  await page.goBack();
  await expect(helena).toBeHidden();
  await page.goBack();

  // a double click must not also remove the next Portal, which moves to the same place
  await ligia.getByRole('button', { name: 'Ipê' }).locator('svg').dblclick();
  await expect(ligia.getByRole('button', { name: 'Ipê' })).toBeHidden();
  // If the double click had removed Jabuti too, there would be no button left to click here.
  await ligia.getByRole('button', { name: 'Jabuti' }).locator('svg').click();
  await expect(ligia.getByRole('button', { name: 'Jabuti' })).toBeHidden();
  await expect(ligia.getByRole('button', { name: 'Sabiá' })).toBeVisible();

  await portal.getByRole('button', { name: 'Excluir Portal' }).click();
  await dialog.getByRole('button', { name: 'Confirmar' }).dblclick();
  // Deleting only deactivates: the row stays in the list.
  await expect(portal).toContainText('Inativo');
});

test('on a narrow screen, the list of 2,000 users can be sorted, and renders only a few cards', async ({
  page,
  backend,
}) => {
  const { accounts } = backend.data;
  const alice = getAccountByEmail(backend.data, 'alice@sabia.example');
  // Add the accounts before signing in, so the list has them when it first loads. The copies are
  // shallow: nested objects are shared with alice's account.
  for (let index = 0; index < 2000; index += 1) {
    const id = `identity-${index}`;
    accounts.set(id, { ...alice, id, nome: `Pessoa ${index}`, email: `pessoa${index}@sabia.example` });
  }
  await signIn(page, backend, 'helena@tovalin.example', 'Mercados Sabiá');
  await page.getByRole('link', { name: 'Usuários Globais' }).click();
  // The row count covers the whole list, 2,000 added users plus the few others, however many rows
  // are rendered.
  await expect(page.getByRole('table')).toHaveAttribute('aria-rowcount', /^20\d\d$/);
  await page.getByRole('button', { name: 'Colunas' }).click();
  await page.getByRole('checkbox', { name: 'Portais ativos' }).click();
  await page.keyboard.press('Escape');
  await expect(page.getByRole('columnheader', { name: 'Portais ativos' })).toBeHidden();

  // Resize without reloading, so the hidden column is still hidden when the cards appear.
  await page.setViewportSize({ width: 390, height: 800 });
  const cards = page.getByRole('list', { name: 'Usuários Globais' }).getByRole('listitem');
  // columns hidden in the table are still shown on cards
  await expect(cards.first()).toContainText('Portais ativos');
  expect(await cards.count()).toBeLessThan(100);
  await page.getByLabel('Ordenar por').click();
  await page.getByRole('option', { name: 'Nome global (Z–A)' }).click();
  // "Pessoa" sorts after "Alice", so in descending order Alice can't come first.
  await expect(cards.first()).not.toContainText('Alice');
});
