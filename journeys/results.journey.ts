/*
 * Follows the result of an audit from the worker's answers to reading, exporting and correcting
 * it, on a desktop page and on a phone. Most tests first shrink a planned audit to two questions,
 * then answer them in the browser and compare the page with the backend's record. The phone tests
 * switch flight mode on and off, and refuse, hold or lose responses in between, to see whether the
 * page keeps unsent answers and catches up later. Interference has to be set up before the
 * connection returns, and the phone is given time to become idle before it goes offline.
 */
import { randomUUID } from 'node:crypto';
import sharp from 'sharp';
import type { FormSnapshot } from '../src/form/records/formRecords';
import { question, section } from '../src/form/testForm';
import type { Backend } from '../standins/backend/backend';
import { getPortalByName } from '../standins/backend/data/backendData';
import type { Execution } from '../standins/backend/data/executions';
import { changeFrozenForm } from '../standins/backend/testing/frozenForm';
import { signIn, test } from './harness';
import {
  allowGeolocation,
  expect,
  findPlannedAudit,
  findQuestionCard,
  requestCorrection,
  takePhoto,
} from './storeAudit';

test.use({ permissions: ['geolocation'], geolocation: { latitude: -23.55, longitude: -46.63 } });

/**
 * Both texts must equal the titles of questions in the planned audit. Questions with other titles
 * are dropped below.
 */
const VISITOR = 'Quem acompanhou a visita?';
const STALL = 'Foto da banca principal';

/** Reduces a planned audit to two questions, one of them with an illustration of what to photograph. */
function prepareShortAudit(backend: Backend): Execution {
  const audit = findPlannedAudit(backend, 'joao@sabia.example');
  changeFrozenForm(audit.record, keepTwoQuestions);
  return audit;
}

/**
 * Changes the form in place: the sections are taken out, the first one gets the two questions in
 * their original order, and only that one is put back.
 */
function keepTwoQuestions({ secoes }: FormSnapshot): void {
  const questions = secoes.flatMap((section) => section.questions);
  // Searches all questions before any are dropped, because the illustration may belong to one that
  // isn't kept. It is then given to the photo question, or null if there is none.
  const picture = questions.find((question) => question.imagem_ilustrativa_caminho);
  // Empties the form's own array and returns what was in it. Assigning a new array to the local
  // name would leave the form unchanged.
  const [first] = secoes.splice(0);
  if (!first) throw new Error('The audit has no questions.');
  // The rules are removed as well, since they could refer to questions that no longer exist.
  first.questions = questions
    .filter(({ titulo }) => titulo === VISITOR || titulo === STALL)
    .map((question) => ({
      ...question,
      rules: [],
      imagem_ilustrativa_caminho:
        question.titulo === STALL ? (picture?.imagem_ilustrativa_caminho ?? null) : null,
    }));
  secoes.push(first);
}

