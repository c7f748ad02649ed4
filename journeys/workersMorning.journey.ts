import { getAccountByEmail, getPortalByName } from '../standins/backend/data/backendData';
import { listAccessibilityFaults } from './accessibilityFaults';
import { expect, signIn, test } from './harness';
import { allowGeolocation, findPlannedAudit, findQuestionCard } from './storeAudit';

test('an execution started offline is listed as in progress, even after the app was killed', async ({
  phone,
  backend,
}) => {
  const { page } = phone;
  await allowGeolocation(page.context());
  // the phone's status bar covers the top of the pages
  const device = await page.context().newCDPSession(page);
  // Sets the inset through the DevTools protocol, which Playwright offers for Chromium alone. The
  // position check of the alert further down depends on it.
  await device.send('Emulation.setSafeAreaInsetsOverride', { insets: { top: 40 } });
  await phone.open('/login');
  await signIn(page, backend, 'joao@sabia.example');
  const pending = page.getByTestId('routine-chip-PENDENTE');
  const underWay = page.getByTestId('routine-chip-EM_ANDAMENTO');
  // These counts are the baseline: starting one execution must turn 23 and 3 into 22 and 4.
  await expect(pending).toHaveText('Pendentes 23');
  await expect(underWay).toHaveText('Em andamento 3');
  // Comparing with an empty list, rather than checking a length, prints the faults themselves when
  // the test fails.
  expect(await listAccessibilityFaults(page)).toEqual([]);

  const doors = 'Horário em que as portas abriram';
  await underWay.tap();
  const openedShop = { name: 'Continuar preenchimento — Chamado #000216' };
  await page.getByRole('button', openedShop).tap();
  await expect(findQuestionCard(page, doors)).toBeVisible();
  // This execution is opened again at the end of the test, after flight mode began, so its
  // contents must have reached the phone before the test goes on.
  await phone.waitUntilIdle();
  await phone.pressBack();
  await pending.tap();

  await page.getByRole('searchbox', { name: 'Buscar chamados' }).fill('361');
  const audit = page.getByRole('button', { name: 'Iniciar preenchimento — Chamado #000361' });
  // the work package makes this execution available offline
  await expect(audit).toBeVisible({ timeout: 30_000 });
  // Flight mode starts after the card has appeared, and the test doesn't switch it off again.
  // Starting, answering, killing and reopening all have to work from what the phone has stored.
  await phone.setFlightMode(true);
  await audit.tap();
  // Nothing is pressed to save this answer. Going back right after typing must not lose it, which
  // is checked once the app has been killed and reopened.
  await findQuestionCard(page, 'Quem acompanhou a visita?').getByRole('textbox').fill('Maria da Silva');
  await phone.pressBack();

  await expect(pending).toHaveText('Pendentes 22');
  // Playwright matches a string name as a part of the accessible name, so `card(337)` finds any
  // button containing "Chamado #000337", whatever words stand before it. The three fixed zeros fit
  // numbers of three digits.
  const card = (number: number) => page.getByRole('button', { name: `Chamado #000${number}` });
  // This execution can't be opened offline, so the tap must lead to a message about the
  // connection.
  await card(337).tap();
  await expect(page.getByRole('alert')).toContainText('conexão');
  await expect(page.getByRole('alert')).toBeInViewport({ ratio: 1 });
  const portalBar = await page.getByRole('banner').boundingBox();
  const refusal = await page.getByRole('alert').boundingBox();
  // Being in the viewport doesn't rule out being covered by the header, so the boxes are compared
  // too: with a header starting at 40 and 56 high, the alert would have to start below 96. A
  // missing alert yields undefined, which fails the comparison.
  expect(refusal?.y).toBeGreaterThan((portalBar?.y ?? 0) + (portalBar?.height ?? 0));
  // waits until the card accepts presses: until then, Playwright scrolls the page to try again
  await card(311).tap({ trial: true });
  // Measures how far card 260 lies from the top of the viewport, not how tall it is, so the value
  // changes whenever the list scrolls.
  const height = async () => (await card(260).boundingBox())?.y;
  const leftAt = (await height()) ?? 0;
  await card(311).tap();
  await expect(findQuestionCard(page, 'Quem acompanhou a visita?')).toBeVisible();
  await phone.pressBack();
  // A precision of -1 accepts a difference of less than 5 pixels (10 / 2). Polling gives the list
  // time to scroll back after the return.
  await expect.poll(height).toBeCloseTo(leftAt, -1);
  await underWay.tap();
  await expect(page).toHaveURL(/status=EM_ANDAMENTO/);

  // Read before the kill, as the reopened app must start at the same address, including the status
  // filter checked above.
  const { pathname, search } = new URL(page.url());
  await phone.killAndReopen(pathname + search);
  // From here on, elements are looked up through `phone.page`, because locators made from the
  // earlier `page` stay tied to it. The count is 3 plus the one started offline.
  await expect(phone.page.getByTestId('routine-chip-EM_ANDAMENTO')).toHaveText('Em andamento 4');
  // The rows must agree with the number on the chip, so the execution started offline has to be
  // listed and not merely counted.
  await expect(phone.page.getByRole('listitem')).toHaveCount(4);
  await phone.page.getByRole('button', { name: 'Continuar preenchimento — Chamado #000361' }).tap();
  await expect(findQuestionCard(phone.page, 'Quem acompanhou a visita?').getByRole('textbox')).toHaveValue(
    'Maria da Silva',
  );
  // begun in a browser, it isn't in the work package, but was opened online before
  await phone.pressBack();
  await phone.page.getByRole('button', openedShop).tap();
  await expect(findQuestionCard(phone.page, doors).locator('input')).not.toHaveValue('');
});

