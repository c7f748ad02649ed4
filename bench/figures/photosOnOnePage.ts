/** Memory that 120 photos on one page need: only those near the viewport may be loaded, and none kept after leaving. */
import type { Page } from '@playwright/test';
import type { ExecutionAnswer } from '../../src/form/records/executionRecords';
import { form, question, section } from '../../src/form/testForm';
import {
  type BackendData,
  getAccountByEmail,
  getPortalByName,
} from '../../standins/backend/data/backendData';
import type { Execution, Media } from '../../standins/backend/data/executions';
import { withBrowser } from '../withBrowser';

const QUESTIONS = 20;
const PHOTOS = 120;

/** Changes an execution of the worker João so that it only asks for photos, and returns its id. */
function preparePhotoExecution(data: BackendData): string {
  const worker = getAccountByEmail(data, 'joao@sabia.example').id;
  const executions = [...getPortalByName(data, 'Mercados Sabiá').execucoes.values()];
  const execution = executions.find(
    ({ record }) => record.usuario_id === worker && record.status === 'EM_ANDAMENTO',
  );
  // The sample may belong to another execution of the portal: it only supplies the fields that
  // `fillWithPhotos` doesn't set itself.
  const sample = executions.flatMap(({ midias }) => midias).find(({ tipo }) => tipo === 'FOTO');
  if (!execution || !sample) throw new Error('There is nothing to fill, or no photo.');
  fillWithPhotos(execution, sample);
  return execution.record.id;
}

/**
 * Changes the record and the list of media in place, because the backend's data holds these same
 * objects; new ones would have to be put back there to have an effect.
 */
function fillWithPhotos({ record, midias }: Execution, sample: Media): void {
  const questions = Array.from({ length: QUESTIONS }, (_, index) =>
    question(`Foto ${index}`, { tipo_pergunta_codigo: 'FOTO', ordem: index }),
  );
  // The cast is needed because only the id and the link to the question are filled in.
  const respostas = questions.map(({ id }) => ({ id: `Resposta ${id}`, pergunta_id: id }) as ExecutionAnswer);
  Object.assign(record, { formulario_snapshot: form(section('Fotos', questions)), respostas });
  // The remainder spreads the photos evenly, six for each question: photos 0, 20, 40, 60, 80 and
  // 100 belong to the first answer. Each copy gets its own id and drops the sample's upload id,
  // which all 120 would otherwise share.
  const photos = Array.from({ length: PHOTOS }, (_, index) => ({
    ...sample,
    id: `photo-${index}`,
    execucao_id: record.id,
    resposta_id: respostas[index % QUESTIONS]?.id ?? null,
    client_upload_id: null,
  }));
  // `splice` empties the existing array and refills it, so whoever holds that array sees the new
  // photos.
  midias.splice(0, midias.length, ...photos);
}

/** Must be called before the page loads. Returns a function that counts the photos in the page's memory. */
async function trackObjectUrls(page: Page): Promise<() => Promise<number>> {
  // Playwright runs this in each new document before the page's own scripts, so no URL is created
  // unseen. A full page load therefore starts with an empty set, while navigation within the
  // document keeps it.
  await page.addInitScript(() => {
    const { createObjectURL, revokeObjectURL } = URL;
    const live = new Set<string>();
    URL.createObjectURL = (blob) => {
      const url = createObjectURL(blob);
      live.add(url);
      return url;
    };
    // A URL leaves the set when it is revoked, so the size of the set is the number of blobs still
    // held by a URL.
    URL.revokeObjectURL = (url) => {
      live.delete(url);
      revokeObjectURL(url);
    };
    // The function given to `evaluate` below runs in the page and can't reach this closure, so the
    // set is shared through `window`.
    Object.assign(window, { live });
  });
  return () => page.evaluate(() => (window as unknown as { live: Set<string> }).live.size);
}

export function run() {
  return withBrowser('normal', async ({ backend, openAs }) => {
    const page = await openAs('joao@sabia.example', { viewport: { width: 390, height: 800 } });
    const inMemory = await trackObjectUrls(page);

    // The data must be changed before `goto`, or the page would load the execution with its former
    // questions.
    const id = preparePhotoExecution(backend.data);
    await page.goto(`/execucoes/${id}/executar?returnTo=/minha-rotina`);
    await page.getByAltText('Foto salva').first().waitFor();
    // Downloads begun on opening get time to finish. They are counted before any scrolling, which
    // would add those of later questions.
    await page.waitForTimeout(2_000);
    const loaded = backend.log.matching('GET /midias/*/download').length;
    // The highest of 21 samples: one before scrolling, and one after each of the 20 questions has
    // been in view for 200 ms.
    let most = await inMemory();
    for (let place = 0; place < QUESTIONS; place += 1) {
      await page.locator('[id^="execution-question-"]').nth(place).scrollIntoViewIfNeeded();
      await page.waitForTimeout(200);
      most = Math.max(most, await inMemory());
    }
    // Leaves by the page's own button, as `goto` would load a new document, whose empty set would
    // give 0 whatever the old one had kept.
    await page
      .getByRole('button', { name: /^Voltar/ })
      .first()
      .click();
    await page.waitForURL('**/minha-rotina*');
    // Leaves time for URLs to be revoked after the address has changed, before the last count.
    await page.waitForTimeout(500);
    return [
      { name: `Photos loaded on opening a page with ${PHOTOS} (those near the view)`, value: `${loaded}` },
      {
        name: 'Photos in memory while that page is scrolled, and after leaving it (0)',
        value: `at most ${most}, then ${await inMemory()}`,
      },
    ];
  });
}
