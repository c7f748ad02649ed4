/*
 * End-to-end tests that fill in forms through the browser page and compare the outcome with what
 * the backend holds. Each test picks a planned execution from the backend object, changes its
 * frozen form if the case needs that, and only then signs in and opens the form, because the page
 * works with the form as it was when loaded. Trouble comes from the browser context going offline,
 * from page.route answering in place of the server, or from backend.interference refusing or
 * holding a response. Stored answers are mostly polled, as saving goes on after the step that
 * caused it.
 */
import { setTimeout } from 'node:timers/promises';
import type { Locator, Page } from '@playwright/test';
import { type FormRule, type FormSection, parseFormSnapshot } from '../src/form/records/formRecords';
import type { Backend } from '../standins/backend/backend';
import { getPortalByName } from '../standins/backend/data/backendData';
import { COMING_DAY } from '../standins/backend/testing/comingDay';
import { changeFrozenForm } from '../standins/backend/testing/frozenForm';
import { signIn, test } from './harness';
import {
  drawSignature,
  expect,
  fillFirstPage,
  findPlannedAudit,
  findPlannedExecution,
  findQuestionCard,
  readStoredAnswers,
  takePhoto,
} from './storeAudit';

test.use({ permissions: ['geolocation'], geolocation: { latitude: -23.55, longitude: -46.63 } });

/**
 * Matches the message that names answers, in singular or plural ("a resposta de", "as respostas
 * de"), and the one that counts them, such as "3 respostas".
 */
const NOT_SAVED = /Não foi possível salvar (as? respostas? de|\d+ respostas)/;

