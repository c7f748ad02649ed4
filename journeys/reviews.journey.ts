import { randomUUID } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import type { Page } from '@playwright/test';
import readSheets from 'read-excel-file/node';
import { question, section } from '../src/form/testForm';
import type { Backend } from '../standins/backend/backend';
import { getAccountByEmail, getPortalByName } from '../standins/backend/data/backendData';
import { changeFrozenForm } from '../standins/backend/testing/frozenForm';
import { aimAt, signIn, test } from './harness';
import { expect, findQuestionCard } from './storeAudit';

/**
 * Title of the question whose note and answer the tests follow. The accessible names of the note
 * fields contain it, so the locators below are built from it.
 */
const COMPANION = 'Quem acompanhou a visita?';

/** Opens the form from the result, which has updated by itself, and sends the corrected answer. */
async function submitCorrection(worker: Page, wish: string, answer: string) {
  await worker.getByRole('button', { name: 'Corrigir' }).click();
  const companion = findQuestionCard(worker, COMPANION);
  // The wish is the reviewer's note. Finding its last wording here shows that the decision didn't
  // overtake the saving of the note, as an earlier draft wouldn't contain the whole text.
  await expect(companion).toContainText(wish);
  await companion.getByRole('textbox').fill(answer);
  await worker.getByRole('button', { name: 'Próxima seção' }).click();
  await worker.getByRole('button', { name: 'Reenviar' }).click();
}

/** Returns an audit that João has finished and nobody has reviewed yet. */
function findAuditToReview({ data }: Backend) {
  const joao = getAccountByEmail(data, 'joao@sabia.example');
  const portal = getPortalByName(data, 'Mercados Sabiá');
  const audit = [...portal.execucoes.values()].find(
    ({ record, revisao }) =>
      record.usuario_id === joao.id &&
      revisao?.status === 'PENDENTE' &&
      record.formulario_nome === 'Auditoria de padrão de loja',
  );
  // Stops with a clear message if the sample data has no such audit. It also narrows the type, so
  // that callers get a `revisao` that is certainly present.
  if (!audit?.revisao) throw new Error('No audit of João waits for its review.');
  // These are the backend's own objects, not copies. Raising `revisao.rodada` in a test changes
  // what the pages receive next, and reading `revisao.observacoes` shows what they have saved.
  return { joao, portal, record: audit.record, revisao: audit.revisao };
}

