import type { Page } from '@playwright/test';
import type { Backend } from '../standins/backend/backend';
import { getPortalByName } from '../standins/backend/data/backendData';
import { changePortal, expect, setSoniasPermissions, signIn, test } from './harness';

const PLANNER = 'thiago@sabia.example';

const sortByOrder = <Item extends { ordem: number }>(items: Item[]) =>
  items.toSorted((one, other) => one.ordem - other.ordem);

/** Returns the audit form stored on the server. */
function findAuditForm(backend: Backend) {
  const forms = [...getPortalByName(backend.data, 'Mercados Sabiá').formularios.values()];
  const form = forms.find(({ codigo }) => codigo === 'PADRAO-LOJA');
  if (!form) throw new Error('The sample has this form.');
  // A function rather than a value, so each call sees the sections as they are on the server at
  // that moment.
  const sections = () => sortByOrder(form.secoes);
  return {
    form,
    sectionNames: () => sections().map(({ nome }) => nome),
    // An unknown section name gives an empty list, not an error.
    questionsOf: (name: string) => sortByOrder(sections().find(({ nome }) => nome === name)?.questions ?? []),
  };
}

/**
 * Waits for the editor's heading, so that interference registered afterwards meets the requests of
 * the test's own actions.
 */
async function openFormBuilder(page: Page, backend: Backend, email = PLANNER) {
  const audit = findAuditForm(backend);
  await signIn(page, backend, email);
  await page.goto(`/formularios/${audit.form.id}/builder`);
  await expect(page.getByRole('heading', { name: 'Estrutura do checklist' })).toBeVisible();
  return audit;
}

/**
 * Heading names match by substring, and a card that encloses another one also contains the inner
 * heading. `last` takes the latest match in document order, which is the inner card. It would
 * equally take a later card whose heading merely contains the name, such as a copy with a suffix.
 */
const builderCard = (page: Page, name: string) =>
  page
    .locator('[id^="builder-"][aria-current]')
    .filter({ has: page.getByRole('heading', { name }) })
    .last();
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
/**
 * Passes at once if no saving is being shown, so it belongs after an action that has already
 * started one.
 */
const waitUntilSaved = (page: Page) => expect(page.getByText('Salvando...')).toBeHidden();
/** Compares the card's whole text, as it doesn't name settings that are off. */
const expectCardText = (page: Page, name: string, text: string) =>
  expect(builderCard(page, name)).toHaveText(text, { useInnerText: true });