// One long pass through the form with trouble at each stage: a required photo appears, the
// connection drops, a deletion is refused and an upload hangs. The comparison at the end shows
// whether an answer was lost on the way.
test('a worker in a browser can finish a form although the connection drops and an upload is slow', async ({
  page,
  context,
  backend,
}) => {
  test.setTimeout(180_000);
  // The record is the backend's live object, so its status can be read again at the end without
  // another lookup.
  const audit = findPlannedAudit(backend, 'joao@sabia.example');
  await signIn(page, backend, 'joao@sabia.example');
  await page.goto(`/execucoes/${audit.record.id}/executar?returnTo=/minha-rotina`);

  const proof = 'Fotografe o problema da fachada';
  // Waiting for a visible question first gives the next check its meaning: on a page that is still
  // empty, the photo question would count as hidden, too. It appears once fillFirstPage has
  // answered this question with "no".
  await expect(findQuestionCard(page, 'A fachada está limpa e iluminada?')).toBeVisible();
  await expect(findQuestionCard(page, proof)).toBeHidden();
  await fillFirstPage(page);
  // 47 / 71 × 10 is 6.6197, which the page rounds to two decimals and writes with a comma, as
  // 6,62.
  await expect(page.getByText(/^Prévia local da pontuação/)).toHaveText(
    'Prévia local da pontuação: 47 / 71 pontos · Nota estimada: 6,62 / 10',
  );
  // This press must not leave the page, because the photo that has just become required is still
  // missing.
  await page.getByRole('button', { name: 'Próxima seção' }).click();
  await expect(findQuestionCard(page, proof)).toContainText(
    'Adicione a foto obrigatória antes de continuar.',
  );
  await takePhoto(page, proof);
  await takePhoto(page, 'Foto da banca principal');

  const remedy = findQuestionCard(page, 'O que foi feito para reduzir a espera?').getByRole('textbox');
  await context.setOffline(true);
  await remedy.fill('Mais dois caixas');
  await findQuestionCard(page, 'Quem acompanhou a visita?').getByRole('textbox').fill('Maria da Silva');
  // Pressing a key focuses this field again, so the visitor field is left and its answer is due
  // for saving as well. "End" moves the cursor without changing the text.
  await remedy.press('End');
  await expect(page.getByText(NOT_SAVED)).toBeVisible();
  // the button waits for the connection, and the user can go on typing meanwhile
  await page.getByRole('button', { name: 'Próxima seção' }).click();
  // Changed after the button was pressed but before the connection is back. The stored answer must
  // be this longer text, so a save that was prepared at the time of the press is not enough.
  await remedy.fill('Mais dois caixas abertos');
  await context.setOffline(false);
  await expect(findQuestionCard(page, 'Assinatura da gerência')).toBeVisible();

  // Drops all that the page held in memory. The answers given so far are not typed again, yet they
  // are expected at the end.
  await page.reload();
  await findQuestionCard(page, 'Comentários para a gerência').getByRole('textbox').fill('Loja em ordem');
  // Typed key by key, as the field has to cope with a short date. Day comes first and the year has
  // two digits, so 1/2/31 must be stored as 2031-02-01.
  await findQuestionCard(page, 'Próxima visita combinada').getByRole('textbox').pressSequentially('1/2/31');
  await drawSignature(page, 'Assinatura da gerência');
  const signature = page.getByAltText('Assinatura registrada');
  // waits for the upload: a signature in flight would be deleted later, without the refused request
  await expect(page.getByText('17 de 18 gravadas')).toBeVisible();
  // this worker may not cancel executions
  await expect(page.getByRole('button', { name: 'Cancelar chamado' })).toBeHidden();
  // With the deletion refused, the server still has the signature, so the page must go on showing
  // it even though the user has confirmed the clearing.
  backend.interference.refuse('DELETE /midias/*', 503, 'UNAVAILABLE');
  await page.getByRole('button', { name: 'Limpar assinatura' }).click();
  // Without `exact`, the name would also match "Limpar assinatura", as names are compared by
  // substring, and the locator would be ambiguous.
  await page.getByRole('button', { name: 'Limpar', exact: true }).click();
  await expect(signature).toBeVisible();
  // Has to be in place before the file is chosen. The upload then stays unanswered until release()
  // is called below.
  const upload = backend.interference.holdResponse('POST /midias/upload');
  const plan = { name: 'plano.pdf', mimeType: 'application/pdf', buffer: Buffer.from('%PDF-1.4 plano') };
  await findQuestionCard(page, 'Plano de ação da gerência').locator('input[type=file]').setInputFiles(plan);
  await page.getByLabel('Observação final').fill('Voltar em maio');
  // Pressed while the upload is still held: the form must not be finished without the file, and
  // the user can choose to go on filling it in.
  await page.getByRole('button', { name: 'Finalizar' }).click();
  await page.getByRole('button', { name: 'Continuar preenchendo' }).click();
  // Edited between the two attempts to finish, so the second attempt has to send this text and not
  // the one from the first.
  await findQuestionCard(page, 'Comentários para a gerência')
    .getByRole('textbox')
    .fill('Loja em ordem, exceto a fachada');
  upload.release();
  await page.getByRole('button', { name: 'Finalizar' }).click();

  // The id must be followed directly by a question mark. The address of the form itself has
  // /executar in between, so it doesn't match before the page has moved on.
  await expect(page).toHaveURL(new RegExp(`/execucoes/${audit.record.id}\\?`));
  await page.getByRole('tab', { name: 'Evidências' }).click();
  await page.getByRole('button', { name: 'Foto da banca principal - foto 1' }).click();
  await expect(page.getByRole('dialog')).toContainText('Foto da banca principal');
  expect(audit.record).toMatchObject({ status: 'AGUARDANDO_REVISAO', observacao_final: 'Voltar em maio' });
  // toEqual also fails on an answer too many. Several choices are joined by commas, dates are in
  // ISO order, and photos, files and signatures appear only as their kind.
  expect(readStoredAnswers(audit)).toEqual({
    'Quem acompanhou a visita?': 'Maria da Silva',
    'A fachada está limpa e iluminada?': false,
    [proof]: 'FOTO',
    'Organização do estacionamento': 4,
    'Frescor dos produtos expostos': 'Ótimo',
    'O que você encontrou no setor?': 'Reposição em dia,Produtos amassados',
    'Nota geral do setor': 8.5,
    'Foto da banca principal': 'FOTO',
    'Movimento da loja': 'Alto',
    'Desde que horas há mais movimento?': '17:30',
    'Quantos caixas estavam abertos?': 3,
    'Havia fila com mais de cinco pessoas?': true,
    'Quantas pessoas havia na maior fila?': 9,
    'O que foi feito para reduzir a espera?': 'Mais dois caixas abertos',
    'Comentários para a gerência': 'Loja em ordem, exceto a fachada',
    'Próxima visita combinada': '2031-02-01',
    'Plano de ação da gerência': 'ARQUIVO',
    'Assinatura da gerência': 'ASSINATURA',
  });
});

