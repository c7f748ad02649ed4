/**
 * What somebody feels who fills a long form, here and on a cheap phone: how soon it can be used, and how soon a letter
 * stands there. Wanted is what the better of two leading form libraries needs, or one frame. Letters typed at once
 * should take no longer than later ones.
 */
import type { Page } from '@playwright/test';
import type { FormQuestion } from '../../src/form/records/formRecords';
import { getAccountByEmail, getPortalByName } from '../../standins/backend/data/backendData';
import { inBrowser } from '../inBrowser';
import { buildLargeForm } from '../largeForm';
import { median } from '../timing';
import { readWaits, watchInput } from '../typing';

/** In milliseconds. */
interface Felt {
  /** From the address to the first answer. */
  opening: number;
  /** From a key to its letter for whoever types on at once, while the page still has other things to do. */
  atOnce: number;
  /** The slowest of these letters. */
  slowest: number;
  /** From a key to the frame that shows its letter. */
  letter: number;
  /** The same for the first one in a field, after which more changes around it. */
  firstLetter: number;
  /** The same for the very first one in a form that has come to rest. */
  firstKey: number;
  /** From the first click on an option, in a form that has come to rest, to the frame that shows it. */
  firstAnswer: number;
}

/** What one frame, or a glance, allows for on either device. */
const HERE = { slowest: 10, firstLetter: 10, firstKey: 10, firstAnswer: 33 };
const ON_CHEAP_PHONE = { slowest: 48, firstLetter: 48, firstKey: 50, firstAnswer: 200 };

const PLAYS: { questions: number; slowdown: number; wanted: Felt }[] = [
  { questions: 100, slowdown: 1, wanted: { ...HERE, opening: 312, atOnce: 4, letter: 4 } },
  { questions: 500, slowdown: 1, wanted: { ...HERE, opening: 690, atOnce: 7, letter: 7 } },
  { questions: 100, slowdown: 6, wanted: { ...ON_CHEAP_PHONE, opening: 1800, atOnce: 15, letter: 15 } },
  { questions: 500, slowdown: 6, wanted: { ...ON_CHEAP_PHONE, opening: 4600, atOnce: 16, letter: 16 } },
];

const NAMES: Record<keyof Felt, string> = {
  opening: 'From the address to the first answer',
  atOnce: 'A letter typed at once',
  slowest: 'The slowest letter typed at once',
  letter: 'From a key to its letter',
  firstLetter: 'The first letter in a field',
  firstKey: 'The first letter in a form',
  firstAnswer: 'The first choice in a form',
};

const OPENINGS = 7;
const WORDS = ['Geladeira', 'desligada', 'desde ontem,', 'produtos', 'recolhidos'];
/** A letter that just misses a frame waits for the next one, so it takes many to tell. */
const WORDS_TYPED = 15;
const QUESTION = '[id^="execution-question-"]';
const TEXT_FIELD = `${QUESTION} input[name$="-texto"]:enabled`;
const OPTION = `${QUESTION} input[type="radio"]:enabled`;

/** A text in every third place, rules on another third. Sections stay, so that all of it is on the screen. */
function withTexts(question: FormQuestion, index: number): FormQuestion {
  if (index % 3 === 0) {
    return { ...question, tipo_pergunta_codigo: 'TEXTO_CURTO', pontua: false, options: [], rules: [] };
  }
  const rules =
    index % 3 === 1 ? question.rules.filter(({ tipo_acao }) => !tipo_acao.startsWith('MOSTRAR')) : [];
  return { ...question, rules };
}

async function typeWord(page: Page, word: string): Promise<number[]> {
  await page.evaluate('waits.length = 0');
  await page.keyboard.type(word, { delay: 60 });
  return readWaits(page, word.length);
}

/** Through the keyboard only: to find a field by its role costs the page more than a letter does. */
async function typeWords(page: Page, slowdown: number): Promise<Pick<Felt, 'letter' | 'firstLetter'>> {
  const letters: number[] = [];
  const firstLetters: number[] = [];
  for (let turn = 0; turn < WORDS_TYPED; turn += 1) {
    const place = turn % WORDS.length;
    const word = WORDS[place] ?? '';
    await page
      .locator(TEXT_FIELD)
      .nth(place + 1)
      .focus();
    // the field before it is saved meanwhile
    await page.waitForTimeout(500 * slowdown);
    const [first = 0, ...others] = await typeWord(page, word);
    firstLetters.push(first);
    letters.push(...others);
  }
  return { letter: median(letters), firstLetter: median(firstLetters) };
}

