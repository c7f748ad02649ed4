/*
 * Edits questions, options and rules in the form editor's side panel and checks that nobody's
 * input gets lost: neither a colleague's, nor text typed during a save, nor invalid text.
 * `openQuestionEditor` signs in, opens the freshness question and returns the stored form and
 * question. Tests change these objects to act as a colleague and poll them to see what was saved.
 * Edits made to the stored data before the page loads belong to its starting state, while later
 * ones are unknown to the page until it reads the form again.
 */
import type { Page } from '@playwright/test';
import type { Backend } from '../standins/backend/backend';
import { getPortalByName } from '../standins/backend/data/backendData';
import { aimAt, expect, signIn, test } from './harness';

const PLANNER = 'thiago@sabia.example';
const FRESHNESS = 'Frescor dos produtos expostos';

/** Returns the stored form and question; tests change them as a colleague would. */
function findAuditForm(backend: Backend) {
  // A missing form and a missing question end in the same error, so callers can use both results
  // without checks.
  const forms = [...getPortalByName(backend.data, 'Mercados Sabiá').formularios.values()];
  const form = forms.find(({ codigo }) => codigo === 'PADRAO-LOJA');
  const questions = form?.secoes.flatMap((section) => section.questions) ?? [];
  const question = questions.find(({ titulo }) => titulo === FRESHNESS);
  if (!form || !question) throw new Error('The sample has this form.');
  return { form, question };
}

async function openQuestionEditor(page: Page, backend: Backend) {
  const audit = findAuditForm(backend);
  await signIn(page, backend, PLANNER);
  await page.goto(`/formularios/${audit.form.id}/builder`);
  // The freshness question is in the second section, and a collapsed section has to be expanded
  // before its questions can be clicked.
  await page.getByRole('button', { name: 'Expandir seção' }).nth(1).click();
  await page.getByText(FRESHNESS).click();
  return audit;
}

const tab = (page: Page, name: RegExp) => page.getByRole('tab', { name });
/**
 * The form carries the option's saved description as its name. Typing a new description doesn't
 * change which form this finds, but a saved or reloaded one does.
 */
const option = (page: Page, name: string) => page.getByRole('form', { name: `Opção ${name}` });

test('two planners who edit the same question do not undo each other’s changes', async ({
  page,
  backend,
}) => {
  const { question } = await openQuestionEditor(page, backend);
  await page.getByLabel('Título').fill('Frescor das frutas');
  await page.getByLabel('Descrição').fill('Olhe');
  // Filled and emptied again, the description is back at its loaded value. It must not count as
  // the planner's edit, or it would overwrite the colleague's text below.
  await page.getByLabel('Descrição').fill('');
  await tab(page, /^Opções/).click();
  // Stays unsaved while the question itself is saved from the other tab, and has to survive the
  // reload that follows.
  await option(page, 'Bom').getByLabel('Pontos').fill('7,5');
  await tab(page, /^Geral/).click();

  // From here on the server knows a description and an option name that the page has not seen yet.
  question.descricao = 'Olhe também embaixo.';
  const [, good] = question.options;
  if (good) good.descricao = 'Bom o bastante';
  await page.getByRole('button', { name: 'Salvar alterações da pergunta' }).dblclick();
  await expect(page.getByLabel('Descrição', { exact: true })).toHaveValue('Olhe também embaixo.');
  const both = { titulo: 'Frescor das frutas', descricao: 'Olhe também embaixo.' };
  await expect.poll(() => question).toMatchObject(both);
  await expect(page.getByText('Salvando...')).toBeHidden();
  // The double click may send only one request.
  expect(backend.log.matching(`PUT /formularios/*/perguntas/${question.id}`)).toHaveLength(1);

  await tab(page, /^Opções/).click();
  // The option now goes by the colleague's name and still holds the unsaved 7,5. Saving it must
  // send the points without restoring the old name.
  await expect(option(page, 'Bom o bastante').getByLabel('Pontos')).toHaveValue('7,5');
  await option(page, 'Bom o bastante').getByLabel('Pontos').press('Enter');
  await expect(option(page, 'Bom o bastante').getByRole('button', { name: 'Salvar opção' })).toBeDisabled();
  await expect.poll(() => question.options[1]).toMatchObject({ descricao: 'Bom o bastante', pontuacao: 7.5 });

  const regular = option(page, 'Regular');
  const text = regular.getByLabel('Descrição da opção');
  await text.fill('Murcho, mas ainda à venda');
  // Index 2 is Regular, after Ótimo and Bom.
  question.options.splice(2, 1);
  await text.press('Enter');
  await expect(regular.getByText(/^Este item já foi excluído\. Copie/)).toBeVisible();
  await expect(text).toHaveValue('Murcho, mas ainda à venda');
  // Deleting an option that no longer exists on the server simply removes it from the panel
  // instead of reporting another error.
  await regular.getByRole('button', { name: 'Excluir opção' }).click();
  await expect(regular).toBeHidden();
});

