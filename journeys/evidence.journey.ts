/*
 * Drives the photo, file and signature questions of the audit form through the browser, against
 * the test backend. The tests take the live record of a planned audit from that backend, change it
 * directly where the case needs it, and act as the worker on the page. What the question's card
 * says is then compared with `audit.midias`, the stored answers or the requests that were sent.
 * Held and refused responses, and a browser context that goes offline, decide at which moment an
 * upload succeeds, fails or is overtaken. They have to be set up before the action that sends the
 * request.
 */
import { randomUUID } from 'node:crypto';
import { rm, writeFile } from 'node:fs/promises';
import type { Page } from '@playwright/test';
import type { Execution } from '../standins/backend/data/executions';
import { listQuestions } from '../standins/backend/executions/filling/answers';
import { changeFrozenForm } from '../standins/backend/testing/frozenForm';
import { signIn, test } from './harness';
import {
  drawSignature,
  expect,
  findPlannedAudit,
  findQuestionCard,
  readStoredAnswers,
  takePhoto,
} from './storeAudit';

// The permission is granted along with a fixed position, so a page that asks for the location gets
// an answer at once instead of waiting behind a browser prompt.
test.use({ permissions: ['geolocation'], geolocation: { latitude: -23.55, longitude: -46.63 } });

const STALL = 'Foto da banca principal';

test('a question with 120 photos shows them all, and removes one only after a confirmation', async ({
  page,
  backend,
}) => {
  const audit = findPlannedAudit(backend, 'joao@sabia.example');
  // With a limit of 0, the card still has to accept a photo and show 120 of them, so 0 must not be
  // treated as "no photos allowed".
  changeFrozenForm(audit.record, ({ secoes }) => {
    for (const question of secoes.flatMap((section) => section.questions)) question.maximo_fotos = 0;
  });
  const card = findQuestionCard(page, STALL);
  await signIn(page, backend, 'joao@sabia.example');
  await page.goto(`/execucoes/${audit.record.id}/executar`);
  await takePhoto(page, STALL);
  await expect(card).toContainText('1 foto(s) salva(s)');

  // The first photo goes through the real upload, which gives the copies below a complete record
  // to start from.
  const [photo] = audit.midias;
  if (!photo) throw new Error('The photo has not arrived.');
  // Counting starts at 1 because the uploaded photo is already in the list: 1 + 119 copies = 120.
  for (let count = 1; count < 120; count += 1) {
    // Both ids are new, so the copies count as separate photos. The rest of the record, including
    // `arquivo`, is shared with the first photo.
    audit.midias.push({ ...photo, id: randomUUID(), client_upload_id: randomUUID() });
  }
  const failures: Error[] = [];
  // Listens before the reload, so that errors thrown while the 120 photos load are collected too.
  page.on('pageerror', (failure) => failures.push(failure));
  // a connection that was stuck delivers all photos at the same moment
  let free = () => {};
  // A promise runs its callback immediately, so `free` is the real resolver before a download can
  // start. All the handlers below wait for the same promise, and one call lets them go together.
  const isFree = new Promise<void>((resolve) => {
    free = resolve;
  });
  await page.route('**/midias/*/download', async (route) => {
    await isFree;
    await route.fulfill({ body: photo.arquivo.bytes });
  });
  // Must be held before the reload. Otherwise the list could arrive before the card is checked in
  // its loading state, where no photo may be added.
  const list = backend.interference.holdResponse(`GET /execucoes/${audit.record.id}/midias`);
  await page.setViewportSize({ width: 1280, height: 5000 });
  await page.reload();
  await expect(card).toContainText('Carregando as fotos desta pergunta...');
  await expect(card.getByRole('button', { name: 'Adicionar foto' })).toBeDisabled();
  list.release();
  // The number comes from the list of photos alone, as the downloads are still blocked here.
  await expect(card).toContainText('120 foto(s) salva(s)');
  free();
  await expect(card.locator('img')).toHaveCount(120);
  expect(failures).toEqual([]);

  // The second half of the double click must not confirm the removal: the dialog still has to be
  // open for "Cancelar" to be found. The cancelled attempt removes nothing and the confirmed one
  // removes a single photo, so 120 becomes 119.
  const remove = card.getByRole('button', { name: 'Remover foto salva' }).first();
  await remove.dblclick();
  await page.getByRole('button', { name: 'Cancelar' }).click();
  await remove.click();
  await page.getByRole('button', { name: 'Remover', exact: true }).click();
  await expect(card).toContainText('119 foto(s) salva(s)');
});