test('a reviewer can request a correction, and approve the execution after it was corrected', async ({
  page,
  context,
  otherBrowser: worker,
  backend,
}) => {
  test.setTimeout(180_000);
  const { joao, portal, record, revisao } = findAuditToReview(backend);
  // Reads the round anew on each call, so the notes of earlier rounds never count.
  const noted = () => revisao.observacoes.filter(({ rodada }) => rodada === revisao.rodada);
  await signIn(worker, backend, joao.email);
  // This page stays open during the whole test and is never reloaded: the correction, and later
  // the final status, have to appear on it by themselves.
  await worker.goto(`/execucoes/${record.id}`);
  await expect(worker.getByText('Aguardando revisão').first()).toBeVisible();

  await signIn(page, backend, 'patricia@sabia.example');
  await page.goto('/execucoes/revisoes');
  await page.getByLabel('Busca geral').fill(`#${record.numero_execucao}`);
  // A locator is looked up again at each use, so `row` still works after the reviewer has left the
  // list and come back.
  const row = page.getByRole('row').filter({ hasText: record.alvo_nome });
  // Set up before the review is opened, as the page asks for the photos at once. The alert with
  // its retry button appears only if that request fails.
  backend.interference.refuse('GET /execucoes/revisoes/*/midias', 503, 'UNAVAILABLE', 2);
  await row.getByRole('button', { name: 'Revisar chamado' }).click();
  await page.getByRole('alert').getByRole('button', { name: 'Tentar novamente' }).click();
  const photo = page.getByRole('button', { name: 'Visualizar Evidência' }).first();
  await photo.scrollIntoViewIfNeeded();
  // The second click lands when the first has already opened the picture. It must not count as a
  // zoom, so the dialog still has to show 100%.
  await photo.dblclick();
  await expect(page.getByRole('dialog')).toContainText('100%');
  await page.keyboard.press('Escape');
  // Keeps the signature from loading before the print begins. The print then has to say that it is
  // missing, and the picture has to turn up after the release.
  const pictures = backend.interference.holdResponse('GET /midias/*/download', 20);
  // the print is laid out right after this event: images not rendered by then are missing
  await page.evaluate(() => dispatchEvent(new Event('beforeprint')));
  await expect(page.getByRole('button', { name: 'Visualizar assinatura coletada' })).toHaveText(
    'Ainda não carregada. Imprima de novo.',
  );
  await page.evaluate(() => dispatchEvent(new Event('afterprint')));
  pictures.release();
  await expect(page.getByAltText('Assinatura', { exact: true })).toBeAttached();
  await page.getByRole('heading', { name: 'Revisão do chamado' }).scrollIntoViewIfNeeded();
  const note = page.getByRole('textbox', { name: `Observação do revisor: ${COMPANION}` });
  await note.fill('Diga o nome.');
  // Leaves directly after typing, without waiting for the note to be saved, and with a second
  // click that may hit the next page. The note must nevertheless be there when the review is
  // opened again.
  await page.getByRole('button', { name: 'Voltar para revisões' }).dblclick();
  await expect(row).toContainText('Em análise');
  await row.click();
  await expect(note).toHaveValue('Diga o nome.');

  await context.setOffline(true);
  await note.fill('Diga o nome completo.');
  await expect(page.getByText('Erro ao salvar', { exact: false })).toBeVisible();
  // With a note that couldn't be saved, leaving has to ask first. Choosing to continue keeps the
  // page, and with it the text that is saved after the reconnection.
  await page.getByRole('button', { name: 'Voltar para revisões' }).click();
  await page.getByRole('button', { name: 'Continuar editando' }).click();
  await context.setOffline(false);
  // Nothing is typed after the reconnection, so the page has to repeat the saving by itself. The
  // single entry also shows that the new text replaced “Diga o nome.” instead of being added to
  // it.
  await expect.poll(() => noted().map(({ observacao }) => observacao)).toEqual(['Diga o nome completo.']);

  // the decision stays in view while scrolling, but never covers the field with the focus
  const decide = page.getByRole('button', { name: 'Solicitar correção' });
  // Starts at the last note and goes backwards, so that the fields come into view from above,
  // where the decision button stands.
  await page
    .getByRole('textbox', { name: /^Observação do revisor/ })
    .last()
    .focus();
  for (let step = 0; step < 6; step += 1) {
    await expect(decide).toBeInViewport();
    await page.keyboard.press('Shift+Tab');
    const [panel, field] = await Promise.all([decide.boundingBox(), page.locator(':focus').boundingBox()]);
    // The top of the focused field has to lie below the bottom edge of the button. With a button
    // at y = 60 that is 40 high, a field at 101 passes and one at 100 fails. Without a focused
    // element the value is undefined, which fails too.
    expect(field?.y).toBeGreaterThan((panel?.y ?? 0) + (panel?.height ?? 0));
  }

  // loads the reasons for an approval, which a correction must not offer
  await page.getByRole('button', { name: 'Aprovar' }).click();
  await expect(page.getByRole('dialog').getByRole('combobox', { name: /^Motivo/ })).toBeEnabled();
  await page.getByRole('dialog').getByRole('button', { name: 'Fechar' }).last().press('Enter');

  // a decision right after typing waits for the note to be saved, whose response is slow
  const held = backend.interference.holdResponse('PUT /execucoes/revisoes/*/observacoes/*');
  await note.fill('Diga o nome completo e o cargo.');
  await decide.click();
  const decision = page.getByRole('dialog', { name: 'Solicitar correção' });
  // Confirming without a reason must leave the dialog open, as the next steps go on in it.
  await decision.getByRole('button', { name: 'Confirmar Decisão' }).click();
  await decision.getByRole('combobox', { name: /^Motivo/ }).click();
  await page.getByRole('option', { name: 'Foto ilegível' }).click();
  await decision.getByRole('textbox', { name: /^Comentário/ }).fill('Falta o cargo.');
  // Removes the reason after the reviewer has chosen it, so the backend has to refuse the
  // decision. Deleting the current entry of a Map while iterating over it is allowed and skips no
  // other entry.
  for (const { id, codigo } of portal.motivos_revisao.values()) {
    if (codigo === 'FOTO-ILEGIVEL') portal.motivos_revisao.delete(id);
  }
  // Both clicks come while the note is still being saved. The refusal can only show up after the
  // release in the next step.
  await decision.getByRole('button', { name: 'Confirmar Decisão' }).dblclick();
  held.release();
  await expect(decision).toContainText('O motivo escolhido não está mais disponível');
  await decision.getByRole('combobox', { name: /^Motivo/ }).click();
  await expect(page.getByRole('option', { name: 'Foto ilegível' })).toBeHidden();
  await page.getByRole('option', { name: 'Resposta incompleta' }).click();
  await decision.getByRole('button', { name: 'Confirmar Decisão' }).click();
  await expect(page.getByText('O chamado está liberado para ajustes do executor.')).toBeVisible();
  await expect(page.getByTestId('finalized-review-summary')).toContainText('Decisão: Correção solicitada');

  // no decision is possible while the corrected answers are loading
  const corrected = backend.interference.holdResponse('GET /execucoes/revisoes/*/estrutura');
  await submitCorrection(worker, 'Diga o nome completo e o cargo.', 'Maria da Silva, gerente');
  await expect(page.getByText('Carregando as respostas do ciclo de revisão 2')).toBeVisible();
  await expect(page.getByRole('button', { name: 'Aprovar' })).toBeDisabled();
  corrected.release();
  await expect(page.getByText('Maria da Silva, gerente')).toBeVisible();
  // The note of round 1 belongs to that round: the field for round 2 has to start empty.
  await expect(
    page.getByRole('textbox', { name: `Observação (Ciclo de revisão 2 - Atual): ${COMPANION}` }),
  ).toHaveValue('');
  // before this page polls again, a colleague requests another correction and gets it; loading that fails
  await page.getByRole('button', { name: 'Aprovar' }).click();
  const approval = page.getByRole('dialog');
  const comment = approval.getByRole('textbox', { name: /^Comentário/ });
  await comment.fill('Agora confere.');
  // The round goes from 2 to 3 while the approval dialog is open. The refusal has to be set first,
  // so that the answers of round 3 fail to load and the dialog has to warn the reviewer without
  // losing the typed comment.
  backend.interference.refuse('GET /execucoes/revisoes/*/estrutura', 503, 'UNAVAILABLE', 2);
  revisao.rodada += 1;
  await expect(approval).toContainText('Confira as novas respostas.');
  await expect(page.getByText('Não foi possível carregar as respostas do ciclo de revisão 3.')).toBeVisible();
  await expect(comment).toHaveValue('Agora confere.');
  await approval.getByRole('button', { name: 'Fechar' }).last().click();
  await page.getByRole('button', { name: 'Tentar novamente' }).click();
  // The page can't tell from the lost response whether the approval was recorded. It still has to
  // end with the success message, and the history at the end of the test must contain a single
  // approval.
  backend.interference.loseResponse('POST /execucoes/revisoes/*/aprovar');
  const approve = page.getByRole('button', { name: 'Aprovar' });
  await approve.click();
  // The aim is taken while the button is visible. The dialog is then closed and opened again, and
  // the press follows without waiting for the button.
  const confirm = await aimAt(page.getByRole('button', { name: 'Confirmar Decisão' }));
  await page.keyboard.press('Escape');
  // Without this wait, the next click on “Aprovar” could come while the old dialog is still
  // closing.
  await expect(approval).toBeHidden();
  await approve.click();
  // a reviewer who knows where the button appears presses it at once
  await confirm();
  await expect(page.getByText('Aprovação registrada à revisão com sucesso.')).toBeVisible();
  await expect(page.getByRole('dialog')).toBeHidden();
  await expect(page.getByTestId('review-timeline-container')).toContainText('Aprovada');
  await expect(worker.getByText('Finalizada').first()).toBeVisible();
  expect(record.status).toBe('FINALIZADA');
  // Only decided rounds are listed. The step from round 2 to 3 was made by hand without a
  // decision, so three rounds give two entries. The null shows that “Agora confere.”, typed in a
  // dialog that was then closed, wasn't sent with the approval.
  expect(revisao.rodadas.map(({ status, comentario }) => [status, comentario])).toEqual([
    ['AJUSTE_SOLICITADO', 'Falta o cargo.'],
    ['APROVADA', null],
  ]);
});