test('text typed while a question is being saved is kept when the response arrives', async ({
  page,
  backend,
}) => {
  // Has to come before the page is opened, so that the page's timers run on the clock that the
  // test moves forward.
  await page.clock.install();
  const { question } = await openQuestionEditor(page, backend);
  const title = page.getByLabel('Título');
  const description = page.getByLabel('Descrição', { exact: true });
  const save = page.getByRole('button', { name: 'Salvar alterações da pergunta' });
  const saving = backend.interference.holdResponse('PUT /formularios/*/perguntas/*');
  await title.fill('Frescor das frutas');
  await save.click();
  await saving.arrived;
  // Brings up the offer to stop waiting without the test taking half a minute. The request itself
  // stays held.
  await page.clock.fastForward(30_000);
  await page.getByRole('button', { name: 'Não aguardar' }).click();
  // the page asks before leaving, as the save is still in flight
  await page.getByText('Nota geral do setor').click();
  await expect(page.getByRole('dialog', { name: 'Sair sem aguardar?' })).toBeVisible();
  await page.getByRole('button', { name: 'Continuar editando' }).click();
  await description.fill('Olhe');

  // Two refusals are needed because the page repeats the read once by itself. With both used up,
  // the save has succeeded but the form couldn't be read again.
  backend.interference.refuse('GET /formularios/*/estrutura', 503, 'UNAVAILABLE', 2);
  saving.release();
  const retry = page.getByRole('button', { name: 'Tentar novamente' });
  await expect(retry).toBeVisible();
  await expect(title).toHaveValue('Frescor das frutas');
  await retry.click();
  await expect(retry).toBeHidden();
  // Typed after the save was sent, so neither its response nor the later reload may replace it.
  await expect(description).toHaveValue('Olhe');

  // a refused reload of the form is retried
  backend.interference.refuse('GET /formularios/*/estrutura', 503, 'UNAVAILABLE');
  await save.click();
  await expect(save).toBeDisabled();
  await expect(page.getByText('Salvando...')).toBeHidden();
  // The first check could pass merely because a save was running. This one shows that nothing is
  // left to save afterwards.
  await expect(save).toBeDisabled();
  expect(question).toMatchObject({ titulo: 'Frescor das frutas', descricao: 'Olhe' });

  await tab(page, /^Opções/).click();
  await page.getByRole('button', { name: 'Opção', exact: true }).click();
  const adding = backend.interference.holdResponse('POST /formularios/*/perguntas/*/opcoes');
  await page.getByLabel('Descrição da nova opção').fill('Péssimo');
  await page.keyboard.press('Enter');
  await adding.arrived;
  await page.clock.fastForward(30_000);
  await page.getByRole('button', { name: 'Não aguardar' }).click();
  // The response comes after the planner chose not to wait, but it still has to show the option
  // and close the form for the new one.
  adding.release();
  await expect(option(page, 'Péssimo')).toBeVisible();
  await expect(page.getByLabel('Descrição da nova opção')).toBeHidden();
});

test('an option of a question is created only once although the response got lost', async ({
  page,
  backend,
}) => {
  const { question } = await openQuestionEditor(page, backend);
  await tab(page, /^Opções/).click();
  await page.getByRole('button', { name: 'Opção', exact: true }).click();
  await page.keyboard.type('Péssimo');
  // Either question will do, as the click only has to try to leave while the new option's name is
  // unsaved.
  await page.getByText('Movimento da loja').or(page.getByText('Nota geral do setor')).first().click();
  await page.getByRole('button', { name: 'Continuar editando' }).click();

  backend.interference.loseResponse('POST /formularios/*/perguntas/*/opcoes');
  await page.getByLabel('Descrição da nova opção').press('Enter');
  await expect(option(page, 'Péssimo')).toBeVisible();
  // The option already exists and is shown, so adding it again must merely close the form. A
  // second Péssimo would appear in the list below.
  await page.getByRole('button', { name: 'Adicionar' }).click();
  await expect(page.getByRole('heading', { name: 'Nova Opção' })).toBeHidden();
  // Reads the stored options anew at each call, as the list shrinks during the test.
  const names = () => question.options.map(({ descricao }) => descricao);
  expect(names()).toEqual(['Ótimo', 'Bom', 'Regular', 'Ruim', 'Péssimo']);

  // unsaved changes of the option are discarded with it, and the focus stays in the panel
  await option(page, 'Ótimo').getByLabel('Pontos').fill('3');
  const removalOf = (name: string) => option(page, name).getByRole('button', { name: 'Excluir opção' });
  await removalOf('Ótimo').click();
  await expect(page.getByText('Salvando...')).toBeHidden();
  await expect(page.getByRole('tabpanel')).toBeFocused();

  // at its end, the page scrolls when it becomes shorter, but the panel stays where it is
  await removalOf('Bom').click({ trial: true });
  await tab(page, /^Opções/).scrollIntoViewIfNeeded();
  // At the very bottom, a panel that gets shorter would make the browser scroll and shift the
  // content under the pointer.
  await page.evaluate(() => window.scrollTo(0, document.body.scrollHeight));
  const press = await aimAt(removalOf('Bom'));
  // Presses at the place aimed at before, without looking for the button again, so the second
  // press hits whatever has moved there.
  await press();
  await option(page, 'Bom').waitFor({ state: 'detached' });
  // the next option has just taken this place
  await press();
  // The second press landed where Regular now is, but must not delete it. Of the four options
  // before, only Bom is gone, which leaves three.
  await expect(page.getByText('Salvando...')).toBeHidden();
  await expect(tab(page, /^Opções/)).toHaveText('Opções3');
  expect(names()).toEqual(['Regular', 'Ruim', 'Péssimo']);
});