test('the form rejects a photo in an unsupported format, and the worker can remove it', async ({
  page,
  backend,
}) => {
  const audit = findPlannedAudit(backend, 'joao@sabia.example');
  await signIn(page, backend, 'joao@sabia.example');
  await page.goto(`/execucoes/${audit.record.id}/executar`);
  const card = findQuestionCard(page, STALL);
  // Name and type both claim a JPEG, but the content has `ftypheic` from its fifth byte on, which
  // marks a HEIC image. The form can notice this only by reading the content.
  const photo = { name: 'IMG_1.jpg', mimeType: 'image/jpeg', buffer: Buffer.from('....ftypheic') };
  await card.locator('input[type=file]').last().setInputFiles(photo);
  await expect(card.getByRole('alert')).toHaveText('Formato de imagem inválido (use JPEG, PNG ou WEBP).');
  await expect(card).toContainText('Nenhuma foto anexada');
  await card.getByRole('button', { name: 'Desanexar foto' }).click();
  await expect(card.getByRole('alert')).toBeHidden();
  // An empty log proves that the photo was refused in the browser, before any upload was sent.
  expect(backend.log.matching('POST /midias/upload')).toEqual([]);
});

test('a double click opens one file picker, and a click after its cancellation opens the next', async ({
  page,
  backend,
}) => {
  const audit = findPlannedAudit(backend, 'joao@sabia.example');
  await signIn(page, backend, 'joao@sabia.example');
  await page.goto(`/execucoes/${audit.record.id}/executar`);
  const card = findQuestionCard(page, STALL);
  const add = card.getByRole('button', { name: 'Adicionar foto' });
  let openedCount = 0;
  // With this listener, Playwright intercepts the picker, so no native window opens that the test
  // couldn't close.
  page.on('filechooser', () => {
    openedCount += 1;
  });
  await add.dblclick();
  // An intercepted picker has no cancel button to press, so the event that a browser sends on
  // cancellation is dispatched by hand. It tells the form that the picker is closed and the next
  // click may open another.
  await card.locator('input[type=file]').last().dispatchEvent('cancel');
  // Starts to wait before the click, as the picker could otherwise open before anyone listens.
  const nextPicker = page.waitForEvent('filechooser');
  await add.click();
  await nextPicker;
  // One picker for the double click and one for the later click make 2. Without protection against
  // the second half of the double click, there would be 3.
  expect(openedCount).toBe(2);
});

test('a photo whose file was deleted before the upload is reported as unreadable, and not sent again', async ({
  page,
  backend,
}, testInfo) => {
  const audit = findPlannedAudit(backend, 'joao@sabia.example');
  await signIn(page, backend, 'joao@sabia.example');
  await page.goto(`/execucoes/${audit.record.id}/executar`);
  const card = findQuestionCard(page, STALL);
  // The file has to exist on disk, as one that is passed as a buffer couldn't be deleted after it
  // was chosen. Its three bytes are the start of a JPEG, enough to get past the check of the
  // format.
  const path = testInfo.outputPath('foto.jpg');
  await writeFile(path, Buffer.from([0xff, 0xd8, 0xff]));
  // a private window keeps no copy of the file, and reads the answers before it uploads the photo
  await page.route('**/respostas', async (route) => {
    // The answers may be requested more than once, and without `force` the second deletion would
    // fail because the file is gone.
    await rm(path, { force: true });
    await route.continue();
  });
  const uploads: string[] = [];
  page.on('request', (request) => {
    if (request.url().endsWith('/midias/upload')) uploads.push(request.url());
  });
  await card.locator('input[type=file]').last().setInputFiles(path);
  await expect(card).toContainText('Não foi possível ler o arquivo.');
  await takePhoto(page, STALL);
  await expect(card).toContainText('1 foto(s) salva(s)');
  // Two photos lead to two requests: one for the deleted file and one for the new photo. A retry
  // of the unreadable file would add a third.
  expect(uploads).toHaveLength(2);
});