test('a worker can read and export the result of a finished execution, and correct it on request', async ({
  page,
  context,
  otherBrowser,
  backend,
}) => {
  const audit = prepareShortAudit(backend);
  await signIn(page, backend, 'joao@sabia.example');
  await page.goto(`/execucoes/${audit.record.id}`);
  await page.getByRole('button', { name: 'Iniciar chamado' }).click();
  await findQuestionCard(page, VISITOR).getByRole('textbox').first().fill('Subgerente da manhã');
  await takePhoto(page, STALL);
  // Moves the worker a little between start and finish, so that the map has to show two different
  // positions: -23.550000 for the start and -23.550100 for the end.
  await context.setGeolocation({ latitude: -23.5501, longitude: -46.63 });
  await page.getByRole('button', { name: 'Finalizar' }).click();

  const finished = page.getByText('finalizado com sucesso', { exact: false });
  await expect(finished).toBeVisible();
  await page.getByRole('button', { name: 'Geolocalização capturada' }).click();
  const map = page.getByRole('dialog', { name: 'Localização', exact: false });
  await map.getByRole('application').getByText('Início e Finalização').click();
  await expect(map).toContainText(/Início do Chamado.*-23\.550000.*Finalização do Chamado.*-23\.550100/);
  await page.keyboard.press('Escape');
  const answers = page.getByTestId('execution-answers');
  await page.getByRole('button', { name: 'Recolher todas' }).click();
  await expect(answers).not.toContainText('Subgerente da manhã');
  // The search ignores case and accents, so this finds “manhã”. It also has to open the answer
  // again that was collapsed just before.
  await page.getByLabel('Buscar nas perguntas e respostas').fill('MANHA');
  await expect(answers).toContainText('Exibindo 1 de 2 perguntas');
  await expect(answers).toContainText('Subgerente da manhã');

  await page.getByRole('tab', { name: 'Evidências' }).click();
  await page.getByRole('button', { name: 'Comparar lado a lado' }).click();
  const comparison = page.getByRole('dialog', { name: 'Comparação', exact: false });
  await expect(comparison.getByRole('img', { name: 'Ilustração de referência', exact: false })).toBeVisible();
  await expect(comparison.getByRole('img', { name: 'fotografia coletada', exact: false })).toBeVisible();
  await page.keyboard.press('Escape');
  await page.getByRole('tab', { name: 'Respostas' }).click();
  // The search is still in effect after the visit to the other tab.
  await expect(answers).toContainText('Exibindo 1 de 2 perguntas');

  // Only the first export is refused. The second one must succeed and also remove the error
  // message.
  backend.interference.refuse('GET /execucoes/*/pdf', 503, 'UNAVAILABLE');
  await page.getByRole('button', { name: 'Exportar PDF' }).click();
  const refusal = page.getByText('Não foi possível gerar o PDF', { exact: false });
  await expect(refusal).toBeVisible();
  const saving = page.waitForEvent('download');
  await page.getByRole('button', { name: 'Exportar PDF' }).click();
  expect((await saving).suggestedFilename()).toMatch(/\.pdf$/);
  await expect(refusal).toBeHidden();
  // Takes the photos out of the backend's record for a moment. After the reload the photo question
  // counts as unanswered, so 1 of 2 is left. They are put back below, as the later steps need
  // them.
  const photos = audit.midias.splice(0);
  await page.reload();
  await expect(answers).toContainText('2 perguntas');
  await expect(answers).toContainText('1 de 2 respondidas');
  // The message about the successful finish belongs to that moment and must not return with a
  // reload.
  await expect(finished).toBeHidden();
  audit.midias.push(...photos);

  // a history that couldn't be loaded says so until a retry succeeds
  backend.interference.refuse('GET /execucoes/*/timeline', 503, 'UNAVAILABLE', 99);
  await page.reload();
  await page.getByRole('tab', { name: 'Histórico' }).click();
  const history = page.getByTestId('execution-history-tab');
  await expect(history).toContainText('Não foi possível carregar o histórico.');
  // Nothing is clicked after this, so the page has to try again by itself.
  backend.interference.clear();
  await expect(history).toContainText('Enviado para revisão');

  // photos that couldn't be loaded with the other changes are loaded later
  const photo = audit.midias.find(({ tipo }) => tipo === 'FOTO');
  if (!photo) throw new Error('The worker has taken a photo.');
  // This second photo is 300 pixels wide, by which it is recognized in the comparison below.
  const closer = sharp({ create: { width: 300, height: 400, channels: 3, background: '#a70' } });
  const arquivo = { ...photo.arquivo, bytes: await closer.jpeg().toBuffer() };
  // The copy keeps the link to the same question but needs its own id. Name and bytes differ from
  // the first photo.
  audit.midias.push({ ...photo, id: randomUUID(), nome_arquivo: 'perto.jpg', arquivo });
  // Two refusals cover the first attempts to load the photos after the correction is requested.
  // The button for 2 photos can appear only when a later attempt succeeds.
  backend.interference.refuse('GET /execucoes/*/midias', 503, 'UNAVAILABLE', 2);
  await requestCorrection(otherBrowser, backend, audit, STALL, 'Mais perto, por favor.');
  await page.getByRole('button', { name: '2 fotos' }).click();
  await page.getByRole('button', { name: 'Comparar lado a lado' }).click();
  await comparison.getByRole('button', { name: 'Próxima foto' }).click();
  const savingPhoto = page.waitForEvent('download');
  await comparison.getByRole('button', { name: 'Baixar fotografia coletada' }).click();
  expect((await savingPhoto).suggestedFilename()).toBe('perto.jpg');
  const second = comparison.getByRole('img', { name: `${STALL} - fotografia coletada 2` });
  await expect(second).toHaveJSProperty('naturalWidth', 300);
  await second.click();
  await expect(page.getByRole('dialog', { name: `${STALL} - evidência 2 / 2` })).toBeVisible();
  await page.keyboard.press('Escape');
  await comparison.getByRole('button', { name: 'Fechar comparação' }).click();
  await page.getByRole('button', { name: 'Corrigir' }).click();
  await expect(findQuestionCard(page, STALL)).toContainText('Mais perto, por favor.');
});