test('the form editor creates nothing twice if requests fail or their responses get lost', async ({
  page,
  backend,
}) => {
  const { form, sectionNames, questionsOf } = await openFormBuilder(page, backend);
  const before = sectionNames();
  backend.interference.loseResponse('POST /formularios/*/secoes');
  // The server creates the section although the response is lost, and the second press of the
  // double click comes on top. With five sections in the sample, exactly one "Nova seção 6" may
  // result.
  await button(page, 'Seção').dblclick();
  await expect(builderCard(page, 'Nova seção 6')).toBeVisible();
  // Section 6 still has its default name, so this press leads to its name field instead of adding
  // a seventh section. The list checked below confirms it.
  await button(page, 'Seção').click();
  await expect(page.getByLabel('Nome')).toBeFocused();
  await page.keyboard.type('Depósito');
  await page.keyboard.press('Enter');
  await expect(builderCard(page, 'Depósito')).toBeVisible();
  expect(sectionNames()).toEqual([...before, 'Depósito']);

  // a section that was renamed after its lost response must not be mistaken for the next new one
  backend.interference.loseResponse('POST /formularios/*/secoes');
  await button(page, 'Seção').click();
  await builderCard(page, 'Nova seção 7').click();
  await page.getByLabel('Nome').fill('Docas');
  await page.keyboard.press('Enter');
  await expect(builderCard(page, 'Docas')).toBeVisible();
  // Five sample sections plus Depósito and Docas make seven, so the next default name is "Nova
  // seção 8". If Docas were taken for the result of this click, no eighth section would appear.
  await button(page, 'Seção').click();
  await expect(builderCard(page, 'Nova seção 8')).toBeVisible();
  expect(sectionNames()).toEqual([...before, 'Depósito', 'Docas', 'Nova seção 8']);

  await builderCard(page, 'Depósito').getByRole('button', { name: 'Pergunta' }).first().click();
  // The options are created by requests of their own, so the dialog can fail when the question
  // exists but its answers don't. One refusal and one lost response cover both ways of failing;
  // pressing again has to complete the pair without doubling an option.
  backend.interference.refuse('POST /formularios/*/perguntas/*/opcoes', 503, 'UNAVAILABLE');
  backend.interference.loseResponse('POST /formularios/*/perguntas/*/opcoes');
  const yesNo = page.getByRole('dialog').getByRole('button', { name: /^Sim\/Não/ });
  await yesNo.click();
  await expect(page.getByRole('dialog').getByRole('alert')).toBeVisible();
  await yesNo.dblclick();
  await expect(page.getByLabel('Título')).toBeFocused();
  await page.keyboard.type('Há extintor?');
  await page.keyboard.press('Enter');
  await expectCardText(page, 'Há extintor?', '1 Há extintor? Sim/Não Sim Não');
  const [question] = questionsOf('Depósito');
  expect(question?.options.map(({ descricao }) => descricao).sort()).toEqual(['Não', 'Sim']);

  await builderCard(page, 'Hortifrúti').getByRole('button', { name: 'Duplicar seção' }).click();
  backend.interference.loseResponse('POST /formularios/*/perguntas');
  // The dialog's confirming button has the same name as the buttons on the section cards, and
  // comes after them in the page.
  await button(page, 'Duplicar seção').last().click();
  await expect(page.getByRole('dialog').getByRole('alert')).toBeVisible();
  await button(page, 'Duplicar seção').last().dblclick();
  await expect(page.getByRole('dialog')).toBeHidden();
  // a copy has ids and times of its own, and no pictures
  const own = { id: '', updated_at: '', imagem_ilustrativa_caminho: null };
  // Blanks what may differ between a section and its copy: ids, times, picture paths, and the
  // section's own name and position. The positions of questions and options stay in, so a copy in
  // another order fails.
  const contentOf = (name: string) => ({
    ...form.secoes.find(({ nome }) => nome === name),
    ...own,
    nome: '',
    ordem: 0,
    questions: questionsOf(name).map(({ options, ...question }) => ({
      ...question,
      ...own,
      options: sortByOrder(options).map((option) => ({ ...option, ...own })),
    })),
  });
  expect(contentOf('Hortifrúti (cópia)')).toEqual(contentOf('Hortifrúti'));
  // One copy at the end of the list shows that the retry continued the interrupted copying rather
  // than starting a second one.
  expect(sectionNames()).toEqual([...before, 'Depósito', 'Docas', 'Nova seção 8', 'Hortifrúti (cópia)']);
});

test('a name typed on a slow computer right after adding a section adds no second section', async ({
  page,
  backend,
}) => {
  const { sectionNames } = await openFormBuilder(page, backend);
  const before = sectionNames();
  await page.evaluate(() => {
    const { requestAnimationFrame } = window;
    // Holds every frame callback back for 500 ms before passing it to the real function. That
    // function is saved first, as the replacement would otherwise call itself.
    window.requestAnimationFrame = (callback) => window.setTimeout(requestAnimationFrame, 500, callback);
  });
  await button(page, 'Seção').click();
  await expect(builderCard(page, 'Nova seção 6')).toBeVisible();
  // Keys typed while nothing has the focus would be lost. If the focus were on the button that
  // adds sections, Enter would press it again.
  await page.waitForFunction(() => document.activeElement !== document.body);
  await page.keyboard.type('Sala de frios');
  await page.keyboard.press('Enter');
  await expect(builderCard(page, 'Sala de frios')).toBeVisible();
  expect(sectionNames()).toEqual([...before, 'Sala de frios']);
});

