/*
 * Walks through a form's preview in one long journey, from the list of forms to the simulated
 * score, with several requests failing on the way. The list comes first, with refused filter
 * options and an export whose error is delayed; then the preview is opened, filled in and
 * validated. The backend's log is cleared once the preview is on screen, so the last assertion
 * covers only requests made during the simulation.
 */
import { Gate } from '../standins/backend/testing/gate';
import { signIn, test } from './harness';
import { drawSignature, expect, fillFirstPage, findQuestionCard, takePhoto } from './storeAudit';

test('a planner can fill a form in the preview without sending anything to the server', async ({
  page,
  backend,
}) => {
  await signIn(page, backend, 'thiago@sabia.example');
  // The page sends both refused requests without a click, as the poll below confirms, so the one
  // sent by the retry button in the filters is the first to succeed.
  backend.interference.refuse('GET /formularios/categorias', 503, 'UNAVAILABLE', 2);
  await page.getByRole('link', { name: 'Checklists' }).click();
  await expect.poll(() => backend.log.matching('GET /formularios/categorias').length).toBe(2);
  await page.getByRole('button', { name: 'Filtros' }).click();
  const optionsFailure = page.getByRole('alert').filter({ hasText: 'as opções dos filtros' });
  await optionsFailure.getByRole('button', { name: 'Tentar novamente' }).press('Enter');
  await expect(optionsFailure).toBeHidden();
  await page.getByRole('button', { name: 'Fechar filtros' }).click();

  // an error that arrives after the user has left the list names the failed action
  const gone = new Gate();
  // The gate keeps the export request in the browser, so the backend can refuse it only after
  // `gone.open()`. By then the list has been replaced by the preview.
  await page.route(/\/exportar\?/, (route) => gone.opened.then(() => route.continue()));
  backend.interference.refuse('GET /formularios/*/exportar', 503, 'UNAVAILABLE');
  await page.getByRole('button', { name: 'Mais ações de Abertura de loja' }).click();
  await page.getByRole('menuitem', { name: 'Exportar' }).click();
  await page.keyboard.press('Escape');

  backend.interference.refuse('GET /formularios/*/estrutura', 500, 'INTERNAL_ERROR', 2);
  await page.getByRole('button', { name: 'Visualizar Auditoria de padrão de loja' }).click();
  await expect(page.getByText(/^Não foi possível carregar o checklist/)).toBeVisible();
  gone.open();
  await expect(page.getByText('Não foi possível concluir “Checklists – Exportar”.')).toBeVisible();
  await page.getByRole('button', { name: 'Tentar novamente' }).click();

  await expect(page.getByAltText('Imagem ilustrativa: Frescor dos produtos expostos')).toBeAttached();
  const crowd = findQuestionCard(page, 'Quantas pessoas havia na maior fila?');
  const next = page.getByRole('button', { name: 'Próxima' });
  await expect(next).toBeVisible();
  await expect(crowd).toBeHidden();
  backend.log.clear();
  await next.click();
  await expect(findQuestionCard(page, 'A fachada está limpa e iluminada?')).toContainText('Preencha esta');

  // if the next missing answer has a tall card, its title is scrolled into view
  const answer = (title: string, name: string) =>
    findQuestionCard(page, title).getByRole('radio', { name }).check();
  await answer('A fachada está limpa e iluminada?', 'Sim');
  await answer('Organização do estacionamento', '4 estrelas');
  await next.click();
  const title = page.getByRole('heading', { name: 'Frescor dos produtos expostos' });
  // Runs in the browser and tests the top left corner of the heading. A corner outside the
  // viewport, such as one at y = -20, gives null from `elementFromPoint` and therefore false, and
  // so does an element lying on top of it.
  const isUncovered = (heading: Element) => {
    const { x, y } = heading.getBoundingClientRect();
    return heading.contains(document.elementFromPoint(x, y));
  };
  await expect.poll(() => title.evaluate(isUncovered)).toBe(true);

  await fillFirstPage(page);
  await expect(findQuestionCard(page, 'Organização do estacionamento')).toContainText(
    'Pontos desta resposta: 4 pontos',
  );
  await takePhoto(page, 'Fotografe o problema da fachada');
  await takePhoto(page, 'Foto da banca principal');
  await next.dblclick();

  const signature = findQuestionCard(page, 'Assinatura da gerência');
  await drawSignature(page, 'Assinatura da gerência');
  await page.getByRole('button', { name: 'Anterior' }).click();
  // Going back and forth must keep both kinds of input: the number typed on this page and the
  // signature drawn on the next one.
  await expect(crowd.getByRole('textbox')).toHaveValue('9');
  await next.click();
  await expect(signature.getByRole('img', { name: 'Assinatura registrada' })).toBeVisible();
  await page.getByRole('button', { name: 'Validar simulação' }).click();
  await expect(page.getByText('Simulação concluída. Pontuação estimada: 47.00')).toBeVisible();
  // Reads are left out of the comparison, so taking photos, signing and validating must not have
  // caused a single write.
  expect(backend.log.entries.filter(({ method }) => method !== 'GET')).toEqual([]);
});