test('the browser’s search can find all 100 questions of a result, also those out of view', async ({
  page,
  backend,
}) => {
  const { record } = findPlannedAudit(backend, 'joao@sabia.example');
  const questions = Array.from({ length: 100 }, (_, index) =>
    question(randomUUID(), { titulo: `O setor ${index + 1} está em ordem?` }),
  );
  changeFrozenForm(record, (form) => {
    form.secoes = [section(randomUUID(), questions)];
  });
  await signIn(page, backend, 'joao@sabia.example');
  await page.goto(`/execucoes/${record.id}`);
  // Counts elements in the document, whether or not they are scrolled into view. A list that
  // created only its visible rows would fail here, and the browser's own search would miss the
  // rest.
  await expect(page.getByText('está em ordem?')).toHaveCount(100);
});

test('a worker can correct a finished execution from its result page on the phone', async ({
  phone,
  otherBrowser,
  backend,
}) => {
  const { page } = phone;
  await allowGeolocation(page.context());
  const audit = prepareShortAudit(backend);
  await phone.open('/login');
  await signIn(page, backend, 'joao@sabia.example');
  await phone.waitUntilIdle();
  await phone.open(`/execucoes/${audit.record.id}/executar?returnTo=/minha-rotina`);
  const visitor = findQuestionCard(page, VISITOR).getByRole('textbox').first();
  await visitor.fill('Maria');
  await takePhoto(page, STALL);
  await page.getByRole('button', { name: 'Finalizar' }).click();
  // Asks the backend's record, because the page alone can't prove that the answers have arrived.
  await expect.poll(() => audit.record.status).toBe('AGUARDANDO_REVISAO');

  await phone.open(`/execucoes/${audit.record.id}`);
  await expect(page.getByText('Aguardando revisão').first()).toBeVisible();
  await requestCorrection(otherBrowser, backend, audit, VISITOR, 'Diga o nome completo.');
  await page.getByRole('button', { name: 'Corrigir' }).click();
  // a photo that replaces a removed one counts as soon as it is taken, even before its upload
  audit.midias.splice(0);
  // Uploads fail until the interference is cleared. The 2 of 2 answered questions seen before that
  // must include the photo that is still on the phone, as the backend's photos were just removed.
  backend.interference.refuse('POST /midias/upload', 503, 'UNAVAILABLE', 99);
  await takePhoto(page, STALL);
  await expect(page.getByText('1 evidência aguardando envio')).toBeVisible();
  await phone.open(`/execucoes/${audit.record.id}`);
  await phone.waitUntilIdle();
  const answers = page.getByTestId('execution-answers');
  await expect(answers).toContainText('2 de 2 respondidas');
  backend.interference.clear();
  // Once uploads work again, the photo must arrive without any further action by the worker.
  await expect(answers).toContainText('1 foto');
  await page.getByRole('button', { name: 'Corrigir' }).click();
  await visitor.fill('Maria da Silva');
  await page.getByRole('button', { name: 'Reenviar' }).click();
  await expect.poll(() => audit.record.status).toBe('AGUARDANDO_REVISAO');
  await expect(page.getByText('Maria da Silva')).toBeVisible();
});