test('copying a section of a form is completed even if the planner leaves the form editor', async ({
  page,
  backend,
}) => {
  const { questionsOf } = await openFormBuilder(page, backend);
  // Going to the list and back leaves an entry ahead in the browser's history, which `goForward`
  // needs further down.
  await page.getByRole('link', { name: 'Checklists' }).click();
  await page.goBack();
  const copying = backend.interference.holdResponse('POST /formularios/*/perguntas');
  await builderCard(page, 'Hortifrúti').getByRole('button', { name: 'Duplicar seção' }).click();
  await button(page, 'Duplicar seção').last().click();
  await copying.arrived;
  // Has to be registered before the reload that triggers the browser's question. Dismissing it
  // cancels the reload and so keeps the page that is doing the copying.
  page.once('dialog', (browserQuestion) => browserQuestion.dismiss());
  await page.evaluate(() => window.location.reload());
  await page.goForward();
  await page.goBack();
  // The editor was left and opened again, yet it must still show the copying that started before.
  await expect(page.getByText('Salvando...')).toBeVisible();
  copying.release();
  await expect(builderCard(page, 'Hortifrúti (cópia)')).toBeVisible();
  expect(questionsOf('Hortifrúti (cópia)')).toHaveLength(questionsOf('Hortifrúti').length);

  // on another screen, the message names the action that failed
  const reading = backend.interference.holdResponse('GET /formularios/*/estrutura');
  // After the refused move the page reads the form again. Holding that read keeps the action
  // unfinished until the planner is on another screen.
  backend.interference.refuse('PUT /formularios/*/secoes/*', 503, 'UNAVAILABLE');
  await builderCard(page, 'Filas').getByRole('button', { name: 'Mover para cima' }).click();
  await reading.arrived;
  await page.getByRole('link', { name: 'Lojas' }).click();
  await expect(page.getByRole('table', { name: 'Lojas' })).toBeVisible();
  reading.release();
  await expect(
    page.getByText(/^Não foi possível concluir “Editor de checklist – Mover para cima”/),
  ).toBeVisible();
});

test('the keyboard focus moves to the next section after one was deleted in the form editor', async ({
  page,
  backend,
}) => {
  const { questionsOf } = await openFormBuilder(page, backend);
  // Uses keys throughout, since a mouse click would move the focus by itself. Encerramento comes
  // right after Filas in the sample.
  await builderCard(page, 'Filas').getByRole('button', { name: 'Excluir' }).press('Enter');
  await button(page, 'Excluir seção').press('Enter');
  await expect(builderCard(page, 'Encerramento')).toBeFocused();

  // in a narrow window the properties are a dialog, which has the focus while its field is disabled
  await page.setViewportSize({ width: 900, height: 800 });
  await builderCard(page, 'Hortifrúti').getByRole('button', { name: 'Expandir seção' }).click();
  await builderCard(page, questionsOf('Hortifrúti')[0]?.titulo ?? '').click();
  const title = page.getByLabel('Título');
  await title.fill('Frutas frescas?');
  const saving = backend.interference.holdResponse('PUT /formularios/*/perguntas/*');
  await title.press('Enter');
  await saving.arrived;
  // A field that gets disabled can't keep the focus. If the dialog didn't take it, a keyboard user
  // would be thrown out of the dialog during each save.
  await expect(page.getByRole('dialog')).toBeFocused();
  saving.release();
  await expect(title).toBeFocused();
});