test('adding a photo to a question does not save the question’s invalid number or suggested date', async ({
  page,
  backend,
}) => {
  const [tills, nextVisit] = ['Quantos caixas estavam abertos?', 'Próxima visita combinada'];
  const audit = findPlannedAudit(backend, 'joao@sabia.example');
  // The condition is assigned to all questions, not just the two under test, so no other question
  // asks for a photo. The date question also gets a default value, which the form shows as a
  // suggestion.
  changeFrozenForm(audit.record, ({ secoes }) => {
    for (const question of secoes.flatMap((section) => section.questions)) {
      question.exige_foto = [tills, nextVisit].includes(question.titulo);
      if (question.titulo === nextVisit) question.valor_padrao = '2030-01-15';
    }
  });
  await signIn(page, backend, 'joao@sabia.example');
  await page.goto(`/execucoes/${audit.record.id}/executar`);
  const count = findQuestionCard(page, tills).getByRole('textbox');
  // The number is still in the field while the photo is uploaded, so saving the photo must not
  // take it along.
  await count.fill('999');
  await takePhoto(page, tills);
  await expect(findQuestionCard(page, tills)).toContainText('1 foto(s) salva(s)');
  await count.fill('7');
  await count.blur();
  // Compares the whole set of stored answers, so the check also fails if another question was
  // saved on the way.
  await expect.poll(() => readStoredAnswers(audit)).toEqual({ [tills]: 7 });

  await page.goto(`/execucoes/${audit.record.id}/executar?pagina=2`);
  await takePhoto(page, nextVisit);
  await expect(findQuestionCard(page, nextVisit)).toContainText('1 foto(s) salva(s)');
  await expect(findQuestionCard(page, nextVisit)).toContainText('Data sugerida; ainda não gravada.');
  // The photo creates an entry for the question, but its value is `FOTO` and not the suggested
  // date. No polling is needed, as the card has already reported the photo as saved.
  expect(readStoredAnswers(audit)).toEqual({ [tills]: 7, [nextVisit]: 'FOTO' });
  // The worker's explicit click is what turns the suggestion into an answer, and the hint
  // disappears with it.
  await page.getByRole('button', { name: 'Salvar data exibida' }).click();
  await expect.poll(() => readStoredAnswers(audit)).toEqual({ [tills]: 7, [nextVisit]: '2030-01-15' });
  await expect(findQuestionCard(page, nextVisit)).not.toContainText('Data sugerida');
});

test('the form says that a signature exists even if its image cannot be displayed', async ({
  page,
  backend,
}) => {
  const audit = findPlannedAudit(backend, 'joao@sabia.example');
  await signIn(page, backend, 'joao@sabia.example');
  await page.goto(`/execucoes/${audit.record.id}/executar?pagina=2`);
  const title = 'Assinatura da gerência';
  await drawSignature(page, title);
  // Waits until the backend has the signature. A reload before that could find nothing to show.
  await expect.poll(() => audit.midias.length).toBe(1);
  // an SVG with a script, which would run if the file was opened by itself
  const drawing = '<svg xmlns="http://www.w3.org/2000/svg"><script>alert(1)</script></svg>';
  await page.route('**/midias/*/download', (route) =>
    route.fulfill({ body: drawing, contentType: 'image/svg+xml' }),
  );
  await page.reload();
  await expect(findQuestionCard(page, title)).toContainText('Assinatura registrada');
  // Neither an image nor an empty drawing area may appear, as the latter would look as if the
  // signature was still to be given.
  await expect(findQuestionCard(page, title).locator('canvas, img')).toHaveCount(0);
});