test('a changed answer is sent again if a Wi-Fi login page responded in place of the server', async ({
  page,
  backend,
}) => {
  const companion = 'Quem acompanhou a visita?';
  const audit = findPlannedAudit(backend, 'joao@sabia.example');
  await signIn(page, backend, 'joao@sabia.example');
  await page.goto(`/execucoes/${audit.record.id}/executar`);
  const answer = findQuestionCard(page, companion).getByRole('textbox');
  // Leaves the field after typing, so that the save doesn't depend on typing alone.
  const save = async (text: string) => {
    await answer.fill(text);
    await answer.blur();
  };
  await save('Maria');
  // The first save has to arrive before the network is tampered with. Otherwise the test would be
  // about a new answer and not about a changed one.
  await expect.poll(() => readStoredAnswers(audit)).toEqual({ [companion]: 'Maria' });

  // The reply has status 200 and is valid JSON that even claims success, so the page can't go by
  // the status alone. Only the content shows that it isn't the server's reply to a saved answer.
  await page.route('**/api/**', (route) => route.fulfill({ json: { success: true } }));
  await save('Joana');
  await expect(page.getByText(NOT_SAVED)).toBeVisible();
  await page.unroute('**/api/**');
  // Nothing is typed or pressed after the route is removed: the page has to send "Joana" again by
  // itself.
  await expect.poll(() => readStoredAnswers(audit)).toEqual({ [companion]: 'Joana' });
});

test('the form asks for a valid time, and keeps the stored one, if only half a time is entered', async ({
  page,
  backend,
}) => {
  const opening = 'Desde que horas há mais movimento?';
  const audit = findPlannedAudit(backend, 'joao@sabia.example');
  // The loop below changes the parsed questions, which works because they are the objects in the
  // record's snapshot. With copies, the questions would stay required and the form would not move
  // on with only the time answered.
  const { secoes } = parseFormSnapshot(audit.record.formulario_snapshot);
  Object.assign(audit.record.formulario_snapshot?.formulario ?? {}, { mostrar_pontuacao: false });
  for (const question of secoes.flatMap((section) => section.questions)) question.obrigatoria = false;
  await signIn(page, backend, 'joao@sabia.example');
  await page.goto(`/execucoes/${audit.record.id}/executar`);
  const card = findQuestionCard(page, opening);
  const time = card.locator('input');
  const next = page.getByRole('button', { name: 'Próxima seção' });
  // Two ways to half a time: a complete one from which a part is deleted, and an empty field in
  // which only an 8 is typed. The stored answer must stay "17:30" in the first case and empty in
  // the second.
  for (const [stored, key] of [
    ['17:30', 'Backspace'],
    ['', '8'],
  ] as const) {
    await time.fill(stored);
    await time.blur();
    await expect.poll(() => readStoredAnswers(audit)).toEqual({ [opening]: stored });
    await time.press(key);
    await next.click();
    await expect(card.getByRole('alert')).toHaveText('Informe uma hora válida.');
    // Read once and not polled: by the time the alert is visible, the press on the button must not
    // have stored anything else.
    expect(readStoredAnswers(audit)).toEqual({ [opening]: stored });
  }
  await expect(page.getByText('pontuação')).toBeHidden();
  await time.fill('08:00');
  await next.click();
  await expect(findQuestionCard(page, 'Próxima visita combinada')).toBeVisible();
  expect(readStoredAnswers(audit)).toEqual({ [opening]: '08:00' });
});

