/*
 * Checks what a phone still knows after its app was killed, when it may only rely on what it had
 * stored. The first test expects unsent answers to survive, to be compared with newer ones on the
 * server and to be sent after reconnecting. The others expect the opposite of a completed
 * execution: its form must not open again offline. Both change the status directly in the backend
 * and wait for the phone to be idle before cutting the connection, so that the earlier state has
 * arrived.
 */
import { listQuestions } from '../standins/backend/executions/filling/answers';
import { signIn, test } from './harness';
import {
  allowGeolocation,
  expect,
  findPlannedAudit,
  findPlannedExecution,
  findQuestionCard,
  readStoredAnswers,
} from './storeAudit';

test('text typed just before the app was killed is restored when the form is opened again', async ({
  phone,
  backend,
}) => {
  await allowGeolocation(phone.page.context());
  const audit = findPlannedAudit(backend, 'joao@sabia.example');
  const runner = `/execucoes/${audit.record.id}/executar?returnTo=/minha-rotina`;
  await phone.open('/login');
  await signIn(phone.page, backend, 'joao@sabia.example');
  await phone.waitUntilIdle();
  audit.record.status = 'CORRECAO_SOLICITADA';
  await phone.open(runner);
  const card = (title: string) => findQuestionCard(phone.page, title);
  const field = (title: string) => card(title).getByRole('textbox').first();
  const [visitor, cashiers] = ['Quem acompanhou a visita?', 'Quantos caixas estavam abertos?'];
  await expect(field(visitor)).toBeEnabled();
  await phone.waitUntilIdle();
  await phone.setFlightMode(true);
  await field(visitor).fill('Maria');
  await field(cashiers).fill('1');
  await phone.page.waitForTimeout(1500);

  // The answer is added by the question's id, whereas the test knows only its title, so the id is
  // looked up in the form stored with the execution.
  const question = listQuestions(audit.record.formulario_snapshot).find(({ titulo }) => titulo === visitor);
  await phone.killAndReopen();
  const now = new Date().toISOString();
  const answer = {
    id: crypto.randomUUID(),
    pergunta_id: question?.id ?? '',
    valor_texto: 'Paulo',
    opcoes: [],
  };
  // Acts as another user who answers the first question while the app is closed. The server then
  // has Paulo and the phone Maria, so the card must show both, while the second question has no
  // rival answer and keeps its 1.
  audit.record.respostas.push({ ...answer, respondido_em: now, updated_at: now } as never);
  await phone.setFlightMode(false);
  await phone.open(runner);
  await expect(field(cashiers)).toHaveValue('1');
  await expect(field(visitor)).toHaveValue('Paulo');
  await expect(card(visitor)).toContainText('Maria');
  // the second click of a double click must not answer the next question
  await card(visitor).getByRole('button', { name: 'Usar a minha' }).dblclick();
  await expect(field(visitor)).toHaveValue('Maria');
  // The number typed as text is stored as the number 1, whereas the name stays text.
  await expect.poll(() => readStoredAnswers(audit)).toEqual({ [visitor]: 'Maria', [cashiers]: 1 });

  // leaving the form offline asks nothing, and the answers are there when it is opened again
  await phone.setFlightMode(true);
  await field(visitor).fill('Ana');
  await field(cashiers).fill('2');
  await phone.page.getByRole('button', { name: /^Voltar para/ }).dblclick();
  await expect(phone.page).toHaveURL(/:\d+\/minha-rotina$/);
  await phone.setFlightMode(false);
  await phone.open(runner);
  await expect.poll(() => readStoredAnswers(audit)).toEqual({ [visitor]: 'Ana', [cashiers]: 2 });

  // if the finish still waits for the connection, a notice says so when the worker leaves
  await phone.open(`${runner}&pagina=2`);
  const finish = phone.page.getByRole('button', { name: 'Reenviar' });
  // Waits for the button while still online, so that the click after disconnecting concerns a form
  // that was ready to be finished.
  await expect(finish).toBeEnabled();
  await phone.setFlightMode(true);
  await finish.click();
  await phone.page.getByRole('button', { name: /^Voltar para/ }).click();
  await expect(phone.page).toHaveURL(/:\d+\/minha-rotina$/);
  await expect(phone.page.getByText('o pedido para finalizar não foi enviado')).toBeVisible();
});

// In the first two cases the worker completes the form on the phone with the given button. In the
// last one, the null values skip both this and the look at the list, as the status is changed only
// in the backend.
for (const [ending, status, button, tab] of [
  ['finished', 'EM_ANDAMENTO', 'Finalizar', /^Em andamento/],
  ['corrected', 'CORRECAO_SOLICITADA', 'Reenviar', /^Correções solicitadas/],
  ['finished at a desk', 'FINALIZADA', null, null],
] as const) {
  test(`an execution that was ${ending} before the app was killed does not open again offline`, async ({
    phone,
    backend,
  }) => {
    const { record } = findPlannedExecution(backend, 'joao@sabia.example', 'Anotação de visita');
    const runner = `/execucoes/${record.id}/executar`;
    const answer = (title: string) => findQuestionCard(phone.page, title).getByRole('textbox');
    record.status = 'EM_ANDAMENTO';
    await phone.open('/login');
    await signIn(phone.page, backend, 'joao@sabia.example');
    await phone.open(runner);
    await expect(answer('Assunto principal')).toBeVisible();
    // The form is now on the phone in all three cases. If it can't be opened at the end, it must
    // have been removed and not merely never downloaded.
    await phone.waitUntilIdle();

    record.status = status;
    await phone.open(runner);
    if (button) {
      await answer('Com quem você falou?').fill('Gerente');
      await answer('Assunto principal').fill('Reposição');
      await phone.page.getByRole('button', { name: button }).click();
    }
    await expect(phone.page).not.toHaveURL(/executar$/);
    await phone.setFlightMode(true);
    await phone.waitUntilIdle();
    // The connection is cut before the restart, so the app can't ask the server for the current
    // status.
    await phone.killAndReopen('/minha-rotina');
    if (tab) {
      await phone.page.getByRole('button', { name: tab }).click();
      await expect(phone.page.getByRole('list', { name: tab })).toBeVisible();
      // Allows for leading zeros and ends at the number: for execution 42, `#0042` matches but
      // `#421` does not.
      await expect(phone.page.getByText(new RegExp(`#0*${record.numero_execucao}$`))).toBeHidden();
    }
    await phone.open(runner);
    await expect(phone.page.getByText('Formulário não disponível offline para este contexto.')).toBeVisible();
  });
}