test('a worker can discard a photo that the server refuses because the execution was cancelled or changed', async ({
  page,
  backend,
}) => {
  await signIn(page, backend, 'joao@sabia.example');
  // Takes a photo while the browser is offline, lets the office change the execution in the
  // meantime, and goes online again so that the upload is refused. The form must be visible before
  // the connection is cut, as it couldn't load afterwards. Returns the address of the execution
  // without `/executar`, so the caller chooses the page on which to discard the photo.
  const photographWhile = async (officeActs: (record: Execution['record']) => void) => {
    const { record } = findPlannedAudit(backend, 'joao@sabia.example');
    await page.goto(`/execucoes/${record.id}/executar`);
    await expect(findQuestionCard(page, STALL)).toBeVisible();
    await page.context().setOffline(true);
    await takePhoto(page, STALL);
    await expect(page.getByText('1 evidência guardada neste dispositivo')).toBeVisible();
    officeActs(record);
    await page.context().setOffline(false);
    await expect(page.getByText('1 evidência com erro')).toBeVisible();
    return `/execucoes/${record.id}`;
  };
  // Discards the refused photo in two steps. The image must be visible first, so that the worker
  // can see what is about to be lost.
  const giveUp = async () => {
    const refused = page.getByTestId('refused-files');
    await expect(refused.getByRole('img', { name: 'Foto que não foi enviada' })).toBeVisible();
    await refused.getByRole('button', { name: 'Descartar dados locais' }).click();
    await page.getByRole('button', { name: 'Confirmar descarte' }).click();
    await expect(refused).toBeHidden();
  };

  const cancelled = await photographWhile((record) => {
    record.status = 'CANCELADA';
  });
  // The cancelled execution is opened on its own page, whereas the changed one below is opened in
  // the form. The refused photo has to be offered in both places.
  await page.goto(cancelled);
  await giveUp();
  // Removes the photo's question from the form, so there is no card left that could show the
  // photo.
  const changed = await photographWhile((record) =>
    changeFrozenForm(record, ({ secoes }) => {
      for (const section of secoes) {
        section.questions = section.questions.filter(({ titulo }) => titulo !== STALL);
      }
    }),
  );
  await page.goto(`${changed}/executar`);
  await giveUp();
  await expect(page.getByText('evidência com erro')).toBeHidden();
});

test('a worker who discards a refused signature keeps a refused file of the same form', async ({
  page,
  backend,
}) => {
  const audit = findPlannedAudit(backend, 'joao@sabia.example');
  await signIn(page, backend, 'joao@sabia.example');
  await page.goto(`/execucoes/${audit.record.id}/executar?pagina=2`);
  const attachment = findQuestionCard(page, 'Plano de ação da gerência');
  await expect(attachment).toBeVisible();
  await page.context().setOffline(true);
  await drawSignature(page, 'Assinatura da gerência');
  const plan = { name: 'plano.pdf', mimeType: 'application/pdf', buffer: Buffer.from('%PDF-1.4 plano') };
  await attachment.locator('input[type=file]').setInputFiles(plan);
  await expect(page.getByText('2 evidências guardadas neste dispositivo')).toBeVisible();
  // Refuses two uploads, one for each file that waits on the device. It is set while the browser
  // is still offline, so neither file can get through first.
  backend.interference.refuse('POST /midias/upload', 422, 'UNREADABLE', 2);
  await page.context().setOffline(false);
  await expect(page.getByText('2 evidências com erro')).toBeVisible();
  // The click needs exactly one matching button on the page. Although two files were refused, just
  // the signature is offered for discarding here, and the PDF stays with its question.
  await page.getByRole('button', { name: 'Descartar dados locais' }).click();
  await page.getByRole('button', { name: 'Confirmar descarte' }).click();
  await expect(page.getByText('1 evidência com erro')).toBeVisible();
  await expect(attachment).toContainText('plano.pdf');
});

/**
 * The callers set `maximo_fotos` on the result, so it must be the question inside the frozen form
 * and not a copy of it.
 */
const findPhotoQuestion = ({ record }: Execution) => {
  const questions = listQuestions(record.formulario_snapshot);
  const stall = questions.find(({ titulo }) => titulo === STALL);
  if (!stall) throw new Error('The form asks for no photo.');
  return stall;
};

/**
 * Removes a photo that isn't uploaded yet, whose button has a different name from that of a saved
 * one. The name of the confirming button is matched exactly, because "Remover" is also part of
 * "Remover foto salva".
 */
async function removePhoto(page: Page): Promise<void> {
  await findQuestionCard(page, STALL).getByRole('button', { name: 'Desanexar foto' }).click();
  await page.getByRole('button', { name: 'Remover', exact: true }).click();
}

