/*
 * Tests of the app on a phone that can lose its network, its location or its whole process while a
 * form is open. The phone keeps its own copy of the forms and sends a finished execution when it
 * is connected, so a test signs in and waits until the phone is idle before it relies on that
 * copy. The test controls the device through `phone` from outside and through window.phone from
 * within the page. Changes made elsewhere are simulated by editing the backend's live records,
 * after which the phone must catch up.
 */
import { getAccountByEmail } from '../standins/backend/data/backendData';
import { signIn, test } from './harness';
import {
  allowGeolocation,
  drawSignature,
  expect,
  fillFirstPage,
  findPlannedAudit,
  findQuestionCard,
  readStoredAnswers,
  requestCorrection,
  takePhoto,
} from './storeAudit';

test('a form filled offline is sent completely after reconnecting, although the app was killed', async ({
  phone,
  otherBrowser,
  backend,
}) => {
  test.setTimeout(180_000);
  await allowGeolocation(phone.page.context());
  const audit = findPlannedAudit(backend, 'joao@sabia.example');
  const runner = `/execucoes/${audit.record.id}/executar?returnTo=/minha-rotina`;
  await phone.open('/login');
  await signIn(phone.page, backend, 'joao@sabia.example');
  // The forms have to be on the phone before flight mode begins, or the form could not be opened
  // below.
  await phone.waitUntilIdle();
  await phone.setFlightMode(true);
  await phone.open(runner);
  await expect(findQuestionCard(phone.page, 'Quem acompanhou a visita?')).toBeVisible();

  const switchLocation = (on: boolean) =>
    phone.page.evaluate((isOn) => window.phone.location.switchOn(isOn), on);
  await switchLocation(false);
  await phone.open(runner);
  await expect(phone.page.getByRole('dialog')).toContainText('Localização do dispositivo desativada');
  await phone.pressBack();
  await switchLocation(true);
  // the app will be killed before a position is found
  await phone.page.evaluate(() => window.phone.location.findSignal(false));
  await phone.page.getByRole('button', { name: 'Verificar localização' }).click();
  // No position has been found at this point and none will be before the app is killed, yet the
  // form can be filled in.
  await fillFirstPage(phone.page);
  const [proof, stall] = ['Fotografe o problema da fachada', 'Foto da banca principal'];
  await takePhoto(phone.page, proof);
  await expect(findQuestionCard(phone.page, proof)).toContainText('1 foto(s) salva(s)');
  // Counts the pieces of media that have been handed over to the phone's storage so far.
  const storing = () =>
    phone.page.evaluate(
      () => window.phone.calls().filter(({ operation }) => operation === 'stageMediaChunk').length,
    );
  const stored = await storing();
  await takePhoto(phone.page, stall);
  // Polls every 10 ms to catch the moment when the first piece of the second photo is stored, so
  // that the kill falls as close to the middle of the storing as possible. Playwright's default
  // intervals grow to a second and could miss it.
  await expect.poll(storing, { intervals: [10] }).toBeGreaterThan(stored);
  await phone.killAndReopen(runner);
  // Taken from the phone again after the restart, so that the following steps work with the
  // reopened app.
  const { page } = phone;
  await page.evaluate(() => window.phone.location.findSignal(true));
  await expect(findQuestionCard(page, stall)).toContainText('1 foto(s) salva(s)');

  const next = page.getByRole('button', { name: 'Próxima seção' });
  // Not awaited here: the observer has to be watching before the button is pressed. It resolves
  // when the button has left the document, with the text of whatever button is then at the same
  // place.
  const underSecondTap = next.evaluate(
    (button) =>
      new Promise<string | null | undefined>((resolve) => {
        const { x, y, width, height } = button.getBoundingClientRect();
        new MutationObserver((_, watch) => {
          if (button.isConnected) return;
          watch.disconnect();
          // Uses the centre measured before the press: a button at x = 200 that is 100 wide gives
          // 250. A second tap of a quick double tap would land there.
          const hit = document.elementFromPoint(x + width / 2, y + height / 2);
          resolve(hit?.closest('button')?.textContent);
        }).observe(document.body, { childList: true, subtree: true });
      }),
  );
  await next.click();
  // Undefined means that no button is at that place, so a second tap can't press one on the new
  // page by accident.
  expect(await underSecondTap).toBeUndefined();
  const comment = findQuestionCard(page, 'Comentários para a gerência').getByRole('textbox');
  await comment.fill('Loja em ordem');
  await drawSignature(page, 'Assinatura da gerência');
  await page.getByLabel('Observação final').fill('Voltar em maio');
  await page.getByRole('button', { name: 'Finalizar' }).click();
  await expect(page).toHaveURL(/\/minha-rotina/);
  // Finished on the phone, but the backend doesn't know yet, as the phone is still in flight mode.
  expect(audit.record.status).toBe('PENDENTE');

  await phone.setFlightMode(false);
  // Reconnecting is all the test does: the phone must send the answers, photos and signature and
  // finish the execution by itself.
  await expect.poll(() => audit.record.status, { timeout: 60_000 }).toBe('AGUARDANDO_REVISAO');
  const sent = {
    'Quem acompanhou a visita?': 'Maria',
    'A fachada está limpa e iluminada?': false,
    [proof]: 'FOTO',
    'Organização do estacionamento': 4,
    'Frescor dos produtos expostos': 'Ótimo',
    'O que você encontrou no setor?': 'Reposição em dia,Produtos amassados',
    'Nota geral do setor': 8.5,
    [stall]: 'FOTO',
    'Movimento da loja': 'Alto',
    'Desde que horas há mais movimento?': '17:30',
    'Quantos caixas estavam abertos?': 3,
    'Havia fila com mais de cinco pessoas?': true,
    'Quantas pessoas havia na maior fila?': 9,
    'Comentários para a gerência': 'Loja em ordem',
    'Assinatura da gerência': 'ASSINATURA',
  };
  expect(readStoredAnswers(audit)).toEqual(sent);
  // The start was recorded while there was no signal and the end after it had come back, so the
  // two differ.
  expect(audit.record).toMatchObject({
    geolocalizacao_inicio: { status_localizacao: 'TIMEOUT' },
    geolocalizacao_fim: { status_localizacao: 'CAPTURADA' },
  });

  const wish = 'Diga também o que falta.';
  await requestCorrection(otherBrowser, backend, audit, 'Comentários para a gerência', wish);
  await phone.open('/minha-rotina?status=CORRECAO_SOLICITADA');
  // Allows for leading zeros and ends at a word boundary: number 12 matches "#0012" but not
  // "#00123".
  await page.getByRole('button', { name: new RegExp(`#0*${audit.record.numero_execucao}\\b`) }).click();
  await expect(page.getByText('Correção solicitada pelo revisor')).toBeVisible();
  await page.getByRole('button', { name: 'Próxima seção' }).click();
  await expect(findQuestionCard(page, 'Comentários para a gerência')).toContainText(wish);
  await comment.fill('Loja em ordem, falta trocar o letreiro');
  await page.getByRole('button', { name: 'Reenviar' }).click();
  await expect.poll(() => audit.record.status, { timeout: 60_000 }).toBe('AGUARDANDO_REVISAO');
  // Only the corrected comment may differ. The photos and other answers must survive the second
  // sending.
  expect(readStoredAnswers(audit)).toEqual({
    ...sent,
    'Comentários para a gerência': 'Loja em ordem, falta trocar o letreiro',
  });
});

