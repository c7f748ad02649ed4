import { signIn, test } from './harness';
import { expect, fillFirstPage, photograph, questionCard, sign } from './storeAudit';

test('whoever builds a form fills it as a worker does, and nothing of it is sent', async ({
  page,
  backend,
}) => {
  await signIn(page, backend, 'thiago@sabia.example');
  await page.getByRole('link', { name: 'Checklists' }).click();
  backend.interference.refuse('GET /formularios/*/estrutura', 500, 'INTERNAL_ERROR', 2);
  await page.getByRole('button', { name: 'Visualizar Auditoria de padrão de loja' }).click();
  await expect(page.getByText(/^Não foi possível carregar o checklist/)).toBeVisible();
  await page.getByRole('button', { name: 'Tentar novamente' }).click();

  const crowd = questionCard(page, 'Quantas pessoas havia na maior fila?');
  const next = page.getByRole('button', { name: 'Próxima' });
  await expect(next).toBeVisible();
  await expect(crowd).toBeHidden();
  backend.log.clear();
  await next.click();
  await expect(questionCard(page, 'A fachada está limpa e iluminada?')).toContainText('Preencha esta');

  // where the next one that is missing has a tall card, its title is seen, too
  const answer = (title: string, name: string) =>
    questionCard(page, title).getByRole('radio', { name }).check();
  await answer('A fachada está limpa e iluminada?', 'Sim');
  await answer('Organização do estacionamento', '4 estrelas');
  await next.click();
  const title = page.getByRole('heading', { name: 'Frescor dos produtos expostos' });
  const isUncovered = (heading: Element) => {
    const { x, y } = heading.getBoundingClientRect();
    return heading.contains(document.elementFromPoint(x, y));
  };
  await expect.poll(() => title.evaluate(isUncovered)).toBe(true);

  await fillFirstPage(page);
  await expect(questionCard(page, 'Organização do estacionamento')).toContainText(
    'Pontos desta resposta: 4 pontos',
  );
  await photograph(page, 'Fotografe o problema da fachada');
  await photograph(page, 'Foto da banca principal');
  await next.dblclick();

  const signature = questionCard(page, 'Assinatura da gerência');
  await sign(page, 'Assinatura da gerência');
  await page.getByRole('button', { name: 'Anterior' }).click();
  await expect(crowd.getByRole('textbox')).toHaveValue('9');
  await next.click();
  await expect(signature.getByRole('img', { name: 'Assinatura registrada' })).toBeVisible();
  await page.getByRole('button', { name: 'Validar simulação' }).click();
  await expect(page.getByText('Simulação concluída. Pontuação estimada: 47.00')).toBeVisible();
  expect(backend.log.entries.filter(({ method }) => method !== 'GET')).toEqual([]);
});
