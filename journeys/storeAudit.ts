/** Fills the sample audit form, which has every type of question, with a mouse or by touch. */
import type { BrowserContext, Page } from '@playwright/test';
import sharp from 'sharp';
import type { Backend } from '../standins/backend/backend';
import { getAccountByEmail, getPortalByName } from '../standins/backend/data/backendData';
import type { Execution } from '../standins/backend/data/executions';
import { listQuestions } from '../standins/backend/executions/filling/answers';
import { SAMPLE_PASSWORD } from '../standins/backend/sample/people/roster';
import { expect as harnessExpect } from './harness';

/** Longer timeout, as a whole form takes time on a busy machine. */
export const expect = harnessExpect.configure({ timeout: 30_000 });

/**
 * Has to equal the name stored with the execution, as the search compares them exactly and throws
 * if nothing matches.
 */
const FORM = 'Auditoria de padrão de loja';

/** The form records the position where an execution is started and finished. */
export async function allowGeolocation(device: BrowserContext) {
  // With the permission granted, no browser prompt interrupts the start. The position has to be
  // set as well, as the permission alone supplies no coordinates.
  await device.grantPermissions(['geolocation']);
  await device.setGeolocation({ latitude: -23.55, longitude: -46.63 });
}

export const findPlannedAudit = (backend: Backend, worker: string) =>
  findPlannedExecution(backend, worker, FORM);

/** Returns the server's record of a planned execution of this worker. */
export function findPlannedExecution(backend: Backend, worker: string, form: string): Execution {
  const { id } = getAccountByEmail(backend.data, worker);
  // The entry itself is returned, not a copy, so a test that keeps it sees later changes such as a
  // new status.
  const planned = [...getPortalByName(backend.data, 'Mercados Sabiá').execucoes.values()].find(
    ({ record }) =>
      record.formulario_nome === form && record.usuario_id === id && record.status === 'PENDENTE',
  );
  if (!planned) throw new Error(`No execution of "${form}" is planned for ${worker}.`);
  return planned;
}

/** Returns the answers on the server by question title. */
export function readStoredAnswers({ record, midias }: Execution): Record<string, unknown> {
  const questions = listQuestions(record.formulario_snapshot);
  return Object.fromEntries(
    record.respostas.map((answer) => {
      const question = questions.find(({ id }) => id === answer.pergunta_id);
      // Joins the single choice and the multiple choices into one list. A missing single choice
      // does no harm, as it equals no option's id.
      const chosen = [answer.opcao_id, ...(answer.opcao_ids ?? [])];
      // Goes through the form's options and not the answer's, so the names come in the order of
      // the form, whatever the order of selection.
      const options = question?.options.filter(({ id }) => chosen.includes(id)).map((each) => each.descricao);
      const media = midias.filter(({ resposta_id }) => resposta_id === answer.id).map(({ tipo }) => tipo);
      // Takes the first field that is neither null nor undefined, so 0, `false` and an empty text
      // count as answers. Media come next, for example two types joined by a comma, and chosen
      // options last.
      const value =
        answer.valor_texto ??
        answer.valor_numero ??
        answer.valor_booleano ??
        answer.valor_data ??
        answer.valor_hora ??
        (media.length > 0 ? media.join() : options?.join());
      return [question?.titulo, value];
    }),
  );
}

/**
 * Finds the card by its heading, so a title has to be distinctive: part of a heading is enough for
 * a match.
 */
export const findQuestionCard = (page: Page, title: string) =>
  page.locator('[id^=execution-question-]').filter({ has: page.getByRole('heading', { name: title }) });

/** `meanwhile` runs while the camera is open. */
export async function takePhoto(
  page: Page,
  title: string,
  meanwhile?: () => Promise<unknown>,
): Promise<void> {
  const picture = sharp({ create: { width: 800, height: 600, channels: 3, background: '#0a7' } });
  const photo = { name: 'foto.jpg', mimeType: 'image/jpeg', buffer: await picture.jpeg().toBuffer() };
  // Starts listening before the click and is awaited after it. Otherwise the chooser could open
  // unnoticed.
  const chooser = page.waitForEvent('filechooser');
  await findQuestionCard(page, title)
    .getByRole('button', { name: /^(Tirar|Adicionar) foto$/ })
    .click();
  const camera = await chooser;
  // Runs after the chooser has opened and before it gets a file, which is when an app can be
  // interrupted during a photo.
  await meanwhile?.();
  await camera.setFiles(photo);
  // on the phone, the camera covers the app for a moment
  await page.waitForFunction(() => document.visibilityState === 'visible');
}

