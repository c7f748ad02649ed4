/*
 * Follows a worker's phone that fills executions without a connection and later sends them,
 * through the send queue that holds them meanwhile. Each test lets the phone download what it
 * needs, switches on flight mode, and changes the backend's records while the phone can't see it,
 * so that the reconnection leads to a conflict. The rule behind the tests is that answers the
 * server didn't take stay readable on the phone until the worker discards them. Held responses
 * stop the sync halfway, where its intermediate states can be checked.
 */
import { randomUUID } from 'node:crypto';
import type { Page } from '@playwright/test';
import type { Backend } from '../standins/backend/backend';
import { getPortalByName } from '../standins/backend/data/backendData';
import { aimAt, expect, type Phone, signIn, test } from './harness';
import { findPlannedAudit, findQuestionCard, takePhoto } from './storeAudit';

const JOAO = 'joao@sabia.example';
const FORM = 'Anotação de visita';
const FORM_WITH_PHOTOS = 'Auditoria de padrão de loja';
const STALL = 'Foto da banca principal';
/**
 * The encoded `returnTo` leads back to “/minha-rotina” after the creation, where the new execution
 * can be opened.
 */
const CREATION = '/execucoes/nova/individual?returnTo=%2Fminha-rotina';
const UPLOAD = 'POST /execucoes/*/sincronizacao-local/db-first';

/** Returns the entries of the send queue, without the buttons below them. */
const entries = (page: Page) => page.getByTestId('routine-finalized-on-device').locator('button:has(p)');

/** Signs João in, lets his phone download everything, and disconnects it. */
async function downloadAndDisconnect(phone: Phone, backend: Backend) {
  const { page } = phone;
  await phone.open('/login');
  await signIn(page, backend, JOAO);
  await phone.open(CREATION);
  // Waits for the first request of the creation page, since a phone that hasn't begun to download
  // could also count as idle. Only then does waiting for the end make sense.
  await expect.poll(() => backend.log.matching('GET /execucoes/criacao-manual/*').length).toBeGreaterThan(0);
  await phone.waitUntilIdle();
  await phone.setFlightMode(true);
}

/**
 * Expects the creation page to be open, which is where `downloadAndDisconnect` leaves the phone.
 * An execution created offline has no number from the server yet and is shown as “#—”.
 */
async function createExecution(page: Page) {
  await page.getByRole('combobox', { name: 'Checklist' }).click();
  await page.getByRole('option', { name: FORM }).click();
  await page.getByRole('button', { name: 'Selecionar Loja' }).click();
  const targets = page.getByRole('dialog', { name: 'Selecionar Loja' });
  await targets.getByLabel('Busca geral').fill('LJ-0173');
  // Waits until the search has narrowed the list to one target, so that the click doesn't meet a
  // list that is still changing.
  await expect(targets.getByRole('radio')).toHaveCount(1);
  await targets.getByRole('radio', { name: 'LJ-0173' }).click();
  await targets.getByRole('button', { name: 'Confirmar seleção' }).click();
  await page.getByRole('combobox', { name: 'Executor' }).click();
  await page.getByRole('option', { name: 'João Batista Ferreira' }).click();
  await page.getByRole('button', { name: 'Confirmar criação' }).click();
  // The page and its dialog have a button with the same name. The first opens the dialog, and this
  // one confirms it.
  await page.getByRole('dialog').getByRole('button', { name: 'Confirmar criação' }).click();
}

/**
 * The name matches as a part of the label, so the button is also found with “Envio bloqueado:” in
 * front of it.
 */
const queueButton = (page: Page, count: number) =>
  page.getByRole('button', { name: `Fila de envio ${count}` });