test('a worker who denied access to the location can fill the form after allowing it in the settings', async ({
  phone,
  backend,
}) => {
  const { page } = phone;
  await allowGeolocation(page.context());
  const audit = findPlannedAudit(backend, 'joao@sabia.example');
  // Counts how often the app has asked the system for the permission, since asking too often is
  // what this test is about.
  const timesAsked = () =>
    page.evaluate(
      () => window.phone.calls().filter(({ operation }) => operation === 'requestLocationPermission').length,
    );
  await phone.open('/login');
  await signIn(page, backend, 'joao@sabia.example');
  await phone.waitUntilIdle();
  await page.evaluate(() => window.phone.location.allow(false));
  await phone.open('/minha-rotina?view=mapa');
  await phone.waitUntilIdle();
  // The map alone must not ask, even though the permission is missing. Only opening a form may.
  expect(await timesAsked()).toBe(0);

  await phone.open(`/execucoes/${audit.record.id}/executar?returnTo=/minha-rotina`);
  const dialog = page.getByRole('dialog');
  await expect(dialog).toContainText('Permissão de localização necessária');
  await phone.waitUntilIdle();
  expect(await timesAsked()).toBe(1);
  // Two quick presses must lead to a single request, so the total goes from 1 to 2 and not to 3.
  await dialog.getByRole('button', { name: 'Verificar novamente' }).dblclick();
  await expect(dialog).toContainText('continua negada');
  await phone.waitUntilIdle();
  expect(await timesAsked()).toBe(2);
  await phone.pressBack();
  await expect(dialog).toBeHidden();

  const companion = findQuestionCard(page, 'Quem acompanhou a visita?').getByRole('textbox');
  await expect(companion).toBeDisabled();
  // The permission changes while the app is in the background, as it does in the phone's settings.
  // Coming back to the foreground must be enough to unlock the form, without another press or
  // reload.
  await page.evaluate(() => {
    window.phone.toBackground();
    window.phone.location.allow(true);
    window.phone.toForeground();
  });
  await expect(companion).toBeEnabled();
});