test('the default date that a planner sets for a question appears in the form’s preview', async ({
  page,
  backend,
}) => {
  const { question } = await openQuestionEditor(page, backend);
  await page.getByLabel('Tipo de pergunta').click();
  await page.getByRole('option', { name: 'Data' }).click();
  await tab(page, /^Critérios/).click();
  await page.getByRole('button', { name: /^Pontuação e Peso/ }).click();
  const standard = page.getByLabel('Valor padrão');
  const save = page.getByRole('button', { name: 'Salvar alterações da pergunta' });
  // Day, month and two-digit year: 5/3/27 means 5 March 2027 and is stored as 2027-03-05.
  await standard.pressSequentially('5/3/27');
  await save.click();
  await expect.poll(() => question.valor_padrao).toBe('2027-03-05');
  // a click right after typing reaches what was clicked, and discards no text without asking
  await standard.click();
  // February has no 31st, so this text can't become a date. Leaving the question has to ask, since
  // the text would otherwise vanish unnoticed.
  await page.keyboard.type('31/2/27');
  await page.getByText('O que você encontrou no setor?').click();
  await page.getByRole('button', { name: 'Continuar editando' }).click();
  await standard.click();
  await page.keyboard.type('32/2/27');
  // Changes another setting at the same time, so there is something valid to save beside the
  // invalid date.
  await page.getByRole('switch', { name: 'Permite observação' }).click();
  await expect(standard).toHaveAccessibleDescription('Informe uma data válida.');
  // shows the invalid date in place of saving, as the saved date would be deleted
  await save.click();
  await expect(standard).toBeFocused();
  // Typed without a year, the date is expected in 2027, the year of the date saved before.
  await page.keyboard.type('6/3');
  await save.click();
  await expect.poll(() => question).toMatchObject({ valor_padrao: '2027-03-06', permite_observacao: true });
  // The attempt with the invalid date must have sent nothing, so the two valid saves are the only
  // requests.
  expect(backend.log.matching(`PUT /formularios/*/perguntas/${question.id}`)).toHaveLength(2);
  await page.getByRole('button', { name: 'Pré-visualizar' }).click();
  // The question's title may label more than the field itself, so the match is narrowed to the
  // input element.
  await expect(page.getByLabel(FRESHNESS).and(page.locator('input'))).toHaveValue('2027-03-06');
});

test('the form editor moves the focus to an invalid number limit when the planner saves', async ({
  page,
  backend,
}) => {
  const { question } = await openQuestionEditor(page, backend);
  const save = page.getByRole('button', { name: 'Salvar alterações da pergunta' });
  await tab(page, /^Critérios/).click();
  await page.getByRole('button', { name: /^Pontuação e Peso/ }).click();
  const weight = page.getByLabel('Peso da pergunta');
  // Decimals are typed with a comma here, and 1.500 with a point has to be rejected rather than
  // read as some number.
  await weight.fill('1.500');
  await tab(page, /^Geral/).click();
  await page.getByLabel('Tipo de pergunta').click();
  await page.getByRole('option', { name: 'Número' }).click();
  // the weight is validated for every type of question
  await save.click();
  // The field is on another tab than the one being shown, so the page must switch to that tab
  // before it can focus it.
  await expect(weight).toBeFocused();
  await weight.fill('2');
  const limits = page.getByRole('button', { name: /^Regras de Valores/ });
  await limits.click();
  const highest = page.getByLabel('Valor máximo');
  await highest.fill('1.500');
  // Collapses the group, so that the invalid limit is hidden twice: by the closed group and by the
  // other tab. Saving has to open both.
  await limits.click();
  await expect(highest).toBeHidden();
  await tab(page, /^Geral/).click();
  await save.click();
  await expect(highest).toBeFocused();

  await highest.fill('5');
  // Each number is valid alone, but a minimum of 10 exceeds the maximum of 5. Raising the maximum
  // to 15 resolves it.
  await page.getByLabel('Valor mínimo').fill('10');
  await page.keyboard.press('Enter');
  await expect(page.getByLabel('Valor mínimo')).toHaveAccessibleDescription(/não pode ser maior/);
  await highest.fill('15');
  await page.keyboard.press('Enter');
  await expect.poll(() => question).toMatchObject({ valor_minimo: 10, valor_maximo: 15 });
});