/** Fills and finishes the first matching execution; the send queue then holds `waiting` ones. */
async function completeExecution(page: Page, name: RegExp, waiting: number, remark = '') {
  // A finished execution no longer matches here, so calling this twice with the same pattern
  // completes two different ones.
  await page.getByRole('button', { name }).filter({ hasText: FORM }).first().tap();
  await page.getByRole('textbox', { name: 'Com quem você falou?' }).fill('Gerente');
  await page.getByRole('textbox', { name: 'Assunto principal' }).fill('Escala');
  await page.getByRole('textbox', { name: 'Observação final' }).fill(remark);
  await page.getByRole('button', { name: 'Finalizar' }).tap();
  // Waits until the execution has entered the queue. Going on earlier could interrupt the saving
  // or pick the same execution again.
  await expect(queueButton(page, waiting)).toBeVisible();
}

async function pullToRefresh(page: Page) {
  // waits for the page, as the one before would take the gesture
  await expect(page.getByRole('heading', { name: 'Fila de envio' })).toBeVisible();
  // also waits until the page accepts touches, after the list has changed
  await page.getByRole('main').hover({ position: { x: 200, y: 300 } });
  // Playwright's own touchscreen can only tap, so the drag is sent through the DevTools protocol,
  // which needs a Chromium browser.
  const finger = await page.context().newCDPSession(page);
  // A `touchEnd` is sent without `y` and so with an empty list of points, as the protocol demands
  // once the finger is lifted.
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', y?: number) =>
    finger.send('Input.dispatchTouchEvent', { type, touchPoints: y ? [{ x: 200, y }] : [] });
  await touch('touchStart', 400);
  // Moves the finger down from 400 to 560 in three steps, so that the page sees a drag of 160
  // pixels instead of a jump.
  for (const y of [440, 500, 560]) await touch('touchMove', y);
  await touch('touchEnd');
}