test('a worker can open an execution online even if the phone could not download it in advance', async ({
  phone,
  backend,
}) => {
  const { page } = phone;
  await allowGeolocation(page.context());
  await phone.open('/login');
  // refuses every request, as the phone also sends some by itself
  backend.interference.refuse('POST /execucoes/minha-rotina/pacote', 503, 'UNAVAILABLE', 99);
  await signIn(page, backend, 'joao@sabia.example');
  await expect(page.getByText('Não foi possível atualizar agora.')).toBeVisible();
  // Ends the refusals, then waits for the phone's own requests to settle, so that the lost
  // response belongs to the refresh tapped below.
  backend.interference.clear();
  await phone.waitUntilIdle();
  backend.interference.loseResponse('GET /execucoes/minha-rotina/escopos');
  await page.getByRole('button', { name: 'Atualizar agora' }).tap();
  const unprepared = page.getByRole('button', { name: 'Chamado' }).filter({ hasText: 'Conexão necessária' });
  // One tap may come too early to open anything, so tap and address check are repeated together.
  // Each round waits up to 3 seconds; the number of rounds is bounded by the test's own time
  // limit.
  await expect(async () => {
    await unprepared.first().tap();
    await expect(page).toHaveURL(/executar/, { timeout: 3000 });
  }).toPass();
});

