/** How soon a clicked question can be edited in the form builder, with hundreds of questions expanded. */
import type { Page } from '@playwright/test';
import { getPortalByName } from '../../standins/backend/data/backendData';
import { buildLargeForm } from '../largeForm';
import { median } from '../timing';
import { withBrowser } from '../withBrowser';

const QUESTIONS = 500;
/**
 * Places among the question headings, all below `QUESTIONS`. No place repeats, so each click has
 * to bring another question into the panel.
 */
const CHOSEN = [3, 17, 8, 40, 21, 33, 12, 48, 5, 29];

interface MeasuredClick {
  time: number;
  /** Title in the properties panel after the click. */
  title: string | undefined;
}

/** Runs in the page: sets `window.editing` to a promise of the time from the next click to its painted frame. */
function timeNextClick(): void {
  // Playwright sends only the source of this function to the page, so its body can't use values of
  // this module.
  const editing = new Promise<MeasuredClick>((resolve) => {
    // Capturing on the window runs this before the handlers of the page's elements. `timeStamp` is
    // when the event occurred, so the work of those handlers is included in the time.
    addEventListener(
      'click',
      ({ timeStamp }) =>
        requestAnimationFrame(() => {
          // A frame callback runs before the frame is painted. The message posted from it is
          // handled in a later task, so the time also covers layout and painting.
          const painted = new MessageChannel();
          painted.port1.onmessage = () => {
            const time = performance.now() - timeStamp;
            resolve({ time, title: document.querySelector<HTMLInputElement>('aside input')?.value });
          };
          painted.port2.postMessage(null);
        }),
      { capture: true, once: true },
    );
  });
  // Stored instead of returned, as `evaluate` would wait for a returned promise, and the click
  // comes only after it.
  Object.assign(window, { editing });
}

async function measureQuestionClick(page: Page, index: number): Promise<number> {
  const name = page.getByRole('heading', { level: 4 }).nth(index);
  // Scrolls before the timer is set, so that the way to the question isn't measured.
  await name.scrollIntoViewIfNeeded();
  await page.evaluate(timeNextClick);
  await name.click();
  const { time, title } = await page.evaluate<MeasuredClick>('editing');
  // A panel that still shows another question must fail instead of passing for a fast one. The
  // heading may end in " *", which the input lacks: "Piso limpo *" is compared as "Piso limpo".
  if (title !== (await name.innerText()).replace(/ \*$/, '')) throw new Error(`"${title}" is shown.`);
  return time;
}

export function run() {
  return withBrowser('normal', async ({ backend, openAs }) => {
    const [form] = getPortalByName(backend.data, 'Mercados Sabiá').formularios.values();
    if (!form) throw new Error('There is nothing to build.');
    // Replaced before the builder is opened, so that it loads the large form.
    form.secoes = buildLargeForm(QUESTIONS).secoes;
    const page = await openAs('thiago@sabia.example', { viewport: { width: 1280, height: 800 } });
    await page.goto(`/formularios/${form.id}/builder`);
    const closed = page.getByRole('button', { name: 'Expandir seção' });
    // `count` doesn't wait: without this line it could be 0 before the sections are drawn, and the
    // loop would leave them closed.
    await closed.first().waitFor();
    // An expanded section no longer matches `closed`, so the first match is a different section
    // each time, until none is left.
    while ((await closed.count()) > 0) await closed.first().click();

    const times: number[] = [];
    for (const index of CHOSEN) times.push(await measureQuestionClick(page, index));
    return [
      {
        name: `From a click on a question to its properties, ${QUESTIONS} open questions (under 50 ms)`,
        value: `${median(times).toFixed(1)} ms`,
      },
    ];
  });
}