test('a planner can create a rule for a question, but not save it with an invalid number', async ({
  page,
  backend,
}) => {
  const { form } = await openQuestionEditor(page, backend);
  await page.getByText('Nota geral do setor').click();
  await tab(page, /^Regras/).click();
  await page.getByRole('button', { name: 'Regra', exact: true }).click();
  // No operator is chosen, so the rule gets the preset one, which shows as >= and is stored as
  // GTE.
  await page.getByLabel('Valor comparado').fill('0');
  await page.getByLabel('Ação a executar').click();
  await page.getByRole('option', { name: 'Ocultar seção' }).click();
  // Typing the start of the name in lower case is enough to find the section.
  await page.getByLabel('Seção de destino').fill('encerr');
  await page.getByRole('option', { name: 'Encerramento' }).click();
  await page.getByRole('button', { name: 'Criar regra' }).dblclick();
  const written = page.getByRole('button', { name: /^Regra 1/ });
  await expect(written).toContainText('Se valor >= 0 → Ocultar seção: Encerramento');

  await written.click();
  await page.getByLabel('Valor comparado').press('ControlOrMeta+a');
  // types faster than the page renders
  await Promise.all([...'1.500', 'Enter'].map((key) => page.keyboard.press(key)));
  // Enter must have judged the complete 1.500. Had it seen an earlier state such as 1, that would
  // have been a valid number, and the rule would have been saved and closed.
  await page.getByRole('button', { name: 'Salvar', exact: true }).click();
  await expect(page.getByLabel('Valor comparado')).toBeFocused();
  await expect(page.getByLabel('Valor comparado')).toHaveValue('1.500');
  await page.keyboard.press('ControlOrMeta+a');
  await page.keyboard.type('2,5');
  await page.keyboard.press('Enter');
  await expect(written).toContainText('Se valor >= 2,5');
  // Collects the rules of the whole form, since each is stored with its question. The filter
  // leaves out rules of other kinds, and the single match also shows that the double click created
  // one rule.
  const rules = form.secoes.flatMap(({ questions }) => questions.flatMap((question) => question.rules));
  expect(rules.filter(({ tipo_condicao }) => tipo_condicao === 'NUMERICO')).toMatchObject([
    { operador_comparacao: 'GTE', valor_comparacao: 2.5, pergunta_destino_id: null },
  ]);
});

test('the form editor says which options and rules no longer work, but saves them', async ({
  page,
  backend,
}) => {
  const { form, question } = findAuditForm(backend);
  // Set before the page loads, so the editor opens with a question that has no active option.
  for (const option of question.options) option.ativa = false;
  await openQuestionEditor(page, backend);
  await tab(page, /^Opções/).click();
  await expect(page.getByText(/^Sem uma opção ativa, ninguém consegue responder/)).toBeVisible();

  const front = 'A fachada está limpa e iluminada?';
  await page.getByRole('button', { name: 'Expandir seção' }).first().click();
  await page.getByRole('button', { name: front }).click();
  await tab(page, /^Opções/).click();
  // The locator is evaluated at each use. It still finds the field while the new text is unsaved,
  // because the form keeps the name Não until then.
  const name = option(page, 'Não').getByLabel('Descrição da opção');
  await expect(name).toHaveAccessibleDescription('');
  await name.fill('Nem tanto');
  await expect(name).toHaveAccessibleDescription(/esta opção não vale pontos nem aciona regras/);
  await name.press('Enter');
  await tab(page, /^Regras/).click();
  // Two rules depended on the answer Não, which the renamed option no longer gives.
  await expect(page.getByText(/^Nenhuma resposta atende mais a esta regra/)).toHaveCount(2);

  await tab(page, /^Geral/).click();
  await page.getByLabel('Tipo de pergunta').click();
  await page.getByRole('option', { name: 'Data' }).click();
  await expect(page.getByLabel('Tipo de pergunta')).toHaveAccessibleDescription(/^Alguma regra/);
  // The warning about the rules doesn't stop the save; the stored type has to change all the same.
  await page.getByRole('button', { name: 'Salvar alterações da pergunta' }).click();
  const stored = form.secoes.flatMap(({ questions }) => questions).find(({ titulo }) => titulo === front);
  await expect.poll(() => stored?.tipo_pergunta_codigo).toBe('DATA');
});
