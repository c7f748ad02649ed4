/** How fast the largest execution result opens, and how fast its search reacts to typing. */
import type { ExecutionAnswer } from '../../src/form/records/executionRecords';
import { getPortalByName } from '../../standins/backend/data/backendData';
import type { Execution } from '../../standins/backend/data/executions';
import { buildLargeForm } from '../largeForm';
import { median } from '../timing';
import { recordInputDelays } from '../typing';
import { withBrowser } from '../withBrowser';

/**
 * At most half the number of answers, as each photo goes to every second answer.
 */
const PHOTOS = 200;

/** Fills the execution with a large form: 500 searchable answers and 200 photos. */
function fillWithLargeForm({ record, midias }: Execution): void {
  const formulario_snapshot = buildLargeForm();
  const questions = formulario_snapshot.secoes.flatMap((section) => section.questions);
  // Without rules no question can be hidden, so the search later counts all 500.
  for (const question of questions) question.rules = [];
  // The index in the remark makes it unique, so that typing "geladeira 123 conferida" leaves a
  // single question. Questions without options get a number from 0 to 5.
  const respostas = questions.map(({ id, options }, index) => ({
    id: `answer-${index}`,
    pergunta_id: id,
    ...(options[0] ? { opcao_id: options[0].id } : { valor_numero: index % 6 }),
    observacao: `Geladeira ${index} conferida`,
  }));
  const [sample] = midias.filter(({ tipo }) => tipo === 'FOTO');
  if (!sample) throw new Error('There is no photo.');
  // Copies of a photo that the backend already has, with ids of their own. Photo 0 belongs to
  // answer 0, photo 1 to answer 2, and photo 199 to answer 398.
  const photos = Array.from({ length: PHOTOS }, (_, index) => ({
    ...sample,
    id: `photo-${index}`,
    resposta_id: `answer-${index * 2}`,
    client_upload_id: null,
  }));
  // Replaces the contents in place: `midias` is the execution's own array, and assigning to the
  // variable would leave the execution as it was.
  midias.splice(0, midias.length, ...photos);
  Object.assign(record, { formulario_snapshot, respostas: respostas as ExecutionAnswer[] });
}

export function run() {
  return withBrowser('normal', async ({ backend, openAs }) => {
    const page = await openAs('beatriz@sabia.example');
    // The execution needs a photo already, as `fillWithLargeForm` copies one.
    const execution = [...getPortalByName(backend.data, 'Mercados Sabiá').execucoes.values()].find(
      ({ record, midias }) => record.status === 'FINALIZADA' && midias.some(({ tipo }) => tipo === 'FOTO'),
    );
    if (!execution) throw new Error('Nothing is finished.');
    // Must happen before the page is opened, as the record is changed only in the backend's data.
    fillWithLargeForm(execution);

    const start = performance.now();
    await page.goto(`/execucoes/${execution.record.id}`);
    // checks on every frame: a locator polls, and may notice the photo half a second late
    await page.waitForFunction(() => document.querySelector('[id^="answer-row-"] img'));
    const opening = performance.now() - start;
    // Lets the remaining photos and work settle, so that they don't delay the typed letters.
    await page.waitForTimeout(1_500);
    // Installed after the navigation, which would have discarded anything set in the earlier
    // document.
    await page.evaluate(recordInputDelays);
    await page.getByLabel('Buscar nas perguntas e respostas').focus();
    await page.keyboard.type('geladeira 123 conferida', { delay: 60 });
    // Shows that the search has really run over the answers before its delays are read.
    await page.getByText('Exibindo 1 de 500 perguntas').waitFor();
    // A string is evaluated as an expression in the page, here the global list of recorded delays.
    const letters = await page.evaluate<number[]>('waits');
    return [
      {
        name: `From the address to a result with its photos, 500 answers and ${PHOTOS} photos (under 1 s)`,
        value: `${opening.toFixed(0)} ms`,
      },
      {
        name: 'From a key to its letter when searching there (under 16 ms)',
        value: `${median(letters).toFixed(1)} ms`,
      },
    ];
  });
}