test('the phone repeats the refresh of the worker’s list if the response got lost', async ({
  phone,
  backend,
}) => {
  const { page } = phone;
  await phone.open('/login');
  await signIn(page, backend, 'patricia@sabia.example');
  await phone.open('/minha-rotina?tab=revisoes');
  await expect(page.getByRole('button', { name: 'Para revisar 4' })).toBeVisible();
  await phone.waitUntilIdle();
  const { id } = getAccountByEmail(backend.data, 'patricia@sabia.example');
  // Returning `[]` drops an execution and returning the review keeps it, so `flatMap` filters and
  // maps in one pass. The destructuring takes the first match, or undefined if there is none.
  const [review] = [...getPortalByName(backend.data, 'Mercados Sabiá').execucoes.values()].flatMap(
    ({ revisao }) => (revisao?.revisor_usuario_id === id && revisao.status === 'PENDENTE' ? revisao : []),
  );
  if (!review) throw new Error('No review waits for Patrícia.');
  // Hands the review to another reviewer in the backend's data. The page still shows 4 and can
  // learn of the 3 through a successful refresh alone.
  review.revisor_usuario_id = getAccountByEmail(backend.data, 'renata@sabia.example').id;
  backend.interference.loseResponse('GET /execucoes/minha-rotina/revisoes');
  await page.getByRole('button', { name: 'Atualizar agora' }).tap();
  // The button was tapped once and that response got lost, so this count proves that the request
  // was repeated without the user.
  await expect(page.getByRole('button', { name: 'Para revisar 3' })).toBeVisible();

  await phone.open('/minha-rotina?escopo=EQUIPE');
  await phone.waitUntilIdle();
  // The pattern demands a digit, so reading the text waits until the count has loaded.
  const pending = page.getByRole('button', { name: /^Pendentes \d/ });
  const before = await pending.innerText();
  // Finishing a planned audit behind the page's back makes the number of pending executions differ
  // from `before`.
  findPlannedAudit(backend, 'joao@sabia.example').record.status = 'FINALIZADA';
  backend.interference.loseResponse('GET /execucoes/minha-rotina');
  await page.getByRole('button', { name: 'Atualizar agora' }).tap();
  await expect(pending).not.toHaveText(before);

  // even if the list can't be loaded again, the team's executions can be opened
  const page502 = { status: 502, contentType: 'text/html', body: '<h1>502 Bad Gateway</h1>' };
  // Answered inside the browser, so the backend stays intact and just the team's list fails, with
  // HTML where the app expects data.
  await page.route(/minha-rotina\?escopo=EQUIPE/, (route) => route.fulfill(page502));
  await page.getByRole('button', { name: 'Atualizar agora' }).tap();
  const visit = page.getByRole('button', { name: /Chamado #.*João Batista/ }).nth(1);
  // The second round starts from the list as it is restored by going back, while its request still
  // fails.
  for (let opened = 0; opened < 2; opened += 1) {
    await expect(async () => {
      await visit.tap();
      await expect(page).toHaveURL(/executar/, { timeout: 5000 });
    }).toPass({ timeout: 40_000 });
    await page.goBack();
  }
});

test('an execution that starts slowly does not open after the worker has gone to another page', async ({
  page,
  context,
  backend,
}) => {
  await allowGeolocation(context);
  await signIn(page, backend, 'joao@sabia.example');
  await page.getByRole('button', { name: 'Pendentes' }).click();
  // The response must be held before the click, and `arrived` awaited before leaving the page;
  // otherwise the start might never be sent or might be answered too early.
  const start = backend.interference.holdResponse('POST /execucoes/*/iniciar');
  await page.getByRole('button', { name: 'Iniciar chamado' }).first().click();
  await start.arrived;
  await expect(page.getByRole('button', { name: 'Iniciar chamado' }).first()).toBeDisabled();

  await page.getByRole('link', { name: 'Lojas' }).click();
  // Waits until the list is gone, so that the response is released when the worker is really on
  // another page.
  await expect(page.getByRole('button', { name: 'Pendentes' })).toBeHidden();
  start.release();
  await page.getByRole('link', { name: 'Meus Chamados' }).click();
  // The start still took effect on the backend, though its screen must not open by itself.
  await expect(page.getByRole('button', { name: 'Em andamento' })).toContainText('4');
  await expect(page).toHaveURL(/minha-rotina/);

  // an execution that was started after the list was loaded opens at the next click, so the list must not be refetched
  await page.route('**/execucoes/minha-rotina?*', () => {});
  for (const { record } of getPortalByName(backend.data, 'Mercados Sabiá').execucoes.values()) {
    // The page still offers to start these executions although the backend regards them as under
    // way; the click must open one all the same.
    if (record.status === 'PENDENTE') record.status = 'EM_ANDAMENTO';
  }
  await page.getByRole('button', { name: 'Iniciar chamado' }).first().click();
  await expect(page).toHaveURL(/executar/);
});

test('a team leader who returns from an execution finds it again at the same place in the list', async ({
  page,
  backend,
}) => {
  await signIn(page, backend, 'patricia@sabia.example');
  await page.goto('/minha-rotina?escopo=EQUIPE');
  await page.getByRole('button', { name: 'Filtros' }).click();
  await page.getByRole('combobox', { name: 'Checklist' }).click();
  const offered = page.getByRole('option');
  await expect(offered.nth(1)).toBeVisible();
  // `evaluateAll` doesn't wait for elements, hence the check for a second option above. Both
  // clicks happen in one pass inside the page.
  await offered.evaluateAll((options) => {
    for (const option of options.slice(0, 2)) (option as HTMLElement).click();
  });
  // The address must carry two forms, since the list is rebuilt from it after the return.
  await expect(page).toHaveURL(/formularioId=.+formularioId=/);
  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: 'Fechar filtros' }).click();

  const worker = page.getByRole('region', { name: 'João Batista Ferreira' });
  await worker.getByRole('button', { name: 'João Batista Ferreira' }).click();
  await worker.getByRole('button', { name: /^Pendentes/ }).click();
  // The last row lies furthest down. The locator is evaluated anew after the return, so it finds
  // the row only if the worker's group and the pending list are open again, and the final check
  // also needs the scroll position restored.
  const work = worker.getByRole('list', { name: 'Pendentes' }).getByRole('listitem').last();
  // rows are hidden until the list has expanded
  await page.waitForFunction(() => document.getAnimations().length === 0);
  await work.getByText(/^Chamado/).click();
  await expect(page).toHaveURL(/execucoes/);
  await page.goBack();
  await expect(work).toBeInViewport();
});