test('the error about an answer that could not be saved is visible without scrolling', async ({
  page,
  backend,
}) => {
  const audit = findPlannedAudit(backend, 'joao@sabia.example');
  await signIn(page, backend, 'joao@sabia.example');
  await page.goto(`/execucoes/${audit.record.id}/executar?pagina=2`);
  // the final observation is sent only with the finish, so a reload asks first and restores it
  const remark = page.getByLabel('Observação final');
  await remark.fill('Voltar em maio');
  // The listener has to exist before the reload starts, and the reload can't be awaited yet, as it
  // doesn't complete until the dialog is accepted. Awaiting it right away would block the test.
  const question = page.waitForEvent('dialog');
  const reloaded = page.reload();
  await (await question).accept();
  await reloaded;
  await expect(remark).toHaveValue('Voltar em maio');
  await page.getByRole('button', { name: 'Anterior' }).press('Enter');
  await expect(page.getByRole('group', { name: /^Fachada e estacionamento · / })).toBeFocused();

  // at the top, the browser doesn't keep the scroll position by itself
  await page.keyboard.press('Control+Home');
  backend.interference.refuse('POST /execucoes/*/respostas', 503, 'UNAVAILABLE', 100);
  const visitor = findQuestionCard(page, 'Quem acompanhou a visita?').getByRole('textbox');
  const refusal = page.getByText(NOT_SAVED);
  // The message is new in the first round, while in the second one it may still be there from the
  // round before. It has to be in view both times.
  for (const [name, answer] of [
    ['Maria', 'Não'],
    ['Ana', 'Sim'],
  ] as const) {
    await visitor.fill(name);
    const option = findQuestionCard(page, 'A fachada está limpa e iluminada?').getByRole('radio', {
      name: answer,
    });
    // The mouse button goes down, which takes the focus from the visitor field and starts its
    // save, and comes up 300 ms later. If the error pushed the options aside in between, the
    // release would miss the option and leave it unchecked.
    await option.click({ delay: 300 });
    await expect(option).toBeChecked();
    // A ratio of 1 requires the whole message to be in the window, not just its edge.
    await expect(refusal).toBeInViewport({ ratio: 1 });
  }

  // delays the save for so long that the disabled button loses the focus
  await page.route('**/respostas', async (route) => {
    // This is the promise version from node:timers, so it can be awaited. Then fallback() passes
    // the request on and the backend still refuses it.
    await setTimeout(300);
    await route.fallback();
  });
  const back = page.getByRole('button', { name: 'Voltar', exact: true });
  await back.press('Enter');
  await expect(page.getByRole('dialog', { name: 'Sair sem salvar?' })).toContainText('A resposta permanece');
  await page.keyboard.press('Escape');
  // Closing the dialog must return the focus to the button that opened it, although that button
  // was disabled during the save.
  await expect(back).toBeFocused();
});

