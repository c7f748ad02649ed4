import { randomUUID } from 'node:crypto';
import type { Page } from '@playwright/test';
import type { AutomationAction } from '../src/form/authoring/automationRecords';
import type { Backend } from '../standins/backend/backend';
import { getPortalByName } from '../standins/backend/data/backendData';
import { expect, signIn, test } from './harness';

/**
 * Looks the form up before signing in, so that a changed sample fails with a clear message instead
 * of a timeout on some missing element.
 */
async function openFormBuilder(page: Page, backend: Backend, code: string) {
  const { formularios } = getPortalByName(backend.data, 'Mercados Sabiá');
  const form = [...formularios.values()].find(({ codigo }) => codigo === code);
  if (!form) throw new Error(`There is no form ${code}.`);
  await signIn(page, backend, 'thiago@sabia.example');
  await page.goto(`/formularios/${form.id}/builder`);
  return form;
}

/**
 * Without exact matching, a name would also match longer labels or options that contain it.
 */
async function chooseOption(page: Page, field: string, option: string) {
  await page.getByLabel(field, { exact: true }).click();
  await page.getByRole('option', { name: option, exact: true }).click();
}

test('a planner who edits a form’s automation keeps the actions that a colleague has added', async ({
  page,
  backend,
}) => {
  const form = await openFormBuilder(page, backend, 'ABERTURA');
  const path = `/formularios/${form.id}/automacao-conclusao` as const;
  const saveButton = page.getByRole('button', { name: 'Salvar alterações' });
  await page.getByRole('tab', { name: 'Automação' }).click();
  await page.getByRole('button', { name: 'AÇÃO', exact: true }).click();
  await expect(page.getByLabel('Tipo de ação')).toBeFocused();
  await chooseOption(page, 'Tipo de ação', 'Inativar loja');
  // Nothing says yet when the action is to run, so saving has to lead to that field instead.
  await saveButton.click();
  await expect(page.getByLabel('Quando executar')).toBeFocused();
  await chooseOption(page, 'Quando executar', 'Executar sob condição');
  await chooseOption(page, 'Fonte', 'Pontuação final');
  await chooseOption(page, 'Operador', 'menor que');
  // The condition still lacks its number here. Filling in 2,5 completes it, and the switch then
  // turns on without a click.
  await expect(page.getByLabel('Automação ativa')).not.toBeChecked();
  await page.getByLabel('Valor').fill('2,5');
  await expect(page.getByLabel('Automação ativa')).toBeChecked();

  const theirs: AutomationAction = {
    id: randomUUID(),
    tipo: 'ATIVAR_ALVO',
    ativa: true,
    programacao_modo: 'DATA_ATUAL',
  };
  // Changes the stored form behind the page's back, so the page still believes that the automation
  // has no saved action.
  form.automacao = { id: randomUUID(), ativa: true, acoes: [theirs] };
  // The server carries out this PUT and only the response is lost. Saving again could therefore
  // add the planner's action a second time.
  backend.interference.loseResponse(`PUT ${path}`);
  await saveButton.click();
  await expect(page.getByText(/^Não foi possível comunicar com o servidor/)).toBeVisible();
  // selecting something else while a save is in flight asks no question
  const saving = backend.interference.holdResponse(`PUT ${path}`);
  await saveButton.dblclick();
  await saving.arrived;
  await page.getByRole('heading', { name: form.secoes[0]?.nome }).click();
  await expect(page.getByText('Salvando...')).toBeVisible();
  await expect(page.getByRole('dialog')).toBeHidden();
  saving.release();
  await expect(page.getByText('Automação salva com sucesso.')).toBeVisible();
  await expect(page.getByRole('heading', { name: 'Propriedades da seção' })).toBeVisible();
  await page.getByRole('heading', { name: form.nome }).click();
  await page.getByRole('tab', { name: 'Automação' }).click();
  // An array in `toMatchObject` must also have the same length, so a doubled or dropped action
  // fails here. The typed 2,5 has to arrive as the number 2.5, and "menor que" as LT.
  expect(form.automacao.acoes).toMatchObject([
    theirs,
    { tipo: 'INATIVAR_ALVO', condicao: { fonte: 'PONTUACAO_FINAL', operador: 'LT', valor_numero: 2.5 } },
  ]);

  // editing an action switches a saved automation neither off nor on
  await page.getByRole('button', { name: /^Inativar loja/ }).click();
  await page.getByRole('switch', { name: 'Ativa', exact: true }).uncheck();
  await expect(page.getByLabel('Automação ativa')).toBeChecked();
  await page.getByLabel('Automação ativa').uncheck();
  await saveButton.click();
  await expect(saveButton).toBeDisabled();
  await page.getByRole('switch', { name: 'Ativa', exact: true }).check();
  await expect(page.getByLabel('Automação ativa')).not.toBeChecked();
  // Takes the planner's own action off the server, so the next save concerns an action that is
  // gone.
  form.automacao = { ...form.automacao, acoes: [theirs] };
  await saveButton.click();
  await expect(page.getByText('Outra pessoa excluiu esta ação.')).toBeVisible();
  // The edit of the deleted action is still unsaved, so leaving brings up a question. Once the
  // action is removed here too, the same link works at once.
  await page.getByRole('link', { name: 'Lojas' }).click();
  await page.getByRole('button', { name: 'Continuar editando' }).click();
  await page.getByRole('button', { name: 'Excluir também' }).click();
  await expect(saveButton).toBeDisabled();
  await page.getByRole('link', { name: 'Lojas' }).click();
  await expect(page).toHaveURL(/\/alvos/);
});