test('a photo that is removed during its upload does not reappear in any tab', async ({
  page,
  context,
  backend,
}) => {
  const audit = findPlannedAudit(backend, 'joao@sabia.example');
  // With room for a single photo, the second one below fits only if the removed photo no longer
  // counts.
  findPhotoQuestion(audit).maximo_fotos = 1;
  const address = `/execucoes/${audit.record.id}/executar`;
  await signIn(page, backend, 'joao@sabia.example');
  await page.goto(address);
  // Both responses are held, so neither the upload nor the removal can finish until the test says
  // so. The upload isn't released at all: its tab is closed while it is pending.
  const removal = backend.interference.holdResponse('DELETE /midias/*');
  const upload = backend.interference.holdResponse('POST /midias/upload');
  await takePhoto(page, STALL);
  await upload.arrived;
  const question = page.waitForEvent('dialog');
  await page.getByRole('link', { name: 'Meus Chamados' }).click();
  // Not awaited, because the reload is stopped by the browser's question whether to leave the
  // page. Waiting here would block the line that answers it.
  void page.evaluate(() => window.location.reload());
  // Dismissing the question keeps the page, and with it the running upload, alive.
  await (await question).dismiss();
  await page.goBack();
  // A tab of the same context shares the stored data of the first, so it can list the photo that
  // the first is uploading.
  const otherTab = await context.newPage();
  await otherTab.goto(address);
  await expect(findQuestionCard(otherTab, STALL)).toContainText('1 foto(s) aguardando');
  await expect(findQuestionCard(otherTab, STALL)).not.toContainText('salva(s)');
  await removePhoto(otherTab);
  for (const tab of [page, otherTab])
    await expect(findQuestionCard(tab, STALL)).toContainText('Nenhuma foto anexada');
  await page.close();
  // After the reload, the tab has just the stored data to go by, so the removal must have been
  // recorded there.
  await otherTab.reload();
  await expect(findQuestionCard(otherTab, STALL)).toContainText('Nenhuma foto anexada');
  await takePhoto(otherTab, STALL);
  removal.release();
  await expect(findQuestionCard(otherTab, STALL)).toContainText('1 foto(s) salva(s)');
  // The replacement is the only photo on the server; the removed one must not have come back
  // through its late upload.
  expect(audit.midias).toHaveLength(1);
});

test('a photo that the server refused during a review is uploaded after a correction was requested', async ({
  page,
  backend,
}) => {
  const audit = findPlannedAudit(backend, 'joao@sabia.example');
  findPhotoQuestion(audit).maximo_fotos = 2;
  const address = `/execucoes/${audit.record.id}/executar`;
  await signIn(page, backend, 'joao@sabia.example');
  await page.goto(address);
  await expect(findQuestionCard(page, STALL)).toBeVisible();
  await page.context().setOffline(true);
  await takePhoto(page, STALL);
  await takePhoto(page, STALL);
  await expect(page.getByText('2 evidências guardadas neste dispositivo')).toBeVisible();
  // Changed while the browser is offline, so both uploads meet a status in which the server
  // refuses them.
  audit.record.status = 'AGUARDANDO_REVISAO';
  await page.context().setOffline(false);
  await expect(page.getByText('2 evidências com erro')).toBeVisible();
  audit.record.status = 'CORRECAO_SOLICITADA';
  // Opening the form again is enough to send both photos, without a click on either.
  await page.goto(address);
  await expect(findQuestionCard(page, STALL)).toContainText('2 foto(s) salva(s)');
});

test('the result page counts a photo whose upload ends after the worker has left the form', async ({
  page,
  backend,
}) => {
  const audit = findPlannedAudit(backend, 'joao@sabia.example');
  audit.record.status = 'EM_ANDAMENTO';
  await signIn(page, backend, 'joao@sabia.example');
  await page.goto(`/execucoes/${audit.record.id}`);
  await page.getByRole('button', { name: 'Continuar' }).click();
  const upload = backend.interference.holdResponse('POST /midias/upload');
  await takePhoto(page, STALL);
  // The request must have reached the backend before the worker leaves, or there would be no
  // upload to outlast the form.
  await upload.arrived;
  await page.goBack();
  // Seen before the release, the 0 proves that the page later updates its count by itself, without
  // a reload.
  await expect(page.getByRole('button', { name: '0 fotos' })).toBeVisible();
  upload.release();
  await expect(page.getByRole('button', { name: '1 foto' })).toBeVisible();
});