test('neither the progress panel nor an error message covers the line being typed', async ({
  page,
  backend,
}) => {
  const audit = findPlannedAudit(backend, 'joao@sabia.example');
  // the panel is highest in windows of medium width
  await page.setViewportSize({ width: 1100, height: 740 });
  await signIn(page, backend, 'joao@sabia.example');
  await page.goto(`/execucoes/${audit.record.id}/executar`);
  // Takes the topmost element at a point in the first line: 12 pixels below the top edge for a
  // high field, or the middle of one lower than 24 pixels. If something covers the point, or it
  // lies outside the window, the result is false.
  const isFirstLineUncovered = (field: Locator) =>
    field.evaluate((element) => {
      const { x, y, width, height } = element.getBoundingClientRect();
      return document.elementFromPoint(x + width / 2, y + Math.min(height, 24) / 2) === element;
    });
  const queue = findQuestionCard(page, 'Havia fila com mais de cinco pessoas?');
  await queue.getByRole('radio', { name: 'Sim' }).check();
  const remedy = findQuestionCard(page, 'O que foi feito para reduzir a espera?').getByRole('textbox');
  // Sixty line breaks make the text higher than the window, so going to its end and back to its
  // start forces the page to scroll to the first line.
  await remedy.fill('Mais um caixa aberto\n'.repeat(60));
  await page.keyboard.press('Control+End');
  await page.keyboard.press('Control+Home');
  await expect.poll(() => isFirstLineUncovered(remedy)).toBe(true);

  await page.setViewportSize({ width: 360, height: 740 });
  const count = findQuestionCard(page, 'Quantos caixas estavam abertos?').getByRole('textbox');
  // No refusal is staged in this test: the value itself is one that can't be saved, and so brings
  // up the error in a narrow window.
  await count.fill('1.234');
  await count.blur();
  await expect(page.getByText(NOT_SAVED)).toBeVisible();
  await expect.poll(() => isFirstLineUncovered(count)).toBe(true);

  // Changed behind the back of the open page. No reload follows, so the page has to find out while
  // the user goes on answering, and then lock the fields.
  audit.record.status = 'FINALIZADA';
  await count.fill('3');
  await count.blur();
  await expect(page.getByText('disponível somente para consulta')).toBeVisible();
  await expect(count).toBeDisabled();
});

test('a reopened form is loaded from the server again, and shows the latest answers', async ({
  page,
  backend,
}) => {
  const audit = findPlannedAudit(backend, 'joao@sabia.example');
  // Has to come before the page is loaded, so that its timers run on the clock that is moved
  // forward later.
  await page.clock.install();
  await signIn(page, backend, 'joao@sabia.example');
  await page.goto(`/execucoes/${audit.record.id}/executar?returnTo=/minha-rotina`);
  const count = findQuestionCard(page, 'Quantos caixas estavam abertos?').getByRole('textbox');
  await count.fill('3');
  const structure = `GET /execucoes/${audit.record.id}/estrutura` as const;
  // A function, because the log grows during the test: one read for the first opening, two after
  // the second.
  const reads = () => backend.log.matching(structure);
  expect(reads()).toHaveLength(1);
  const leave = () => page.getByRole('button', { name: 'Voltar', exact: true }).click();
  const openAgain = page
    .getByRole('listitem')
    .filter({ hasText: String(audit.record.numero_execucao) })
    .getByRole('button', { name: 'Continuar' });
  await leave();
  await page.getByRole('button', { name: /^Em andamento/ }).click();
  await openAgain.click();
  await expect(count).toHaveValue('3');
  expect(reads()).toHaveLength(2);

  // the form is loading again when the user leaves it
  const late = backend.interference.holdResponse(structure);
  // Skips one minute. The two events then make the page believe that the connection was lost and
  // came back, although the network is untouched, and it asks for the form again.
  await page.clock.fastForward('01:00');
  await page.evaluate(() => {
    for (const change of ['offline', 'online']) window.dispatchEvent(new Event(change));
  });
  // The request has now reached the backend, but its response is held and the test never releases
  // it. The answer 4 is therefore given during the load, and the reopened form must show it and
  // not the earlier 3.
  await late.arrived;
  await count.fill('4');
  await leave();
  await openAgain.click();
  await expect(count).toHaveValue('4');
});

