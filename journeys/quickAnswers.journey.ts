/** Answers that are given before the worker can have seen what the last one has shown or hidden. */
import type { Page } from '@playwright/test';
import { choice, question, rule, section } from '../src/form/testForm';
import { changeFrozenForm } from '../standins/backend/testing/frozenForm';
import { signIn, test } from './harness';
import { expect, findPlannedAudit, findQuestionCard, readStoredAnswers } from './storeAudit';

test.use({ permissions: ['geolocation'], geolocation: { latitude: -23.55, longitude: -46.63 } });

/** Creates a question for a number that shows another question if it is above 3. */
const count = (id: string, revealed: string) =>
  question(id, {
    tipo_pergunta_codigo: 'NUMERO',
    rules: [
      rule('MOSTRAR_PERGUNTA', revealed, {
        tipo_condicao: 'NUMERICO',
        opcao_origem_id: null,
        operador_comparacao: 'GT',
        valor_comparacao: 3,
      }),
    ],
  });

const QUESTIONS = [
  choice('Vencidos', [rule('MOSTRAR_PERGUNTA', 'Retirados')]),
  choice('Retirados', []),
  choice('Limpeza', []),
  choice('Iluminação', []),
  count('Caixas fechados', 'Motivo'),
  question('Motivo'),
  question('Gerente'),
  count('Filas', 'Providência'),
  question('Providência'),
  choice('Estacionamento', []),
];

/** Returns a function that presses where this option is now, without waiting for the page. */
async function aimAt(page: Page, title: string, option: string) {
  const place = await findQuestionCard(page, title).getByText(option, { exact: true }).boundingBox();
  if (!place) throw new Error(`"${title}" is not on the page.`);
  const mouse = await page.context().newCDPSession(page);
  const at = { x: place.x + 5, y: place.y + 5, button: 'left', clickCount: 1 } as const;
  // `page.mouse` would wait for a busy page before each event
  return () =>
    Promise.all(
      (['mouseMoved', 'mousePressed', 'mouseReleased'] as const).map((type) =>
        mouse.send('Input.dispatchMouseEvent', { ...at, type }),
      ),
    );
}

/** Keeps the page busy for a second, soon after it has shown the next change of the questions. */
const blockAfterNextChange = (page: Page) =>
  page.evaluate(() => {
    const block = () => {
      const end = performance.now() + 1000;
      while (performance.now() < end);
    };
    const observer = new MutationObserver(() => {
      observer.disconnect();
      requestAnimationFrame(() => setTimeout(block, 50));
    });
    for (const list of document.querySelectorAll('main section > div'))
      observer.observe(list, { childList: true });
  });

test('stores no quick answer in another question that has just appeared or moved', async ({
  page,
  backend,
}) => {
  await page.setViewportSize({ width: 1280, height: 2000 });
  const audit = findPlannedAudit(backend, 'joao@sabia.example');
  changeFrozenForm(audit.record, (form) => {
    const questions = QUESTIONS.map((each, ordem) => ({
      ...each,
      ordem,
      obrigatoria: each.id === 'Limpeza',
    }));
    form.secoes = [section('Loja', questions)];
  });
  await signIn(page, backend, 'joao@sabia.example');
  await page.goto(`/execucoes/${audit.record.id}/executar`);
  const card = (title: string) => findQuestionCard(page, title);

  const whileHidden = await aimAt(page, 'Limpeza', 'yes');
  await blockAfterNextChange(page);
  await card('Vencidos').getByText('yes').click();
  await page.waitForTimeout(200);
  await whileHidden();
  await expect(card('Retirados').getByRole('radio', { checked: true })).toHaveCount(0);
  const whileShown = await aimAt(page, 'Limpeza', 'yes');
  // the first question hasn't moved, so it can be corrected at once
  await (await aimAt(page, 'Vencidos', 'no'))();
  await card('Retirados').waitFor({ state: 'hidden' });
  await whileShown();

  await page.getByRole('button', { name: 'Finalizar' }).click();
  const missing = card('Limpeza').getByRole('alert');
  await missing.waitFor();
  const clean = card('Limpeza').getByText('no', { exact: true });
  // waits until the page has scrolled to the error
  await clean.hover();
  const belowError = await aimAt(page, 'Iluminação', 'no');
  await clean.click();
  await missing.waitFor({ state: 'hidden' });
  await belowError();

  await card('Filas').getByRole('textbox').click();
  const besideTyping = await aimAt(page, 'Estacionamento', 'no');
  await page.keyboard.press('5');
  await besideTyping();

  await card('Caixas fechados').getByRole('textbox').focus();
  for (const key of ['7', 'Tab', ...'obra', 'Tab', ...'Ana', 'Tab']) await page.keyboard.press(key);
  await expect
    .poll(() => readStoredAnswers(audit))
    .toEqual({
      Vencidos: 'no',
      Limpeza: 'no',
      Filas: 5,
      Estacionamento: 'no',
      'Caixas fechados': 7,
      Motivo: 'obra',
      Gerente: 'Ana',
    });
});