test('an open result page or list is updated when the phone sends answers in the background', async ({
  phone,
  backend,
}) => {
  const { page } = phone;
  await allowGeolocation(page.context());
  const begun = prepareShortAudit(backend);
  // Puts the first audit in progress before the second is looked up, as the test needs two
  // different ones.
  begun.record.status = 'EM_ANDAMENTO';
  const planned = prepareShortAudit(backend);
  // without a review, nothing else causes the result to be loaded again
  const form = getPortalByName(backend.data, 'Mercados Sabiá').formularios.get(planned.record.formulario_id);
  // This form needs no review, so the execution is shown as finished at the end instead of waiting
  // for one.
  if (form) form.exige_revisao_superior = false;
  const visitor = findQuestionCard(page, VISITOR).getByRole('textbox').first();
  await phone.open('/login');
  await signIn(page, backend, 'joao@sabia.example');
  await phone.waitUntilIdle();
  await phone.open('/execucoes');
  await phone.waitUntilIdle();
  // nothing was sent, so the list was loaded only once
  expect(backend.log.matching('GET /execucoes')).toHaveLength(1);

  // The execution is opened once while online, so that the phone has what it needs to open it in
  // flight mode.
  await phone.open(`/execucoes/${begun.record.id}/executar`);
  await expect(visitor).toBeVisible();
  await phone.waitUntilIdle();
  await phone.setFlightMode(true);
  await visitor.fill('Maria');
  // Leaving the field and waiting makes sure that the answer is stored on the phone before another
  // page is opened.
  await visitor.blur();
  await phone.waitUntilIdle();
  await phone.open(`/execucoes/${begun.record.id}`);
  await expect(page.getByText('Maria')).toBeVisible();
  // Keeps the answer unsent although the connection is back. The sending is thus delayed until the
  // event below, when the result page is already open.
  backend.interference.refuse('POST /execucoes/*/respostas', 503, 'UNAVAILABLE', 99);
  await phone.setFlightMode(false);
  await phone.waitUntilIdle();
  backend.interference.clear();
  // the answer stays visible until the server's data has loaded
  backend.interference.refuse('GET /execucoes/*/estrutura', 503, 'UNAVAILABLE', 99);
  // Wakes the background sync, which can now send the answer. Loading the form's structure still
  // fails, so the page has to warn that it may be outdated.
  await page.evaluate(() => window.dispatchEvent(new Event('tovalin-background-sync-wakeup')));
  const isOld = page.getByText('O que se vê aqui pode estar desatualizado.', { exact: false });
  await expect(isOld).toBeVisible();
  // The backend already has the answer, while the page can't load it yet. Dropping the local copy
  // as soon as it was sent would make the answer vanish here.
  expect(begun.record.respostas).toHaveLength(1);
  await expect(page.getByText('Maria')).toBeVisible();
  backend.interference.clear();
  await expect(isOld).toBeHidden();
  await expect(page.getByText('Maria')).toBeVisible();

  await phone.open(`/execucoes/${planned.record.id}/executar?returnTo=/minha-rotina`);
  await expect(visitor).toBeVisible();
  await phone.waitUntilIdle();
  await phone.setFlightMode(true);
  await visitor.fill('Ana');
  await takePhoto(page, STALL);
  await page.getByRole('button', { name: 'Finalizar' }).click();
  // Finishing works offline too, and leads to the path given as returnTo.
  await page.waitForURL(({ pathname }) => pathname === '/minha-rotina');
  // Holds the responses to the photo's chunks before the phone is back online. This gives time to
  // open the list and the result while the upload is unfinished, with the status still pending and
  // 0 photos.
  const photo = backend.interference.holdResponse('PUT /execucoes/*/midias-offline/sessoes/*/chunks', 9);
  await phone.setFlightMode(false);
  await phone.open(`/alvos/${planned.record.alvo_id}`);
  const row = page.getByRole('row').filter({ hasText: String(planned.record.numero_execucao) });
  await expect(row).toContainText('Pendente');
  await row.getByRole('button').click();
  await expect(page.getByRole('button', { name: '0 fotos' })).toBeVisible();
  // The open result must go from 0 photos to 1 by itself, and the list behind it must change to
  // finished.
  photo.release();
  await expect(page.getByRole('button', { name: '1 foto' })).toBeVisible();
  await page.getByRole('button', { name: 'Fechar' }).click();
  await expect(row).toContainText('Finalizada');
});