/** Opens an audit without required questions. If a queue was long, its rule does what `change` says. */
async function openAuditWithRule(
  page: Page,
  backend: Backend,
  change: (sections: FormSection[]) => Partial<FormRule>,
) {
  const { record } = findPlannedAudit(backend, 'joao@sabia.example');
  const { secoes } = parseFormSnapshot(record.formulario_snapshot);
  const questions = secoes.flatMap((section) => section.questions);
  for (const question of questions) question.obrigatoria = false;
  const title = 'Havia fila com mais de cinco pessoas?';
  const rules = questions.find(({ titulo }) => titulo === title)?.rules ?? [];
  // Has to happen before signing in, as the page works with the rules it has loaded. The callback
  // gets the sections, so a test can point the rule to a section or question by its id.
  for (const rule of rules) Object.assign(rule, change(secoes));
  await signIn(page, backend, 'joao@sabia.example');
  await page.goto(`/execucoes/${record.id}/executar`);
  const answer = (name: string) => findQuestionCard(page, title).getByRole('radio', { name });
  return { record, answer };
}

test('pressing “finish” does not finish a form if the last answer has just added another page to it', async ({
  page,
  backend,
}) => {
  // Points the rule to the last section: "Sim" adds that section to the path, while "Não" leaves
  // the current page as the last one, with a button to finish.
  const { record, answer } = await openAuditWithRule(page, backend, (sections) => ({
    secao_destino_id: sections.at(-1)?.id,
  }));
  await answer('Não').check();
  const finish = page.getByRole('button', { name: 'Finalizar' });
  await expect(finish).toBeEnabled();

  // presses both buttons before the page renders again, as two thumbs can
  const footer = await page.getByTestId('runner-navigation-footer').elementHandle();
  // Both clicks run in one call inside the page. Two separate Playwright clicks would let it
  // render in between, and the second one would no longer hit the button for finishing.
  await answer('Sim').evaluate((option: HTMLElement, place) => {
    option.click();
    (place as HTMLElement | null)?.querySelector<HTMLElement>('button:last-of-type')?.click();
  }, footer);
  await expect(findQuestionCard(page, 'Comentários para a gerência')).toBeVisible();
  expect(record.status).toBe('EM_ANDAMENTO');
});

test('a question is no longer marked as missing after another answer has made it optional', async ({
  page,
  backend,
}) => {
  // Makes the first question of the form required while the answer is "Sim". All the others are
  // optional, so the message can only belong to this one.
  const { answer } = await openAuditWithRule(page, backend, ([first]) => ({
    tipo_acao: 'OBRIGAR_PERGUNTA',
    pergunta_destino_id: first?.questions[0]?.id,
  }));
  await answer('Sim').check();
  await page.getByRole('button', { name: 'Próxima seção' }).click();
  const missing = page.getByText('Preencha esta pergunta obrigatória.');
  await expect(missing).toBeVisible();
  // The question stays empty and the button is not pressed again: the changed rule alone must
  // remove the mark.
  await answer('Não').check();
  await expect(missing).toBeHidden();
});

/**
 * Turns a question of the form into one for a date, optionally with a suggested value. Has to be
 * called before the form is opened.
 */
function findAuditWithDateQuestion(backend: Backend, valor_padrao = '') {
  const audit = findPlannedAudit(backend, 'joao@sabia.example');
  const title = 'Quem acompanhou a visita?';
  changeFrozenForm(audit.record, ({ secoes: [first] }) => {
    const date = { tipo_pergunta_codigo: 'DATA', valor_padrao } as const;
    Object.assign(first?.questions.find(({ titulo }) => titulo === title) ?? {}, date);
  });
  return { audit, title };
}