async function open(page: Page, path: string): Promise<void> {
  await page.goto(path, { waitUntil: 'commit' });
  // looks at each frame: a locator that comes too early may wait half a second before it looks again
  await page.waitForFunction((field) => document.querySelector(field), TEXT_FIELD);
}

/**
 * From a blank page, the browser begins a process of its own for pages with our opener policy: that takes 250 ms of this
 * here, and as much for any other program with it.
 */
async function answerFirst(page: Page, path: string): Promise<number> {
  await page.goto('about:blank');
  const start = performance.now();
  await open(page, path);
  await page.locator(TEXT_FIELD).first().fill('Ana');
  return performance.now() - start;
}

async function typeAtOnce(page: Page, path: string, slowdown: number): Promise<number[]> {
  await open(page, path);
  await page.evaluate((field) => document.querySelector<HTMLElement>(field)?.focus(), TEXT_FIELD);
  const letters = await typeWord(page, 'Geladeira');
  await leaveField(page, slowdown);
  return letters;
}

/** What isn't saved yet would be restored, and sent, by the next opening. */
async function leaveField(page: Page, slowdown: number): Promise<void> {
  await page.keyboard.press('Tab');
  await page.waitForTimeout(500 * slowdown);
}

/** What is done for the first time is done in a fresh page. */
async function waitAtFirst(
  page: Page,
  path: string,
  { questions, slowdown }: (typeof PLAYS)[number],
  act: () => Promise<void>,
): Promise<number> {
  await open(page, path);
  await untilDrawn(page, questions);
  await page.waitForTimeout(500 * slowdown);
  await act();
  const [first = 0] = await readWaits(page, 1);
  await leaveField(page, slowdown);
  return first;
}

const untilDrawn = (page: Page, questions: number) =>
  page.waitForFunction(
    ([question, count]) => document.querySelectorAll(question).length >= count,
    [QUESTION, questions] as const,
    { timeout: 120_000 },
  );

export function run() {
  return inBrowser('normal', async ({ backend, openAs }) => {
    const page = await openAs('joao@sabia.example');
    const devTools = await page.context().newCDPSession(page);
    const worker = getAccountByEmail(backend.data, 'joao@sabia.example').id;
    const execution = [...getPortalByName(backend.data, 'Mercados Sabiá').execucoes.values()].find(
      ({ record }) => record.usuario_id === worker && record.status === 'EM_ANDAMENTO',
    );
    if (!execution) throw new Error('There is nothing to fill.');

    await page.addInitScript(watchInput);
    const figures: { name: string; value: string }[] = [];
    for (const play of PLAYS) {
      const { questions, slowdown, wanted } = play;
      const snapshot = buildLargeForm(questions);
      let index = 0;
      for (const section of snapshot.secoes) {
        section.questions = section.questions.map((question) => withTexts(question, index++));
      }
      Object.assign(execution.record, { formulario_snapshot: snapshot, respostas: [] });
      await devTools.send('Emulation.setCPUThrottlingRate', { rate: slowdown });

      const path = `/execucoes/${execution.record.id}/executar`;
      // the first time, the browser has yet to read the program's code
      const openings: number[] = [];
      for (let time = 0; time < OPENINGS; time += 1) openings.push(await answerFirst(page, path));
      const lettersAtOnce: number[][] = [];
      for (let time = 0; time < OPENINGS; time += 1) {
        lettersAtOnce.push(await typeAtOnce(page, path, slowdown));
      }
      await untilDrawn(page, questions);
      const words = await typeWords(page, slowdown);
      const firstKeys: number[] = [];
      const firstAnswers: number[] = [];
      for (let time = 0; time < OPENINGS; time += 1) {
        firstKeys.push(
          await waitAtFirst(page, path, play, async () => {
            await page.locator(TEXT_FIELD).first().focus();
            await page.waitForTimeout(100 * slowdown);
            await page.keyboard.press('G');
          }),
        );
        firstAnswers.push(await waitAtFirst(page, path, play, () => page.locator(OPTION).nth(time).click()));
      }
      const felt = {
        opening: median(openings),
        atOnce: median(lettersAtOnce.flat()),
        slowest: median(lettersAtOnce.map((letters) => Math.max(...letters))),
        ...words,
        firstKey: median(firstKeys),
        firstAnswer: median(firstAnswers),
      };
      const place = `${questions} questions${slowdown > 1 ? `, ${slowdown} times slower` : ''}`;
      for (const [figure, name] of Object.entries(NAMES) as [keyof Felt, string][]) {
        figures.push({
          name: `${name}, ${place} (under ${wanted[figure]} ms)`,
          value: `${felt[figure].toFixed(figure === 'opening' ? 0 : 1)} ms`,
        });
      }
    }
    return figures;
  });
}
