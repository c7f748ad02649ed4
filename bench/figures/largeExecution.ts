/**
 * How soon a long form can be filled and shows typed letters, at full speed and slowed down like a cheap phone.
 */
import type { Page } from '@playwright/test';
import type { FormQuestion } from '../../src/form/records/formRecords';
import { getAccountByEmail, getPortalByName } from '../../standins/backend/data/backendData';
import { buildLargeForm } from '../largeForm';
import { median } from '../timing';
import { readInputDelays, recordInputDelays } from '../typing';
import { withBrowser } from '../withBrowser';

/** Delays that a user notices, in milliseconds. */
interface InputDelays {
  /** From the navigation to the first answer. */
  opening: number;
  /** From a keystroke to its letter, while the page is still loading. */
  atOnce: number;
  /** The slowest letter typed while the page is still loading. */
  slowest: number;
  /** From a keystroke to the frame that shows its letter. */
  letter: number;
  /** From the first keystroke in a field to its letter: more of the page changes then. */
  firstLetter: number;
  /** From the first keystroke in a fully loaded form to its letter. */
  firstKey: number;
  /** From the first click on an option in a fully loaded form to the frame that shows it. */
  firstAnswer: number;
}

/** Limits in milliseconds: a frame or two for what the user sees, and a second for a page. */
const LIMITS_ON_THIS_MACHINE: InputDelays = {
  opening: 1000,
  atOnce: 16,
  slowest: 33,
  letter: 16,
  firstLetter: 16,
  firstKey: 16,
  firstAnswer: 33,
};
/** Limits in milliseconds: a worker feels delays from 100 ms on while typing, and from 200 ms on after a tap. */
const LIMITS_ON_CHEAP_PHONE: InputDelays = {
  opening: 6000,
  atOnce: 100,
  slowest: 100,
  letter: 100,
  firstLetter: 100,
  firstKey: 100,
  firstAnswer: 200,
};

const SCENARIOS: { questions: number; slowdown: number; wanted: InputDelays }[] = [
  { questions: 100, slowdown: 1, wanted: LIMITS_ON_THIS_MACHINE },
  { questions: 500, slowdown: 1, wanted: LIMITS_ON_THIS_MACHINE },
  { questions: 100, slowdown: 6, wanted: LIMITS_ON_CHEAP_PHONE },
  { questions: 500, slowdown: 6, wanted: LIMITS_ON_CHEAP_PHONE },
];

const NAMES: Record<keyof InputDelays, string> = {
  opening: 'From the address to the first answer',
  atOnce: 'A letter typed at once',
  slowest: 'The slowest letter typed at once',
  letter: 'From a key to its letter',
  firstLetter: 'The first letter in a field',
  firstKey: 'The first letter in a form',
  firstAnswer: 'The first choice in a form',
};

/** Few, as a slowed-down page takes many seconds to load a long form. */
const OPENINGS = 3;
const WORDS = ['Geladeira', 'desligada', 'desde ontem,', 'produtos', 'recolhidos'];
const QUESTION = '[id^="execution-question-"]';
const TEXT_FIELD = `${QUESTION} input[name$="-texto"]:enabled`;
const OPTION = `${QUESTION} input[type="radio"]:enabled`;

/** Makes every third question a text, and keeps rules on another third, but none that hide questions at first. */
function mixInTextQuestions(question: FormQuestion, index: number): FormQuestion {
  if (index % 3 === 0) {
    return { ...question, tipo_pergunta_codigo: 'TEXTO_CURTO', pontua: false, options: [], rules: [] };
  }
  const rules =
    index % 3 === 1 ? question.rules.filter(({ tipo_acao }) => !tipo_acao.startsWith('MOSTRAR')) : [];
  return { ...question, rules };
}

async function measureTypedWord(page: Page, word: string): Promise<number[]> {
  await page.evaluate('waits.length = 0');
  await page.keyboard.type(word, { delay: 60 });
  return readInputDelays(page, word.length);
}

/** Finds the fields by CSS selector: a search by role would keep the page busy for longer than a letter takes. */
async function measureTypedWords(
  page: Page,
  slowdown: number,
): Promise<Pick<InputDelays, 'letter' | 'firstLetter'>> {
  const letters: number[] = [];
  const firstLetters: number[] = [];
  for (const [place, word] of WORDS.entries()) {
    await page
      .locator(TEXT_FIELD)
      .nth(place + 1)
      .focus();
    // gives the page time to save the previous field
    await page.waitForTimeout(500 * slowdown);
    const [first = 0, ...others] = await measureTypedWord(page, word);
    firstLetters.push(first);
    letters.push(...others);
  }
  return { letter: median(letters), firstLetter: median(firstLetters) };
}