test('a form at a desk saves the suggested date once it is typed, and another one when its field is left', async ({
  page,
  backend,
}) => {
  const { audit, title } = findAuditWithDateQuestion(backend, '2031-05-07');
  await signIn(page, backend, 'joao@sabia.example');
  await page.goto(`/execucoes/${audit.record.id}/executar`);
  const date = findQuestionCard(page, title).getByRole('textbox');
  await expect(date).toHaveValue('07/05/2031');
  await date.click();
  // The same date that the field already suggests. A suggestion alone is no answer, so typing it
  // must store it even though the value doesn't change.
  await page.keyboard.type('7/5/2031');
  await expect.poll(() => readStoredAnswers(audit)).toEqual({ [title]: '2031-05-07' });

  await page.keyboard.press('ControlOrMeta+a');
  // slowly, as 15/1 and 15/12 are dates, too
  await page.keyboard.type('15/12/2032', { delay: 200 });
  // Ten characters at 200 ms each take about two seconds, long enough for a hasty save of 15/1 or
  // 15/12 to show up here. The old date must still be stored, as the field has not been left.
  expect(readStoredAnswers(audit)).toEqual({ [title]: '2031-05-07' });
  // This click leaves the date field, which is what saves the new date.
  await findQuestionCard(page, 'O que você encontrou no setor?').getByText('Etiquetas corretas').click();
  await expect
    .poll(() => readStoredAnswers(audit))
    .toEqual({ [title]: '2032-12-15', 'O que você encontrou no setor?': 'Etiquetas corretas' });
  await findQuestionCard(page, title).locator('input[type=date]').fill('2033-02-28');
  await expect.poll(() => readStoredAnswers(audit)[title]).toBe('2033-02-28');
});

test.describe(() => {
  // a tablet with a keyboard, whose date fields are the browser's own
  test.use({ hasTouch: true, isMobile: true });

  test('deleting a date part by part removes the answer from the server', async ({ page, backend }) => {
    const { audit, title } = findAuditWithDateQuestion(backend);
    await signIn(page, backend, 'joao@sabia.example');
    await page.goto(`/execucoes/${audit.record.id}/executar`);
    const card = findQuestionCard(page, title);
    const date = card.locator('input[type=date]');
    await date.fill('2031-05-07');
    await expect.poll(() => readStoredAnswers(audit)).toEqual({ [title]: '2031-05-07' });
    await date.focus();
    // Empties the three parts one after another, whatever their order in the browser's language,
    // and then moves the focus on. While only some are gone the date is incomplete; with all gone
    // there is no date, so the answer is emptied and no hint may remain.
    for (const key of ['Backspace', 'ArrowRight', 'Backspace', 'ArrowRight', 'Backspace', 'Tab', 'Tab'])
      await page.keyboard.press(key);
    await expect.poll(() => readStoredAnswers(audit)).toEqual({ [title]: '' });
    await expect(card.getByText('Informe uma data válida.')).toBeHidden();
  });
});

test('finishing a price survey creates its follow-up execution on the day that the worker chooses', async ({
  page,
  backend,
}) => {
  const { record } = findPlannedExecution(backend, 'joao@sabia.example', 'Pesquisa de preços');
  await signIn(page, backend, 'joao@sabia.example');
  await page.goto(`/execucoes/${record.id}/executar`);
  await findQuestionCard(page, 'Concorrente visitado').getByRole('textbox').fill('Atacadista');
  for (const product of ['Arroz', 'Feijão', 'Café', 'Óleo'])
    await findQuestionCard(page, product).getByRole('textbox').fill('9,50');
  await page.getByRole('button', { name: 'Finalizar' }).click();
  await page.getByLabel('Data programada').fill(COMING_DAY);
  await page.getByRole('button', { name: 'Confirmar programação' }).click();
  // The address ends with the id, as this form was opened without a returnTo.
  await expect(page).toHaveURL(new RegExp(`/execucoes/${record.id}$`));
  const { execucoes } = getPortalByName(backend.data, 'Mercados Sabiá');
  // A Map keeps its insertion order, so the last entry is the execution that was created by
  // finishing the survey.
  expect([...execucoes.values()].at(-1)?.record).toMatchObject({
    formulario_nome: 'Produtos próximos do vencimento',
    alvo_id: record.alvo_id,
    data_programada_data: COMING_DAY,
  });
});