test('an execution that was cancelled on the server stays in the send queue until it is discarded', async ({
  phone,
  backend,
}) => {
  await downloadAndDisconnect(phone, backend);
  const { page } = phone;
  await createExecution(page);
  await completeExecution(page, /#—/, 1);
  await completeExecution(page, /#\d/, 2, 'Voltar em maio');
  await completeExecution(page, /#\d/, 3, 'Loja fechada');
  await queueButton(page, 3).tap();
  // The order isn't simply that of finishing: the execution without a number was finished first
  // but comes last. The numbered ones keep their order, “Voltar em maio” before “Loja fechada”.
  await expect(entries(page)).toHaveText([
    /\d.*Aguardando envio/,
    /\d.*Aguardando envio/,
    /—.*Aguardando envio/,
  ]);

  const timesAsked = () => page.evaluate(() => window.phone.screenLock.timesAsked());
  // The counter may already have risen while the phone was set up, so only the difference is
  // checked.
  const askedBefore = await timesAsked();
  await page.evaluate(() => {
    window.phone.screenLock.engage();
    window.phone.lockVault();
    window.phone.screenLock.refuseNext();
  });
  // Refreshing needs the locked data and so asks for the screen lock, which is refused this once.
  // The page then has to offer a button instead of asking again by itself.
  await pullToRefresh(page);
  await expect(page.getByText('Desbloqueie o cofre para abrir os dados locais.')).toBeVisible();
  await page.getByRole('button', { name: 'Desbloquear dados locais' }).tap();
  await expect(entries(page)).toHaveCount(3);
  // One request for the refused attempt and one for the button. A third would mean that the worker
  // is asked again without having done anything.
  expect((await timesAsked()) - askedBefore).toBe(2);

  // The first entry will be sent and the second is cancelled on the server. Their labels are kept,
  // because the positions change as soon as an entry leaves the queue.
  const [sent, cancelled] = await entries(page).locator('p:first-child').allInnerTexts();
  for (const { record } of getPortalByName(backend.data, 'Mercados Sabiá').execucoes.values()) {
    if (cancelled?.endsWith(String(record.numero_execucao))) record.status = 'CANCELADA';
  }
  // Makes the creation of the third execution fail, so that one sync shows three outcomes: sent
  // and gone, cancelled but kept, and blocked.
  backend.interference.refuse('POST /execucoes', 409, 'EXECUTION_LIMIT_REACHED');
  const response = backend.interference.holdResponse(UPLOAD);
  await phone.setFlightMode(false);
  await expect(entries(page).filter({ hasText: sent })).toContainText('Enviando');
  response.release();
  await expect(entries(page)).toHaveText([/Cancelada no servidor · dados preservados/, /Envio bloqueado/]);

  // The second sync gets past the creation that was refused before. Holding the answers leaves the
  // execution half sent while the worker opens it and goes back, which must not keep it from
  // leaving the queue.
  const answers = backend.interference.holdResponse('POST /execucoes/*/respostas');
  await pullToRefresh(page);
  await answers.arrived;
  await entries(page).last().tap();
  await expect(page.getByTestId('runner-created-notice')).toContainText('aguardando envio');
  await page.getByRole('button', { name: 'Voltar para' }).first().tap();
  answers.release();
  await expect(entries(page)).toHaveText([/Cancelada no servidor/]);
  await page.getByRole('button', { name: 'Voltar' }).tap();
  await queueButton(page, 1).tap();
  await page.getByRole('button', { name: 'Visualizar dados' }).tap();
  await expect(page.getByRole('textbox', { name: 'Com quem você falou?' })).toHaveValue('Gerente');
  // This remark was given to the second numbered execution, which shows that the cancelled one
  // kept its own answers.
  await expect(page.getByRole('textbox', { name: 'Observação final' })).toHaveValue('Loja fechada');
  await page.getByRole('button', { name: 'Voltar para' }).first().tap();
  const confirm = page.getByRole('button', { name: 'Confirmar descarte' });
  const discard = page.getByRole('button', { name: 'Descartar dados locais' });
  // The place is taken before the dialog opens over it. The second tap of a hasty double tap then
  // falls on the dialog, where it must neither confirm the discard nor close the dialog.
  const secondTap = await aimAt(discard, 30);
  await discard.tap();
  await confirm.waitFor();
  await secondTap();
  await expect(page.getByRole('dialog')).toContainText(`${cancelled} · ${FORM}`);
  await confirm.tap();
  await expect(page.getByText('Nenhum registro no servidor foi alterado.')).toBeVisible();
  await expect(page.getByText('Nenhum registro de chamado aguardando envio.')).toBeVisible();
});

test('the send queue says why an execution is blocked, and which one has to wait for it', async ({
  phone,
  backend,
}) => {
  await downloadAndDisconnect(phone, backend);
  const { page } = phone;
  // A narrow screen, on which the longer label “Envio bloqueado: …” must still fit. The ratio of 1
  // below demands that the whole chip is visible.
  await page.setViewportSize({ width: 360, height: 740 });
  await phone.open('/minha-rotina');
  await completeExecution(page, /#\d/, 1);
  await completeExecution(page, /#\d/, 2);
  await queueButton(page, 2).tap();
  await expect(entries(page)).toHaveCount(2);
  const [given = ''] = await entries(page).locator('p:first-child').allInnerTexts();
  const { execucoes } = getPortalByName(backend.data, 'Mercados Sabiá');
  // Takes the last six characters of the label and compares them as numbers, so leading zeros
  // don't matter: a label ending in “000042” finds the execution 42.
  const record = [...execucoes.values()]
    .map((execution) => execution.record)
    .find(({ numero_execucao }) => Number(numero_execucao) === Number(given.slice(-6)));
  if (!record) throw new Error(`The office doesn't know of ${given}.`);
  // Gives the execution to another user while the phone is offline. The phone's copy is then
  // outdated, and sending it has to be refused.
  record.usuario_id = 'somebody else';
  await phone.setFlightMode(false);
  // The second execution isn't at fault itself, but has to name the one it waits for. The label is
  // put in lower case because it stands within a sentence here.
  await expect(entries(page)).toHaveText([
    /Envio bloqueado.*A preparação foi substituída no servidor/,
    new RegExp(`Aguardando envio.*depois do ${given.toLowerCase()}`),
  ]);
  await page.getByRole('button', { name: 'Voltar' }).tap();
  const chip = page.getByRole('button', { name: 'Envio bloqueado: Fila de envio 2' });
  await expect(chip).toBeInViewport({ ratio: 1 });
  // waits for the download after the reconnection, as the sync below starts only then
  await phone.waitUntilIdle();

  record.status = 'FINALIZADA';
  await chip.tap();
  // Holds the download that follows the sending. The entry's new state is then visible while the
  // refresh is still running.
  const download = backend.interference.holdResponse('POST /execucoes/minha-rotina/pacote');
  await pullToRefresh(page);
  // The list has a single entry again: a finished execution no longer holds up the one behind it,
  // which has been sent.
  await expect(entries(page)).toHaveText([/Já finalizada no servidor · dados preservados/]);
  // nothing may move under the worker's finger when the rest of the sync ends
  const view = page.getByRole('button', { name: 'Visualizar dados' });
  // Measured while the refresh is still running, as the next line confirms, and compared after its
  // end. Position and size both have to stay equal.
  const place = await view.boundingBox();
  await expect(page.getByLabel('Atualizando')).toBeVisible();
  download.release();
  await expect(page.getByLabel('Atualizando')).toBeHidden();
  expect(await view.boundingBox()).toEqual(place);
  await view.tap();
  await expect(page.getByRole('textbox', { name: 'Com quem você falou?' })).toHaveValue('Gerente');
  await page.getByRole('button', { name: 'Voltar para' }).first().tap();
  await expect(page.getByRole('button', { name: 'Descartar dados locais' })).toBeVisible();
});

test('if a planner removes a question, an execution filled offline is still sent without that answer', async ({
  phone,
  backend,
}) => {
  await downloadAndDisconnect(phone, backend);
  const { page } = phone;
  await page.setViewportSize({ width: 390, height: 740 });
  await createExecution(page);
  await completeExecution(page, /#—/, 1, 'Tudo certo');

  const { formularios, execucoes } = getPortalByName(backend.data, 'Mercados Sabiá');
  const form = [...formularios.values()].find(({ nome }) => nome === FORM);
  const questions = form?.secoes[0]?.questions;
  if (!form || !questions?.[0]) throw new Error('The sample form has changed.');
  // A new id makes this a different question, although it takes over the other properties. The
  // answer “Gerente” now belongs to no question, and the new question has no answer, so the entry
  // reports both problems.
  questions[0] = { ...questions[0], id: randomUUID(), titulo: 'Loja aberta?' };
  form.congelado = null;
  await phone.setFlightMode(false);
  await page.getByRole('button', { name: 'Envio bloqueado: Fila de envio 1' }).tap();
  await expect(entries(page)).toContainText('Responda a todas as perguntas obrigatórias antes de finalizar.');
  await expect(entries(page)).toContainText('“Com quem você falou?”: Esta pergunta não faz parte');

  // the worker can always stop waiting for the server
  const complete = page.getByRole('button', { name: 'Completar preenchimento' });
  // Keeps the first attempt waiting, so that the worker can give it up. The button has to be
  // usable again before the response comes, and the second attempt has to open the form with the
  // answers from the phone.
  const response = backend.interference.holdResponse('POST /execucoes/*/iniciar');
  await complete.tap();
  await page.getByRole('button', { name: 'Não aguardar' }).tap();
  await expect(complete).toBeEnabled();
  response.release();
  await complete.tap();
  await expect(page.getByRole('textbox', { name: 'Assunto principal' })).toHaveValue('Escala');
  await page.getByRole('textbox', { name: 'Loja aberta?' }).fill('Sim');
  await page.getByRole('button', { name: 'Finalizar' }).tap();
  // The execution was created on the phone, so the test doesn't know its number and looks for the
  // new answer instead. Until that has arrived the result is undefined, which is why the status is
  // polled.
  const filled = () =>
    [...execucoes.values()]
      .map(({ record }) => record)
      .find(({ respostas }) => respostas.some(({ valor_texto }) => valor_texto === 'Sim'));
  await expect.poll(() => filled()?.status).toBe('FINALIZADA');
  // Arrays have to agree in length even in `toMatchObject`, so there are exactly two answers. The
  // empty object accepts any answer, and since the search found “Sim”, it stands for that one.
  // “Gerente” was left out.
  expect(filled()).toMatchObject({
    observacao_final: 'Tudo certo',
    respostas: [{ valor_texto: 'Escala' }, {}],
  });

  // The entry stays in the queue although the execution was finished on the server, because the
  // phone holds the only copy of the answer that couldn't be sent.
  await phone.open('/fila-de-envio');
  await expect(entries(page)).toContainText('Enviada em parte');
  await page.getByRole('button', { name: 'Visualizar dados' }).tap();
  await expect(page.getByRole('textbox', { name: 'Com quem você falou?' })).toHaveValue('Gerente');
  await expect(page.getByTestId('runner-created-notice')).toContainText('não faz parte do formulário');
});

test('a worker can view and discard a photo that was refused as the execution had been cancelled', async ({
  phone,
  backend,
}) => {
  const { page } = phone;
  await phone.open('/login');
  // begun elsewhere, so its answers are sent one by one
  const { record } = findPlannedAudit(backend, JOAO);
  record.status = 'EM_ANDAMENTO';
  await signIn(page, backend, JOAO);
  await phone.waitUntilIdle();
  await phone.open(`/execucoes/${record.id}/executar?returnTo=/minha-rotina`);
  await expect(findQuestionCard(page, STALL)).toBeVisible();
  // The form has to be stored completely before the connection is cut, or the photo couldn't be
  // added offline.
  await phone.waitUntilIdle();
  await phone.setFlightMode(true);
  await takePhoto(page, STALL);
  await expect(page.getByText('1 evidência guardada neste dispositivo')).toBeVisible();

  // Cancelled after the photo was taken but before the phone is connected, so the first attempt to
  // send it already meets the cancellation.
  record.status = 'CANCELADA';
  await phone.setFlightMode(false);
  await expect(page.getByTestId('refused-files')).toContainText('O servidor não recebeu 1 foto');
  await phone.open('/minha-rotina');
  await page.getByRole('button', { name: 'Envio bloqueado: Fila de envio 1' }).tap();
  await expect(entries(page)).toContainText(FORM_WITH_PHOTOS);
  await page.getByRole('button', { name: 'Visualizar dados' }).tap();
  // The refusal must not delete the photo: the worker can still look at it before deciding to
  // discard it.
  await expect(findQuestionCard(page, STALL).getByRole('img', { name: 'Foto pendente' })).toBeVisible();
  await page.getByRole('button', { name: 'Voltar para' }).first().tap();

  // The refused photo is still on the phone at this point. It must not keep the update from
  // getting as far as the request for permission.
  await page.evaluate(() => window.phone.updates.release('1.0.191'));
  await phone.open('/meu-perfil');
  await page.getByRole('button', { name: 'Atualizar aplicativo' }).tap();
  const update = page.getByRole('dialog', { name: 'Atualizar Tovalin' });
  await update.getByRole('button', { name: 'Atualizar agora' }).tap();
  await expect(update.getByRole('alert')).toContainText('Autorize a atualização', { timeout: 90_000 });

  // After the attempted update the photo is still in the queue, and discarding it is what finally
  // empties the queue.
  await phone.open('/fila-de-envio');
  await page.getByRole('button', { name: 'Descartar dados locais' }).tap();
  await page.getByRole('button', { name: 'Confirmar descarte' }).tap();
  await expect(page.getByText('Nenhum registro de chamado aguardando envio.')).toBeVisible();
});
