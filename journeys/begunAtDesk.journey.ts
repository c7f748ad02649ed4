/**
 * Executions begun in a browser and continued on the phone, which sends each answer by itself; colleagues answer, too.
 */
import { getAccountByEmail } from '../standins/backend/data/backendData';
import type { Execution } from '../standins/backend/data/executions';
import { type Phone, signIn, test } from './harness';
import { expect, findPlannedAudit, findQuestionCard, readStoredAnswers, takePhoto } from './storeAudit';

const JOAO = 'joao@sabia.example';
const FRONT = 'A fachada está limpa e iluminada?';
const COMPANION = 'Quem acompanhou a visita?';
const STALL = 'Foto da banca principal';

const findFacadeOption = ({ page }: Phone, option: 'Sim' | 'Não') =>
  findQuestionCard(page, FRONT).getByRole('radio', { name: option });

/** Changes the stored "no" to "yes", as if a colleague had answered. */
function answerAsColleague({ record }: Execution) {
  // Compares strictly with `false`, so questions without an answer don't match. A test must
  // therefore have its "Não" stored on the server before it calls this.
  const answer = record.respostas.find(({ valor_booleano }) => valor_booleano === false);
  if (!answer) throw new Error('Nobody has answered yet.');
  // Changes the backend's own object, so the next response contains it. The time lies one second
  // ahead, which makes this answer newer than one that the phone has just sent.
  Object.assign(answer, { valor_booleano: true, updated_at: new Date(Date.now() + 1000).toISOString() });
}

let address = '';
let audit: Execution;
// Sets the status before the worker signs in, so the phone's first download already has the audit
// in progress. The waits let background work end before the form opens and again before a test
// begins, so that requests from the setup don't mix with those of the test.
test.beforeEach(async ({ phone, backend }) => {
  audit = findPlannedAudit(backend, JOAO);
  audit.record.status = 'EM_ANDAMENTO';
  address = `/execucoes/${audit.record.id}/executar?returnTo=/minha-rotina`;
  await phone.open('/login');
  await signIn(phone.page, backend, JOAO);
  await phone.waitUntilIdle();
  await phone.open(address);
  await expect(findQuestionCard(phone.page, STALL)).toBeVisible();
  await phone.waitUntilIdle();
});

test('a form on the phone shows its stored answers until the server responds with newer ones', async ({
  phone,
  backend,
}) => {
  const { page } = phone;
  await takePhoto(page, STALL);
  await findFacadeOption(phone, 'Não').check();
  await phone.waitUntilIdle();
  // Without a connection, the photo's count can come only from what the phone has stored.
  await phone.setFlightMode(true);
  await phone.open(address);
  await expect(findQuestionCard(page, STALL)).toContainText('1 foto(s) salva(s)');

  await phone.setFlightMode(false);
  // Leaves the form before the colleague answers. The phone then still holds "Não" while the
  // server has "Sim", which is the difference that the next opening has to resolve.
  await phone.open('/minha-rotina');
  await phone.waitUntilIdle();
  answerAsColleague(audit);
  // While this response is held, the form can show nothing but the phone's own copy, so the checks
  // for the older answer don't race with the newer one.
  const held = backend.interference.holdResponse(`GET /execucoes/${audit.record.id}/estrutura`);
  await phone.open(address);
  await expect(findFacadeOption(phone, 'Não')).toBeChecked();
  await expect(findQuestionCard(page, STALL)).toContainText('1 foto(s) salva(s)');
  const companion = findQuestionCard(page, COMPANION).getByRole('textbox');
  // Typed between the stored form and the server's response: the response must replace the answer
  // to the first question, but leave this text alone.
  await companion.fill('Maria');
  held.release();
  await expect(findFacadeOption(phone, 'Sim')).toBeChecked();
  await expect(companion).toHaveValue('Maria');
});

test('an answer that was already sent does not overwrite a colleague’s later answer after reconnecting', async ({
  phone,
}) => {
  const { page } = phone;
  // Locks the vault and has the next unlocking refused, so the phone can't open it for the first
  // answer, which still has to reach the server. The refusal applies to one request, so a later
  // one can succeed.
  await page.evaluate(() => {
    window.phone.screenLock.engage();
    window.phone.screenLock.refuseNext();
    window.phone.lockVault();
  });
  await findFacadeOption(phone, 'Não').check();
  // The answer must be on the server before the colleague changes it, or `answerAsColleague` would
  // find nothing and throw.
  await expect.poll(() => readStoredAnswers(audit)).toEqual({ [FRONT]: false });
  await phone.waitUntilIdle();
  answerAsColleague(audit);

  await phone.setFlightMode(true);
  const companion = findQuestionCard(page, COMPANION).getByRole('textbox');
  await companion.fill('Maria');
  await companion.blur();
  // The first request was the one refused for "Não"; the second comes with this answer. Waiting
  // for it ensures that the phone has dealt with the text before the connection returns.
  await expect.poll(() => page.evaluate(() => window.phone.screenLock.timesAsked())).toBe(2);
  await phone.setFlightMode(false);
  // If the phone sent its old "Não" again on reconnecting, it would replace the colleague's "Sim"
  // here.
  await expect(findFacadeOption(phone, 'Sim')).toBeChecked();
  await phone.waitUntilIdle();

  await phone.setFlightMode(true);
  // The remark belongs to the same question as the colleague's answer, so saving it could carry an
  // outdated "Não" along. The last check therefore expects `true` for this question.
  const remark = findQuestionCard(page, FRONT).getByRole('textbox', { name: 'Observação' });
  await remark.fill('Com vento');
  await remark.blur();
  await phone.setFlightMode(false);
  const remarks = () => audit.record.respostas.map(({ observacao }) => observacao);
  await expect.poll(remarks).toContain('Com vento');
  expect(readStoredAnswers(audit)).toEqual({ [FRONT]: true, [COMPANION]: 'Maria' });
});