export async function drawSignature(page: Page, title: string): Promise<void> {
  // the pad is disabled until the page knows whether there is a signature already
  await expect(findQuestionCard(page, title)).toContainText('Assine aqui');
  const pad = findQuestionCard(page, title).locator('canvas');
  // also waits until the page accepts presses here
  await pad.hover();
  // Mouse positions count from the corner of the window, so the pad's own corner is added to each
  // of them. For a pad at (100, 500), the stroke starts at (130, 540).
  const { x, y } = (await pad.boundingBox()) ?? { x: 0, y: 0 };
  await page.mouse.move(x + 30, y + 40);
  await page.mouse.down();
  // Draws a V: from (30, 40) down to (130, 100) and up again to (230, 40), all within the pad.
  for (const [right, down] of [
    [130, 100],
    [230, 40],
  ] as const) {
    // Eight intermediate moves give the pad a line of points, as one jump would report only its
    // end.
    await page.mouse.move(x + right, y + down, { steps: 8 });
  }
  await page.mouse.up();
}

/** Answers every question of the first page except for its two photos. */
export async function fillFirstPage(page: Page): Promise<void> {
  const card = (title: string) => findQuestionCard(page, title);
  const typeInto = (title: string, text: string) => card(title).getByRole('textbox').first().fill(text);
  await typeInto('Quem acompanhou a visita?', 'Maria');
  await card('A fachada está limpa e iluminada?').getByRole('radio', { name: 'Não' }).check();
  await card('Organização do estacionamento').getByRole('radio', { name: '4 estrelas' }).check();
  await card('Frescor dos produtos expostos').getByRole('radio', { name: 'Ótimo' }).check();
  for (const found of ['Reposição em dia', 'Produtos amassados']) {
    await card('O que você encontrou no setor?').getByRole('checkbox', { name: found }).check();
  }
  // Written with a decimal comma, as a Brazilian user would type it.
  await typeInto('Nota geral do setor', '8,5');
  await card('Movimento da loja').getByRole('combobox').selectOption('Alto');
  await card('Desde que horas há mais movimento?').locator('input').fill('17:30');
  await typeInto('Quantos caixas estavam abertos?', '3');
  await card('Havia fila com mais de cinco pessoas?').getByRole('radio', { name: 'Sim' }).check();
  await typeInto('Quantas pessoas havia na maior fila?', '9');
  // Reads the last field back, so the function ends only when the page shows the answer.
  await expect(card('Quantas pessoas havia na maior fila?').getByRole('textbox')).toHaveValue('9');
}

/** As the reviewer, requests a correction of one answer. */
export async function requestCorrection(
  office: Page,
  backend: Backend,
  { revisao, record }: Execution,
  title: string,
  wish: string,
) {
  const login = { email: 'patricia@sabia.example', senha: SAMPLE_PASSWORD };
  // Signs in through the API and sends the token by hand, so `office` need not have any page open.
  // The session is the reviewer's, whoever uses the browser.
  const { access_token } = await (await office.request.post('/api/auth/login', { data: login })).json();
  const headers = { authorization: `Bearer ${access_token}` };
  const questions = listQuestions(record.formulario_snapshot);
  const id = questions.find(({ titulo }) => titulo === title)?.id;
  // The review is read from the execution at the time of the call, so the execution must already
  // have one.
  const review = `/api/execucoes/revisoes/${revisao?.id}`;
  const noted = await office.request.put(`${review}/observacoes/${id}`, {
    headers,
    data: { observacao: wish },
  });
  expect(noted.ok()).toBe(true);
  const reasons = [...getPortalByName(backend.data, 'Mercados Sabiá').motivos_revisao.values()];
  // Not every reason will do: it has to be active and allow a request for correction.
  const motivo_id = reasons.find((reason) => reason.ativo && reason.permite_solicitar_correcao)?.id;
  const data = { motivo_id, comentario: 'Falta pouco.' };
  const decided = await office.request.post(`${review}/solicitar-ajuste`, { headers, data });
  // The remark was stored before this decision. Checking both responses makes a failure show up
  // here and not later in the worker's app.
  expect(decided.ok()).toBe(true);
}