test('an open form says that its execution was cancelled, finished or reassigned elsewhere', async ({
  phone,
  backend,
}) => {
  test.slow();
  const { page } = phone;
  await allowGeolocation(page.context());
  await phone.open('/login');
  const { record: early } = findPlannedAudit(backend, 'raissa@sabia.example');
  // Gives this worker one more execution before signing in, so that there is one to open while the
  // first download is held.
  early.usuario_id = getAccountByEmail(backend.data, 'joao@sabia.example').id;
  const firstDownload = backend.interference.holdResponse('POST /execucoes/minha-rotina/pacote', 9);
  await signIn(page, backend, 'joao@sabia.example');
  // Looks up an audit at each call, because the one before has been cancelled, finished or given
  // away by then. The first wait lets the phone get its copy, and the second ensures that the
  // later change meets a form at rest.
  const openAudit = async () => {
    const audit = findPlannedAudit(backend, 'joao@sabia.example');
    await phone.waitUntilIdle();
    await phone.open(`/execucoes/${audit.record.id}/executar?returnTo=/minha-rotina`);
    await expect(findQuestionCard(page, 'Quem acompanhou a visita?')).toBeVisible();
    await phone.waitUntilIdle();
    return audit.record;
  };
  // Wakes up the synchronisation at once, so the test need not wait for it to run on its own.
  const download = () =>
    page.evaluate(() => window.dispatchEvent(new Event('tovalin-background-sync-wakeup')));

  await firstDownload.arrived;
  // the phone has no copy of this form yet to fall back on
  backend.interference.loseResponse(`GET /execucoes/${early.id}/estrutura`);
  await phone.open(`/execucoes/${early.id}/executar?returnTo=/minha-rotina`);
  await expect(findQuestionCard(page, 'Quem acompanhou a visita?')).toBeVisible();
  firstDownload.release();
  await phone.waitUntilIdle();
  early.status = 'CANCELADA';
  await download();
  await expect(page.getByText('cancelado e disponível somente para consulta')).toBeVisible();

  // The same cancellation again, but this time the phone already had its own copy when the form
  // was opened.
  (await openAudit()).status = 'CANCELADA';
  await download();
  await expect(page.getByText('cancelado e disponível somente para consulta')).toBeVisible();

  const finished = await openAudit();
  const typed = findQuestionCard(page, 'Quem acompanhou a visita?').getByRole('textbox');
  // The phone has an answer of its own when the execution turns out to be finished elsewhere, and
  // must still report that.
  await typed.fill('Maria');
  await typed.blur();
  await phone.waitUntilIdle();
  finished.status = 'AGUARDANDO_REVISAO';
  await download();
  await expect(page.getByText('Execução já enviada para revisão')).toBeVisible();

  (await openAudit()).usuario_id = getAccountByEmail(backend.data, 'marcos@sabia.example').id;
  await download();
  await expect(page.getByText('A atribuição desta execução foi removida')).toBeVisible();

  const begun = findPlannedAudit(backend, 'raissa@sabia.example');
  Object.assign(begun.record, { usuario_id: early.usuario_id, status: 'EM_ANDAMENTO' });
  await download();
  await phone.waitUntilIdle();
  await phone.open(`/execucoes/${begun.record.id}/executar?returnTo=/minha-rotina`);
  const companion = findQuestionCard(page, 'Quem acompanhou a visita?').getByRole('textbox');
  await expect(companion).toBeVisible();
  await phone.waitUntilIdle();
  // The status changes while the phone is offline. Here it is the reconnection that brings the
  // news, not the wake-up event.
  await phone.setFlightMode(true);
  begun.record.status = 'CORRECAO_SOLICITADA';
  await phone.setFlightMode(false);
  await expect(page.getByText('Correção solicitada pelo revisor')).toBeVisible();
  await companion.fill('Maria');
  await companion.blur();
  await expect.poll(() => readStoredAnswers(begun)).toEqual({ 'Quem acompanhou a visita?': 'Maria' });
});

test('a late response of the server does not replace a form that the phone has opened from its own copy', async ({
  phone,
  backend,
}) => {
  const { page } = phone;
  await allowGeolocation(page.context());
  const { record } = findPlannedAudit(backend, 'joao@sabia.example');
  // Both this response and the one for the form are held, so the test decides which of them comes
  // first.
  const download = backend.interference.holdResponse('POST /execucoes/minha-rotina/pacote');
  await phone.open('/login');
  await signIn(page, backend, 'joao@sabia.example');
  await download.arrived;
  const response = backend.interference.holdResponse(`GET /execucoes/${record.id}/estrutura`);
  // Moves to the form within the running app, as a new page load would start over. pushState fires
  // no event by itself, so popstate is dispatched by hand to let the app notice the new address.
  await page.evaluate((address) => {
    history.pushState(null, '', address);
    window.dispatchEvent(new PopStateEvent('popstate'));
  }, `/execucoes/${record.id}/executar?returnTo=/minha-rotina`);
  await response.arrived;
  // The download arrives first, so the form that appears now can only come from the phone's copy.
  download.release();
  const clean = findQuestionCard(page, 'A fachada está limpa e iluminada?').getByRole('radio', {
    name: 'Sim',
  });
  await clean.check();
  // The late response knows nothing of the "Sim" chosen above. If it replaced the form, that
  // choice would be gone.
  response.release();
  await phone.waitUntilIdle();
  await findQuestionCard(page, 'Quem acompanhou a visita?').getByRole('textbox').fill('Maria');
  // Leaves the text field, so its answer is stored, too, before the choice is checked.
  await clean.focus();
  await phone.waitUntilIdle();
  await expect(clean).toBeChecked();
  // the answers are sent with the whole execution, not one by one
  expect(backend.log.matching('POST /execucoes/*/respostas')).toHaveLength(0);
});