test('a reviewer’s unsaved note stays visible if a colleague decides about the execution first', async ({
  page,
  backend,
}) => {
  const { record, revisao } = findAuditToReview(backend);
  await signIn(page, backend, 'patricia@sabia.example');
  await page.goto(`/execucoes/revisoes/${revisao.id}`);
  const note = page.getByRole('textbox', { name: `Observação do revisor: ${COMPANION}` });
  const saving = backend.interference.holdResponse('PUT /execucoes/revisoes/*/observacoes/*');
  await note.fill('Diga o nome');
  // The request has to be under way before the colleague decides. From here on the page has sent
  // the note but doesn't know whether it was saved.
  await saving.arrived;
  // a comment without a reason
  Object.assign(revisao, { status: 'AJUSTE_SOLICITADO', comentario: 'Falta o nome.' });
  const summary = page.getByTestId('finalized-review-summary');
  await expect(summary).toContainText('Decisão: Correção solicitada');
  await expect(summary).toContainText('Falta o nome.');
  // Types behind the existing text key by key, instead of replacing it as `fill` would. If the
  // page had reset the field on the decision, the beginning would be missing.
  await note.pressSequentially(' completo.');
  await expect(note).toHaveValue('Diga o nome completo.');

  const next = backend.interference.holdResponse('GET /execucoes/revisoes/*/estrutura');
  // Moves the review from round 1 to 2, as a correction by the worker does. The unsaved text must
  // move to a field of its own, labelled with round 1, instead of landing in the note for the new
  // answers.
  Object.assign(revisao, { status: 'PENDENTE', rodada: revisao.rodada + 1 });
  const leftover = page.getByRole('textbox', { name: /^Observação não salva \(Ciclo de revisão 1\)/ });
  await expect(leftover).toHaveValue('Diga o nome completo.');
  next.release();
  saving.release();
  await expect(page.getByRole('textbox', { name: /Atual\): Quem acompanhou/ })).toHaveValue('');
  await expect(leftover).toHaveValue('Diga o nome completo.');
  // Once the leftover is discarded, nothing unsaved remains, so going back has to reach the list
  // without a question.
  await page.getByRole('button', { name: 'Descartar' }).click();
  await page.getByRole('button', { name: 'Voltar para revisões' }).click();
  await expect(page).toHaveURL(/\/execucoes\/revisoes$/);

  // a correction arrives right before the decision, which is refused when the reviewer has already left
  const number = String(record.numero_execucao).padStart(6, '0');
  // The list shows the number with at least six digits, so 42 is searched as “000042”. The message
  // about the refused decision uses the same form.
  const row = page.getByRole('row').filter({ hasText: number });
  await row.click();
  await page.getByRole('button', { name: 'Aprovar' }).click();
  // The page looks at the review again before it decides. Holding these answers lets the reviewer
  // leave before the page learns of the new round, so the refusal has to be reported on the list.
  const looks = backend.interference.holdResponse('GET /execucoes/revisoes/*', Number.POSITIVE_INFINITY);
  revisao.rodada += 1;
  await page.getByRole('button', { name: 'Confirmar Decisão' }).click();
  await looks.arrived;
  await page.goBack();
  await expect(page.getByRole('table')).toBeVisible();
  looks.release();
  await expect(page.getByText(`“Aprovar revisão – ID ${number}”. O chamado foi corrigido`)).toBeVisible();
  expect(revisao.status).toBe('PENDENTE');

  // discarding unsaved notes also cancels the decision that waits for them
  await row.click();
  const writes = backend.interference.holdResponse('PUT /execucoes/revisoes/*/observacoes/*');
  // The name leaves out the round number and so fits whichever round is current. The question mark
  // is removed because it would be an operator in a regular expression, not a character.
  const nextNote = page.getByRole('textbox', {
    name: new RegExp(`- Atual\\): ${COMPANION.replace('?', '')}`),
  });
  await nextNote.fill('Em que cargo?');
  await page.getByRole('button', { name: 'Aprovar' }).click();
  await page.getByRole('button', { name: 'Confirmar Decisão' }).click();
  await writes.arrived;
  await page.goBack();
  await page.getByRole('button', { name: 'Descartar' }).click();
  await expect(row).toBeVisible();
  writes.release();
  await row.click();
  // The write had already arrived when the reviewer chose to discard, so the backend kept it.
  // Discarding drops the waiting decision, but doesn't undo a note that was already sent.
  await expect(nextNote).toHaveValue('Em que cargo?');
  // Covers both decisions of this test: neither the one for an outdated round nor the cancelled
  // one may have been sent.
  expect(backend.log.matching('POST /execucoes/revisoes/*/aprovar')).toEqual([]);
});