test('two planners who move different sections of a form do not undo each other’s changes', async ({
  page,
  otherBrowser,
  backend,
}) => {
  const { sectionNames, questionsOf } = await openFormBuilder(page, backend);
  // Both browsers load the form before either moves a section, so the first page is out of date
  // after the colleague's move.
  await openFormBuilder(otherBrowser, backend, 'beatriz@sabia.example');
  await builderCard(otherBrowser, 'Filas').getByRole('button', { name: 'Mover para cima' }).click();
  await waitUntilSaved(otherBrowser);
  const moved = ['Fachada e estacionamento', 'Hortifrúti', 'Filas', 'Frente de caixa', 'Encerramento'];
  expect(sectionNames()).toEqual(moved);

  // this page still shows the old order
  const down = builderCard(page, 'Hortifrúti').getByRole('button', { name: 'Mover para baixo' });
  // Holds the first move so that the move of Encerramento is requested while it is still pending.
  const saving = backend.interference.holdResponse('PUT /formularios/*/secoes/*');
  await down.dblclick();
  await saving.arrived;
  await builderCard(page, 'Encerramento').getByRole('button', { name: 'Mover para cima' }).click();
  saving.release();
  await waitUntilSaved(page);
  const [first = '', second = '', third = '', fourth = '', fifth = ''] = moved;
  // Hortifrúti has changed places with Filas, its neighbour on the server, though this page showed
  // Frente de caixa there. Encerramento has then changed places with Frente de caixa. The double
  // click counts as one move, or Hortifrúti would be fourth.
  expect(sectionNames()).toEqual([first, third, second, fifth, fourth]);

  await builderCard(page, 'Hortifrúti').getByRole('button', { name: 'Expandir seção' }).click();
  const [question] = questionsOf('Hortifrúti');
  const questionDown = builderCard(page, question?.titulo ?? '').getByRole('button', {
    name: 'Mover para baixo',
  });
  backend.interference.refuse('PUT /formularios/*/perguntas/*', 503, 'UNAVAILABLE');
  await questionDown.click();
  // Marks where the button is after the first click. The last check allows a deviation of less
  // than half a pixel.
  const place = await questionDown.boundingBox();
  await expect(page.getByRole('alert').filter({ hasText: 'concluir' })).toBeVisible();
  await questionDown.click();
  await waitUntilSaved(page);
  // The refused move must leave no trace, so the one that succeeded takes the question from index
  // 0 to 1.
  expect(questionsOf('Hortifrúti')[1]).toMatchObject({ id: question?.id });
  // the button stays under the pointer, ready for the next click
  expect((await questionDown.boundingBox())?.y).toBeCloseTo(place?.y ?? 0, 0);
});

test('the form editor asks before a click discards an unsaved title, but not after it was saved', async ({
  page,
  backend,
}) => {
  const { form, questionsOf } = await openFormBuilder(page, backend);
  await builderCard(page, 'Hortifrúti').getByRole('button', { name: 'Expandir seção' }).click();
  // These are the stored objects, not copies, so `first.titulo` changes as soon as the server has
  // saved a new title. Until then it is still the right name for finding the card.
  const [first, second, third] = questionsOf('Hortifrúti');
  if (!first || !second || !third) throw new Error('The sample has these questions.');
  const title = page.getByLabel('Título');
  const keep = button(page, 'Continuar editando');

  await builderCard(page, first.titulo).click();
  await title.fill('Frutas frescas?');
  await builderCard(page, second.titulo).click();
  await keep.click();
  // Moving and copying act on the saved question, so they have to ask first too, not only the
  // selection of another card.
  for (const name of ['Mover para baixo', 'Duplicar pergunta']) {
    await builderCard(page, first.titulo).getByRole('button', { name }).click();
    await keep.click();
  }
  await button(page, 'Pré-visualizar').click();
  await keep.click();
  // The narrow window shows the properties in a dialog instead. The unsaved title must survive the
  // change of layout.
  await page.setViewportSize({ width: 900, height: 800 });
  await expect(title).toHaveValue('Frutas frescas?');
  await page.setViewportSize({ width: 1280, height: 800 });

  const saving = backend.interference.holdResponse('PUT /formularios/*/perguntas/*');
  await title.press('Enter');
  await saving.arrived;
  // Selecting another question during the save asks nothing; the editor moves on once the response
  // is there.
  await builderCard(page, second.titulo).click();
  saving.release();
  await expect(title).toHaveValue(second.titulo);
  expect(first.titulo).toBe('Frutas frescas?');

  // a colleague deletes the question that is being edited
  await title.fill('Verduras frescas?');
  const section = form.secoes.find(({ nome }) => nome === 'Hortifrúti');
  // `indexOf` finds the question by identity, which works because `second` is the stored object
  // itself.
  section?.questions.splice(section.questions.indexOf(second), 1);
  await title.press('Enter');
  await expect(page.getByText(/^Este item já foi excluído\. Copie/)).toBeVisible();
  await expect(title).toHaveValue('Verduras frescas?');
  await builderCard(page, third.titulo).click();
  await button(page, 'Descartar').click();

  await title.fill('Vai embora');
  // Deleting has its own confirmation, which also covers the unsaved title, so no separate
  // question about discarding comes up.
  await builderCard(page, third.titulo).getByRole('button', { name: 'Excluir' }).click();
  await button(page, 'Excluir pergunta').dblclick();
  await expect(page.getByRole('heading', { name: 'Propriedades da seção' })).toBeVisible();
  // Compares by identity: the stored question itself must be gone from the list.
  expect(questionsOf('Hortifrúti')).not.toContain(third);

  await page.getByLabel('Nome').fill('');
  await page.getByLabel('Nome').press('Enter');
  await expect(page.getByLabel('Nome')).toHaveAccessibleDescription('Preencha este campo.');
  await page.getByLabel('Nome').fill('Frutas e verduras');
  const lastSaving = backend.interference.holdResponse('PUT /formularios/*/secoes/*');
  await page.getByLabel('Nome').press('Enter');
  await lastSaving.arrived;
  await page.getByRole('link', { name: 'Lojas' }).click();
  // The question appears because a save is pending. It needs no answer: when the response arrives
  // nothing is unsaved any more, and the page goes on to the link's target.
  await expect(keep).toBeVisible();
  lastSaving.release();
  await expect(page).toHaveURL(/\/alvos/);
});

