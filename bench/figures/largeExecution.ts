/** What somebody feels who fills the largest form: how soon it can be used, and how soon a letter stands there. */
import { chromium, type Page } from '@playwright/test';
import { signIn } from '../../journeys/harness';
import type { FormQuestion } from '../../src/form/formRecords';
import { accountOf, portalNamed } from '../../standins/backend/data/backendData';
import { startServer } from '../../standins/server';
import { findChromium } from '../../tools/chromium.mjs';
import { buildLargeForm } from '../largeForm';
import { median } from '../timing';

const LETTERS = 'Geladeira desligada desde ontem, produtos recolhidos';

/** A text in every third place, rules on another third. Sections stay, so that all of it is on the screen. */
function withTexts(question: FormQuestion, index: number): FormQuestion {
  if (index % 3 === 0) {
    return { ...question, tipo_pergunta_codigo: 'TEXTO_CURTO', pontua: false, options: [], rules: [] };
  }
  const rules =
    index % 3 === 1 ? question.rules.filter(({ tipo_acao }) => !tipo_acao.startsWith('MOSTRAR')) : [];
  return { ...question, rules };
}

/** From each key to the frame that shows its letter, and the longest time for which the page could not answer. */
async function typeLetters(page: Page): Promise<{ letters: number[]; longestTask: number }> {
  await page.evaluate(() => {
    const measured = Object.assign(window, { letters: [] as number[], tasks: [0] });
    new PerformanceObserver((list) => {
      for (const { duration } of list.getEntries()) measured.tasks.push(duration);
    }).observe({ type: 'longtask' });
    addEventListener(
      'keydown',
      ({ timeStamp }) =>
        requestAnimationFrame(() => {
          const shown = new MessageChannel();
          // its message arrives once the frame has been painted
          shown.port1.onmessage = () => measured.letters.push(performance.now() - timeStamp);
          shown.port2.postMessage(null);
        }),
      { capture: true },
    );
  });
  await page.getByRole('textbox').nth(1).pressSequentially(LETTERS, { delay: 60 });
  return page.evaluate(() => {
    const { letters, tasks } = window as unknown as { letters: number[]; tasks: number[] };
    return { letters, longestTask: Math.max(...tasks) };
  });
}

export async function run() {
  const server = await startServer({ port: 0, pages: 'built' });
  const browser = await chromium.launch({ executablePath: findChromium() });
  try {
    const backend = await server.backend();
    const page = await browser.newPage({ baseURL: server.url });
    await signIn(page, backend, 'joao@sabia.example');
    const worker = accountOf(backend.data, 'joao@sabia.example').id;
    const execution = [...portalNamed(backend.data, 'Mercados Sabiá').execucoes.values()].find(
      ({ record }) => record.usuario_id === worker && record.status === 'EM_ANDAMENTO',
    );
    if (!execution) throw new Error('There is nothing to fill.');
    const snapshot = buildLargeForm();
    let index = 0;
    for (const section of snapshot.secoes) {
      section.questions = section.questions.map((question) => withTexts(question, index++));
    }
    Object.assign(execution.record, { formulario_snapshot: snapshot, respostas: [] });

    const start = performance.now();
    await page.goto(`/execucoes/${execution.record.id}/executar`);
    const field = '[id^="execution-question-"] input:enabled';
    // looks at each frame: a locator that comes too early may wait half a second before it looks again
    await page.waitForFunction((first) => document.querySelector(first), field);
    await page.locator(field).first().fill('Ana');
    const opening = performance.now() - start;
    await page.locator('[id^="execution-question-"]').last().waitFor({ state: 'attached' });
    await page.waitForTimeout(1_500);
    const { letters, longestTask } = await typeLetters(page);
    return [
      {
        name: 'From the address to the first answer, 500 questions (under 1 s)',
        value: `${opening.toFixed(0)} ms`,
      },
      {
        name: 'From a key to its letter, 500 questions (under 16 ms)',
        value: `${median(letters).toFixed(1)} ms, the longest task ${longestTask.toFixed(0)} ms`,
      },
    ];
  } finally {
    await browser.close();
    await server.close();
  }
}