test('a reviewer reaches the note of the 60th question with 59 quick presses of the Tab key', async ({
  page,
  backend,
}) => {
  const { record, revisao } = findAuditToReview(backend);
  // Twice as many questions as the test passes, so the 60th is far from the end of the list as
  // well as from its start.
  const questions = Array.from({ length: 120 }, (_, index) =>
    question(randomUUID(), { titulo: `Setor ${index + 1}`, ordem: index + 1 }),
  );
  changeFrozenForm(record, (form) => {
    form.secoes = [section(randomUUID(), questions)];
  });
  await signIn(page, backend, 'patricia@sabia.example');
  await page.goto(`/execucoes/revisoes/${revisao.id}`);
  // Without `exact`, “Setor 6” would also match “Setor 60”, as names are compared by substring.
  const note = (place: number) =>
    page.getByRole('textbox', { name: `Observação do revisor: Setor ${place}`, exact: true });
  await note(2).fill('Falta a foto.');
  // The focus starts in note 1, and 1 + 59 = 60. This only works out if each press moves to the
  // next note, with no other stop in between and no press lost.
  await note(1).click();
  // without waiting, as on a slow computer: the page handles the keys before it renders what comes into view
  await Promise.all(Array.from({ length: 59 }, () => page.keyboard.press('Tab')));
  // Goes to whatever has the focus, so the question that receives this text shows where the 59
  // presses ended.
  await page.keyboard.type('Falta a data.');
  // Turns the random question ids back into places counted from 1. A note on an unknown question
  // would show up as place 0.
  const notes = () =>
    revisao.observacoes.map(({ pergunta_id, observacao }) => [
      questions.findIndex(({ id }) => id === pergunta_id) + 1,
      observacao,
    ]);
  await expect.poll(notes).toEqual([
    [2, 'Falta a foto.'],
    [60, 'Falta a data.'],
  ]);
});

