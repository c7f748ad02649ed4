/** Answers that are given before the worker can have seen what the last one has shown or hidden. */
import type { Page } from '@playwright/test';
import type { FormQuestion } from '../src/form/records/formRecords';
import { choice, option, question, rule, section } from '../src/form/testForm';
import type { Backend } from '../standins/backend/backend';
import { changeFrozenForm } from '../standins/backend/testing/frozenForm';
import { aimAt, signIn, test } from './harness';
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
  choice('Limpeza', [], { obrigatoria: true }),
  choice('Iluminação', []),
  count('Caixas fechados', 'Motivo'),
  question('Motivo'),
  question('Gerente'),
  count('Filas', 'Providência'),
  question('Providência'),
  choice('Estacionamento', []),
  question('Achados', {
    tipo_pergunta_codigo: 'MULTIPLA_ESCOLHA',
    options: [option('Poeira'), option('Lixo'), option('Mofo')],
    obrigatoria: true,
  }),
];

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

/** Opens an audit with these questions. */
async function openQuestions(page: Page, backend: Backend, questions: FormQuestion[]) {
  const audit = findPlannedAudit(backend, 'joao@sabia.example');
  changeFrozenForm(audit.record, (form) => {
    const numbered = questions.map((each, ordem) => ({ ...each, ordem }));
    form.secoes = [section('Loja', numbered)];
  });
  await signIn(page, backend, 'joao@sabia.example');
  await page.goto(`/execucoes/${audit.record.id}/executar`);
  const card = (title: string) => findQuestionCard(page, title);
  return {
    audit,
    card,
    option: (title: string, text: string) => card(title).getByText(text, { exact: true }),
  };
}

test('stores no quick answer in another question that has just appeared or moved', async ({
  page,
  backend,
}) => {
  await page.setViewportSize({ width: 1280, height: 2400 });
  const { audit, card, option } = await openQuestions(page, backend, QUESTIONS);

  await blockAfterNextChange(page);
  const whileHidden = await aimAt(option('Limpeza', 'yes'));
  await option('Vencidos', 'yes').click();
  await card('Retirados').waitFor();
  await whileHidden();
  await expect(card('Retirados').getByRole('radio', { checked: true })).toHaveCount(0);
  const whileShown = await aimAt(option('Limpeza', 'yes'));
  // the first question hasn't moved, so it can be corrected at once
  await (await aimAt(option('Vencidos', 'no')))();
  await card('Retirados').waitFor({ state: 'hidden' });
  await whileShown();

  await page.getByRole('button', { name: 'Finalizar' }).click();
  await card('Achados').getByRole('alert').waitFor();
  // waits until the questions can be pressed again
  await option('Achados', 'Mofo').hover();
  // a corrected error leaves everything in place, so the next presses count at once
  const corrections = await Promise.all([
    aimAt(option('Limpeza', 'no')),
    aimAt(option('Iluminação', 'no')),
    aimAt(option('Achados', 'Poeira')),
    aimAt(option('Achados', 'Mofo')),
  ]);
  for (const [index, press] of corrections.entries()) await press(250 * (index + 1));

  await card('Filas').getByRole('textbox').click();
  const besideTyping = await aimAt(option('Estacionamento', 'no'));
  // the press follows before the typed number has shown another question
  const typing = page.keyboard.press('5');
  await besideTyping(0);
  await typing;

  await card('Caixas fechados').getByRole('textbox').focus();
  for (const key of ['7', 'Tab', ...'obra', 'Tab', ...'Ana', 'Tab']) await page.keyboard.press(key);
  await expect
    .poll(() => readStoredAnswers(audit))
    .toEqual({
      Vencidos: 'no',
      Limpeza: 'no',
      Iluminação: 'no',
      Achados: 'Poeira,Mofo',
      Filas: 5,
      Estacionamento: 'no',
      'Caixas fechados': 7,
      Motivo: 'obra',
      Gerente: 'Ana',
    });
});

test('stores no quick answer in another question if one disappears near the end of the page', async ({
  page,
  backend,
}) => {
  await page.setViewportSize({ width: 1280, height: 1400 });
  const before = ['Fachada', 'Vitrine', 'Entrada', 'Carrinhos', 'Cestas'].map((title) => choice(title, []));
  const { audit, card, option } = await openQuestions(page, backend, [...before, ...QUESTIONS.slice(0, 4)]);
  /** Scrolls to the end of the page, but for this share of a question's height. */
  const scrollToEnd = async (share: number) => {
    await option('Vencidos', 'yes').click();
    // waits until the questions can be pressed again
    for (const title of ['Limpeza', 'Cestas']) await option(title, 'yes').click({ trial: true });
    const [first, second] = [await card('Retirados').boundingBox(), await card('Limpeza').boundingBox()];
    const rest = ((second?.y ?? 0) - (first?.y ?? 0)) * share;
    await page.evaluate(
      (pixels) => window.scrollTo(0, document.body.scrollHeight - innerHeight - pixels),
      rest,
    );
  };

  await scrollToEnd(0.98);
  const below = await aimAt(option('Limpeza', 'yes'));
  await option('Vencidos', 'no').click();
  await card('Retirados').waitFor({ state: 'hidden' });
  await below();
  await scrollToEnd(0);
  const again = await aimAt(option('Vencidos', 'no'));
  await option('Vencidos', 'no').click();
  await card('Retirados').waitFor({ state: 'hidden' });
  await again();

  await option('Fachada', 'yes').click();
  await expect.poll(() => readStoredAnswers(audit)).toEqual({ Vencidos: 'no', Fachada: 'yes' });
});