test('a planner can require reviews for a form, and restrict it to certain teams', async ({
  page,
  backend,
}) => {
  const form = await openFormBuilder(page, backend, 'ABERTURA');
  await page.getByRole('tab', { name: 'Chamado' }).click();
  const setByServer = { congelado: null, updated_at: expect.any(String) };
  const review = { exige_revisao_superior: true, dispensar_revisao_quando_executor_revisor: true };
  // Copied before the edits, so the comparison also notices a top-level field that changed without
  // being asked to.
  const reviewed = { ...form, ...review, ...setByServer };
  await page.getByLabel(/^Exigir Revisão/).check();
  await page.getByLabel(/^Dispensar Revisão/).check();
  await page.getByRole('button', { name: 'Salvar alterações' }).click();
  // Polls because the click doesn't wait for the server, which updates this same object.
  await expect.poll(() => form).toEqual(reviewed);
  await expect(page.getByText('Liberado para todos os usuários')).toBeVisible();
  await page.getByRole('button', { name: 'Configurar visibilidade operacional' }).dblclick();
  await page.getByLabel('Estruturas específicas').check();
  await page.getByRole('button', { name: 'Salvar visibilidade' }).click();
  await expect(page.getByText(/^Selecione ao menos uma estrutura operacional/)).toBeVisible();
  await page.getByLabel('Capital').check();
  await page.getByRole('button', { name: 'Salvar visibilidade' }).dblclick();
  await expect(page.getByText('Visibilidade operacional atualizada com sucesso.')).toBeVisible();
  await expect(page.getByText('Restrito a 1 equipe/estrutura')).toBeVisible();
  // The attempt without a chosen structure must send nothing and the double click must send one
  // request, which makes one in total.
  expect(backend.log.matching(`PUT /formularios/${form.id}/visibilidade`)).toHaveLength(1);

  // opens the form to all users, loses the response, and restricts the form again
  await page.getByRole('button', { name: 'Configurar visibilidade operacional' }).click();
  await page.getByLabel('Todos', { exact: true }).check();
  backend.interference.loseResponse(`PUT /formularios/${form.id}/visibilidade`);
  await page.getByRole('button', { name: 'Salvar visibilidade' }).click();
  await expect(page.getByText(/^Não foi possível comunicar com o servidor/)).toBeVisible();
  // The change did reach the server although the page reported a failure.
  expect(form.visibilidade.tipo).toBe('TODOS');
  // The page last heard that the form was restricted. Choosing that setting again must still send
  // a request, or the form would stay open to everyone.
  await page.getByLabel('Estruturas específicas').check();
  await page.getByRole('button', { name: 'Salvar visibilidade' }).click();
  await expect(page.getByText('Restrito a 1 equipe/estrutura')).toBeVisible();
  expect(form.visibilidade.tipo).toBe('ESTRUTURAS_ESPECIFICAS');
});