test('the exported spreadsheet contains the filtered reviews of all pages', async ({ page, backend }) => {
  const { execucoes } = getPortalByName(backend.data, 'Mercados Sabiá');
  const approved = [...execucoes.values()].filter(({ revisao }) => revisao?.status === 'APROVADA');
  await signIn(page, backend, 'beatriz@sabia.example');
  await page.goto('/execucoes/revisoes?status=APROVADA');
  // The first page shows 25 reviews of a larger total, so an export of just the visible rows would
  // fail the comparison below.
  await expect(page.getByText(`1–25 de ${approved.length}`)).toBeVisible();
  await page.getByRole('button', { name: 'Exportar dados' }).click();
  // The waiting has to begin before the click, as a download that starts earlier would be missed.
  const saving = page.waitForEvent('download');
  await page.getByRole('button', { name: 'Exportar Excel' }).click();
  const [sheet] = await readSheets(await readFile(await (await saving).path()));
  // Skips the row with the headings and keeps the first three columns. The number is converted so
  // that a cell with the text “000042” equals 42.
  const rows = sheet?.data.slice(1).map(([number, status, form]) => [Number(number), status, form]);
  const expected = approved.map(({ record }) => [record.numero_execucao, 'Aprovada', record.formulario_nome]);
  // Without a comparator, `sort` orders the rows by their text, which puts 10 before 9, but does
  // so on both sides. The order in the file is therefore not checked.
  expect(rows?.sort()).toEqual(expected.sort());
});

test('a user who returns from a review finds the same page of the list', async ({ page, backend }) => {
  await signIn(page, backend, 'beatriz@sabia.example');
  await page.goto('/execucoes/revisoes?status=APROVADA&pagina=2');
  const reviews = page.getByRole('button', { name: /^Visualizar/ });
  await reviews.first().click();
  await page.getByRole('button', { name: 'Voltar para revisões' }).click();
  // With 25 reviews to a page, the second page begins at 26.
  await expect(page.getByText(/^26–\d+ de/)).toBeVisible();
});

test('an administrator can change the order of the reasons that a search has found', async ({
  page,
  backend,
}) => {
  await signIn(page, backend, 'beatriz@sabia.example');
  await page.goto('/configuracoes/motivos-revisao');
  await page.getByLabel('Buscar por código, nome ou descrição').fill('conforme');
  const moveDown = page.getByRole('button', { name: 'Mover para baixo' }).first();
  // Remembers the place of the button before the list changes. The second press goes to that place
  // rather than to the reason that was there at first.
  const moveNext = await aimAt(moveDown);
  await moveDown.click();
  await expect(page.getByText('Ordem dos motivos atualizada.')).toBeVisible();
  // another reason has just taken this place
  await moveNext();
  // Reloads so that the check sees the saved order, not just what the page shows. Row 0 holds the
  // headings, so row 1 is the first reason.
  await page.reload();
  await expect(page.getByRole('row').nth(1)).toContainText('CONFORME-RESSALVA');
});