test('the phone prepares each question of a form for offline use only once, even after several updates', async ({
  phone,
  backend,
}) => {
  const { page } = phone;
  // Without `as const`, the type of a template with a placeholder would widen to `string`.
  const structure = `GET /execucoes/${audit.record.id}/estrutura` as const;
  const question = 'GET /execucoes/*/respostas/offline-preparacao';
  await findFacadeOption(phone, 'Não').check();
  await phone.waitUntilIdle();
  answerAsColleague(audit);
  backend.log.clear();
  const held = backend.interference.holdResponse(question);
  // Each event must lead to one more request for the form's structure while the preparation of a
  // question is still held up. The log was cleared before, so after the second event, for example,
  // it has to hold exactly two.
  for (let change = 1; change <= 3; change += 1) {
    await page.evaluate(() => window.dispatchEvent(new Event('tovalin-mobile-work-package')));
    await held.arrived;
    await expect.poll(() => backend.log.matching(structure).length).toBe(change);
  }
  held.release();
  await phone.waitUntilIdle();
  // One request for each question, in spite of three updates. Starting over with each update would
  // give up to 3 × 18 = 54.
  expect(backend.log.matching(question)).toHaveLength(18);

  await phone.setFlightMode(true);
  // The clock has to be replaced before the form opens, so that the timers which the form sets can
  // be moved forward below.
  await page.clock.install();
  await phone.open(address);
  await expect(findFacadeOption(phone, 'Sim')).toBeChecked();
  // Gives the execution to another worker while the phone is offline, so the phone learns of it
  // when it reconnects.
  audit.record.usuario_id = getAccountByEmail(backend.data, 'marcos@sabia.example').id;
  await phone.setFlightMode(false);
  await phone.waitUntilIdle();
  // Cleared after the phone has settled: what the log holds at the end was caused by the 15
  // seconds that pass next. In that time the phone must not ask again for an execution that is no
  // longer this worker's.
  backend.log.clear();
  await page.clock.fastForward(15_000);
  await phone.waitUntilIdle();
  expect(backend.log.matching(structure)).toEqual([]);
});

test('without a response, an execution sent back for correction does not open with its former answers', async ({
  phone,
  backend,
}) => {
  const { page } = phone;
  const needsConnection = /A correção desta execução precisa de conexão neste aparelho/;
  await findFacadeOption(phone, 'Não').check();
  await phone.waitUntilIdle();
  // By now the phone has stored the form with its "Não". These are the former answers that must
  // stay out of sight once a correction is requested.
  audit.record.status = 'CORRECAO_SOLICITADA';
  await phone.open(`/execucoes/${audit.record.id}`);
  await expect(page.getByRole('button', { name: 'Corrigir' })).toBeVisible();
  await phone.setFlightMode(true);
  await page.getByRole('button', { name: 'Corrigir' }).click();
  await expect(page.getByText(needsConnection)).toBeVisible();

  // The short time online lets the phone load the routine with the new status. The same refusal is
  // then tested on the way through the list.
  await phone.open('/minha-rotina');
  await phone.setFlightMode(false);
  await phone.waitUntilIdle();
  await phone.setFlightMode(true);
  await page.getByRole('button', { name: /^Correções solicitadas/ }).click();
  // Allows for leading zeros: number 42 is found as "#42" or "#0042". The "#" and the "$" keep it
  // from matching "#142" or "#421".
  await page.getByText(new RegExp(`#0*${audit.record.numero_execucao}$`)).click();
  await expect(page.getByText(needsConnection)).toBeVisible();

  // The third way in is the form's own address. Here the connection returns while the message is
  // shown, and the form must appear without another click.
  await phone.open(address);
  await expect(page.getByText(needsConnection)).toBeVisible();
  await phone.setFlightMode(false);
  await expect(page.getByText('Correção solicitada pelo revisor')).toBeVisible();

  // Infinity covers repeated requests, too. The phone is connected this time, but must treat the
  // lack of a response like a lack of connection.
  backend.interference.loseResponse(`GET /execucoes/${audit.record.id}/estrutura`, Number.POSITIVE_INFINITY);
  await phone.open(address);
  await expect(page.getByText(needsConnection)).toBeVisible();
});