async function open(page: Page, path: string): Promise<void> {
  await page.goto(path, { waitUntil: 'commit' });
  // checks on every frame: a locator polls, and may notice the field half a second late
  await page.waitForFunction((field) => document.querySelector(field), TEXT_FIELD);
}

/** Includes 250 ms for the new process that browsers start for any page with a `Cross-Origin-Opener-Policy`. */
async function measureOpening(page: Page, path: string): Promise<number> {
  await page.goto('about:blank');
  const start = performance.now();
  await open(page, path);
  await page.locator(TEXT_FIELD).first().fill('Ana');
  return performance.now() - start;
}

async function measureTypingWhileLoading(page: Page, path: string, slowdown: number): Promise<number[]> {
  await open(page, path);
  await page.evaluate((field) => document.querySelector<HTMLElement>(field)?.focus(), TEXT_FIELD);
  const letters = await measureTypedWord(page, 'Geladeira');
  await leaveField(page, slowdown);
  return letters;
}

/** Saves the field by leaving it: the next opening would restore and send unsaved text. */
async function leaveField(page: Page, slowdown: number): Promise<void> {
  await page.keyboard.press('Tab');
  await page.waitForTimeout(500 * slowdown);
}

/** Measures the first keystroke or click in a newly loaded page. */
async function measureFirstInput(
  page: Page,
  path: string,
  { questions, slowdown }: (typeof SCENARIOS)[number],
  act: () => Promise<void>,
): Promise<number> {
  await open(page, path);
  await waitForQuestions(page, questions);
  await page.waitForTimeout(500 * slowdown);
  await act();
  const [first = 0] = await readInputDelays(page, 1);
  await leaveField(page, slowdown);
  return first;
}

const waitForQuestions = (page: Page, questions: number) =>
  page.waitForFunction(
    ([question, count]) => document.querySelectorAll(question).length >= count,
    [QUESTION, questions] as const,
    { timeout: 120_000 },
  );

/** Measures `OPENINGS` times, one after the other. */
async function measureOpenings<Result>(measure: (opening: number) => Promise<Result>): Promise<Result[]> {
  const results: Result[] = [];
  for (let opening = 0; opening < OPENINGS; opening += 1) results.push(await measure(opening));
  return results;
}

export function run() {
  return withBrowser('normal', async function* ({ backend, openAs }) {
    const page = await openAs('joao@sabia.example');
    const devTools = await page.context().newCDPSession(page);
    const worker = getAccountByEmail(backend.data, 'joao@sabia.example').id;
    const execution = [...getPortalByName(backend.data, 'Mercados Sabiá').execucoes.values()].find(
      ({ record }) => record.usuario_id === worker && record.status === 'EM_ANDAMENTO',
    );
    if (!execution) throw new Error('There is nothing to fill.');

    await page.addInitScript(recordInputDelays);
    for (const scenario of SCENARIOS) {
      const { questions, slowdown, wanted } = scenario;
      const snapshot = buildLargeForm(questions);
      let index = 0;
      for (const section of snapshot.secoes) {
        section.questions = section.questions.map((question) => mixInTextQuestions(question, index++));
      }
      Object.assign(execution.record, { formulario_snapshot: snapshot, respostas: [] });
      await devTools.send('Emulation.setCPUThrottlingRate', { rate: slowdown });

      const place = `${questions} questions${slowdown > 1 ? `, ${slowdown} times slower` : ''}`;
      const figure = (delay: keyof InputDelays, time: number) => ({
        name: `${NAMES[delay]}, ${place} (under ${wanted[delay]} ms)`,
        value: `${time.toFixed(delay === 'opening' ? 0 : 1)} ms`,
      });

      const path = `/execucoes/${execution.record.id}/executar`;
      // the first opening also loads the program's code; the median ignores it
      yield figure('opening', median(await measureOpenings(() => measureOpening(page, path))));
      const lettersAtOnce = await measureOpenings(() => measureTypingWhileLoading(page, path, slowdown));
      yield figure('atOnce', median(lettersAtOnce.flat()));
      yield figure('slowest', median(lettersAtOnce.map((letters) => Math.max(...letters))));

      await waitForQuestions(page, questions);
      const { letter, firstLetter } = await measureTypedWords(page, slowdown);
      yield figure('letter', letter);
      yield figure('firstLetter', firstLetter);

      const firstKeys = await measureOpenings(() =>
        measureFirstInput(page, path, scenario, async () => {
          await page.locator(TEXT_FIELD).first().focus();
          await page.waitForTimeout(100 * slowdown);
          await page.keyboard.press('G');
        }),
      );
      yield figure('firstKey', median(firstKeys));
      const firstAnswers = await measureOpenings((opening) =>
        measureFirstInput(page, path, scenario, () => page.locator(OPTION).nth(opening).click()),
      );
      yield figure('firstAnswer', median(firstAnswers));
    }
  });
}