test('the result page still shows offline answers if the server does not respond after reconnecting', async ({
  phone,
  backend,
}) => {
  const { page } = phone;
  const { record } = prepareShortAudit(backend);
  // Marks the execution as begun, so that the phone can open it for answering without starting it
  // first.
  record.status = 'EM_ANDAMENTO';
  const visitor = findQuestionCard(page, VISITOR).getByRole('textbox').first();
  await phone.open('/login');
  await signIn(page, backend, 'joao@sabia.example');
  await phone.waitUntilIdle();
  await phone.open(`/execucoes/${record.id}/executar`);
  await expect(visitor).toBeVisible();
  await phone.waitUntilIdle();
  await phone.setFlightMode(true);
  await visitor.fill('Maria');
  await visitor.blur();
  await phone.waitUntilIdle();
  await phone.open(`/execucoes/${record.id}`);
  await expect(page.getByText('Maria')).toBeVisible();

  // Clears the log so that the counts below include only requests made after the connection
  // returns.
  backend.log.clear();
  // The first 4 responses get lost. The answer must stay visible during these attempts and also
  // after the fifth, which gets a response.
  backend.interference.loseResponse('GET /execucoes/*/estrutura', 4);
  await phone.setFlightMode(false);
  await expect.poll(() => backend.log.matching('GET /execucoes/*/estrutura').length).toBe(4);
  // The answer has reached the server by now, so the page can't rely on it being unsent to keep
  // showing it.
  expect(record.respostas).toHaveLength(1);
  await expect(page.getByText('Maria')).toBeVisible();
  await expect.poll(() => backend.log.matching('GET /execucoes/*/estrutura').length).toBe(5);
  await expect(page.getByText('Maria')).toBeVisible();
});

test('the result page includes a question that appeared because of an answer that was not sent yet', async ({
  phone,
  backend,
}) => {
  const { page } = phone;
  await allowGeolocation(page.context());
  // Uses the complete audit, because the shortened one has no rules that could show another
  // question.
  const { record } = findPlannedAudit(backend, 'joao@sabia.example');
  record.status = 'EM_ANDAMENTO';
  await phone.open('/login');
  await signIn(page, backend, 'joao@sabia.example');
  await phone.waitUntilIdle();
  await phone.open(`/execucoes/${record.id}/executar`);
  const facade = findQuestionCard(page, 'A fachada está limpa e iluminada?');
  await expect(facade).toBeVisible();
  await phone.waitUntilIdle();
  await phone.setFlightMode(true);
  const revealed = page.getByText('Fotografe o problema da fachada');
  await phone.open(`/execucoes/${record.id}`);
  // Before the answer there are 15 questions. “Não” for the facade reveals one more, so the count
  // goes from 0/15 to 1/16, although the phone is offline and the server knows nothing of it.
  await expect(page.getByText('0/15 respondidas')).toBeVisible();
  await expect(revealed).toBeHidden();

  await phone.open(`/execucoes/${record.id}/executar`);
  await facade.getByRole('radio', { name: 'Não' }).check();
  await phone.waitUntilIdle();
  await phone.open(`/execucoes/${record.id}`);
  await expect(page.getByText('1/16 respondidas')).toBeVisible();
  await expect(revealed).toBeVisible();
  // The answer still can't be sent once the phone is online, so the server's data lacks it.
  // Loading that data must not hide the revealed question again.
  backend.interference.refuse('POST /execucoes/*/respostas', 503, 'UNAVAILABLE', 99);
  await phone.setFlightMode(false);
  await phone.waitUntilIdle();
  await expect(revealed).toBeVisible();
});