test('a queued change to a form is not sent after the user has switched to another Portal', async ({
  page,
  backend,
}) => {
  const [here, elsewhere] = ['Mercados Sabiá', 'Ipê Manutenção Predial'];
  const { form, sectionNames } = findAuditForm(backend);
  // Signs in here rather than through `openFormBuilder`, because the Portal to start in has to be
  // named.
  await signIn(page, backend, 'fernanda@sabia.example', here);
  await page.goto(`/formularios/${form.id}/builder`);
  const moving = backend.interference.holdResponse('PUT /formularios/*/secoes/*');
  await builderCard(page, 'Hortifrúti').getByRole('button', { name: 'Mover para baixo' }).click();
  await moving.arrived;
  // Waits behind the held move, so it has not been sent when the Portal changes.
  await builderCard(page, 'Encerramento').getByRole('button', { name: 'Mover para cima' }).click();
  await changePortal(page, here, elsewhere);
  await expect(page.getByText('Portal alterado com sucesso.')).toBeVisible();
  moving.release();
  await page.getByRole('link', { name: 'Formulários' }).click();
  await expect(page.getByText('Visita técnica')).toBeVisible();
  await expect(page.getByText('Registro não encontrado.')).toBeHidden();
  // If the queued move had been carried out, Encerramento would no longer be the last section.
  expect(sectionNames().at(-1)).toBe('Encerramento');
});

test('a user who may only edit automations can read the form, but not change its questions', async ({
  page,
  backend,
}) => {
  const { form, questionsOf } = findAuditForm(backend);
  const [question] = questionsOf('Hortifrúti');
  const settings = { permite_observacao: true, ativa: false, exibir_no_pdf: false };
  // Written to the stored question before the page loads it, so that the card has many settings to
  // name. A minimum of two photos without a maximum is expected as "2-∞".
  if (question) Object.assign(question, { ...settings, exige_foto: true, minimo_fotos: 2 });
  setSoniasPermissions(backend, 'FORMULARIOS_AUTOMACOES_GERENCIAR');
  // The page repeats a refused read by itself, so it takes two refusals to bring up the button for
  // trying again.
  backend.interference.refuse('GET /formularios/*/estrutura', 503, 'UNAVAILABLE', 2);
  await signIn(page, backend, 'sonia@sabia.example');
  await page.goto(`/formularios/${form.id}/builder`);
  await expect(button(page, 'Fechar')).toBeVisible();
  await button(page, 'Tentar novamente').click();
  await builderCard(page, 'Hortifrúti').click();
  await expect(page.getByLabel('Nome')).toBeDisabled();
  await expect(button(page, 'Seção')).toBeHidden();
  await builderCard(page, 'Hortifrúti').getByRole('button', { name: 'Expandir seção' }).click();
  const namedSettings = 'Obrigatória Com observação Inativa Pontua Peso: 1 Oculta no PDF Foto 2-∞';
  await expectCardText(
    page,
    'Frescor dos produtos expostos',
    `1 Frescor dos produtos expostos * Escolha Única ${namedSettings} Ótimo Bom Regular Ruim`,
  );
  // Matches by the start of the name, so it covers the buttons of sections and questions alike.
  await expect(page.getByRole('button', { name: /^(Excluir|Mover|Duplicar|Pergunta)/ })).toHaveCount(0);
});
