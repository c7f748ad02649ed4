/** Audits of hundreds of questions on the phone, without a connection. */
import { randomUUID } from 'node:crypto';
import type { Page } from '@playwright/test';
import { option, question, section } from '../src/form/testForm';
import type { Backend } from '../standins/backend/backend';
import { getAccountByEmail, getPortalByName } from '../standins/backend/data/backendData';
import type { Execution } from '../standins/backend/data/executions';
import { getFrozenForm } from '../standins/backend/executions/creation/frozenForms';
import { COMING_DAY } from '../standins/backend/testing/comingDay';
import { signIn, test } from './harness';
import { expect } from './storeAudit';

const JOAO = 'joao@sabia.example';
const FORM = 'Anotação de visita';
/**
 * The inner address is encoded so that its own `?` and `=` stay part of the single `returnTo`
 * value: it becomes `%2Fminha-rotina%3Ftab%3Dexecucoes`.
 */
const CREATION = `/execucoes/nova/individual?returnTo=${encodeURIComponent('/minha-rotina?tab=execucoes')}`;

/** Replaces the questions of the sample form. */
function setQuestions(backend: Backend, questionCount: number, optionCount: number) {
  // Works on the live backend data, so a test has to call it before the phone loads the form. The
  // changed form is also returned, for a test that needs to freeze it.
  const { formularios } = getPortalByName(backend.data, 'Mercados Sabiá');
  const form = [...formularios.values()].find(({ nome }) => nome === FORM);
  if (!form) throw new Error(`There is no form "${FORM}".`);
  // Numbers count from 1 while the index counts from 0: index 299 becomes question 300. A call
  // with 300 and 5 yields 1500 options, one with 40 and 60 yields 2400.
  const questions = Array.from({ length: questionCount }, (_, index) =>
    question(randomUUID(), {
      tipo_pergunta_codigo: 'ESCOLHA_UNICA',
      titulo: `O setor ${index + 1} está em ordem?`,
      ordem: index + 1,
      options: Array.from({ length: optionCount }, (_, place) =>
        option(randomUUID(), { descricao: `Opção ${place + 1}`, ordem: place + 1 }),
      ),
    }),
  );
  // A single section replaces all former ones, so the position of a question on the page matches
  // its index in the generated list.
  form.secoes = [section(randomUUID(), questions)];
  // Cleared together with the sections, since whatever it held belonged to the questions that were
  // just replaced.
  form.congelado = null;
  return form;
}

/**
 * Counts questions from 0 and takes the first option of the question. The page is a parameter
 * because the tests pass `phone.page` anew after the app was reopened.
 */
const findOption = (page: Page, place: number) =>
  page.locator('[id^=execution-question-]').nth(place).getByRole('radio').first();

/** Returns the status and the number of answers on the server. */
const readProgress = ({ record }: Execution) => `${record.status}: ${record.respostas.length}`;

test('sends an audit of 300 questions that was created offline, even if the app was killed', async ({
  phone,
  backend,
}) => {
  // Triples the time limit of the test, as the final poll alone may take a minute.
  test.slow();
  setQuestions(backend, 300, 5);
  await phone.open('/login');
  await signIn(phone.page, backend, JOAO);
  // The creation page settles while there is still a connection, because everything from choosing
  // the checklist to finishing the audit happens in flight mode.
  await phone.open(CREATION);
  await phone.waitUntilIdle();
  await phone.setFlightMode(true);
  await phone.page.getByRole('combobox', { name: 'Checklist' }).click();
  await phone.page.getByRole('option', { name: FORM }).click();
  // This day also identifies the new execution on the server at the end of the test.
  await phone.page.getByLabel('Data *').fill(COMING_DAY);
  await phone.page.getByRole('button', { name: 'Selecionar Loja' }).click();
  await phone.page.getByRole('radio', { name: 'LJ-0173' }).click();
  await phone.page.getByRole('button', { name: 'Confirmar seleção' }).click();
  await phone.page.getByRole('combobox', { name: 'Executor' }).click();
  await phone.page.getByRole('option', { name: 'João Batista Ferreira' }).click();
  await phone.page.getByRole('button', { name: 'Confirmar criação' }).click();
  // The first press opens a dialog whose own button has the same name, so the second one is looked
  // up inside the dialog.
  await phone.page.getByRole('dialog').getByRole('button', { name: 'Confirmar criação' }).click();
  await phone.page.getByRole('listitem').filter({ hasText: 'LJ-0173' }).getByRole('button').click();
  await findOption(phone.page, 0).check();
  await findOption(phone.page, 299).check();
  await phone.waitUntilIdle();
  // The execution was created on the phone, so its address is known only from the page and must be
  // read before the app is killed.
  const { pathname, search } = new URL(phone.page.url());
  await phone.killAndReopen(pathname + search);

  await expect(findOption(phone.page, 299)).toBeChecked();
  await findOption(phone.page, 1).check();
  await phone.page.getByRole('button', { name: 'Finalizar' }).click();
  await expect(phone.page).toHaveURL(({ pathname }) => pathname === '/minha-rotina');
  await phone.setFlightMode(false);
  const { execucoes } = getPortalByName(backend.data, 'Mercados Sabiá');
  // Reads the server's data anew on each poll. The expected list has one entry, so an audit that
  // was sent twice would fail the test, too. Its three answers are those to the first, the last
  // and the second question.
  const listCreated = () =>
    [...execucoes.values()].filter(({ record }) => record.data_programada_data === COMING_DAY);
  await expect.poll(() => listCreated().map(readProgress), { timeout: 60_000 }).toEqual(['FINALIZADA: 3']);
});

test('continues a long form offline after it was opened online, even if the app was killed', async ({
  phone,
  backend,
}) => {
  test.slow();
  // few questions with many options, as the phone makes a request for each question
  const form = setQuestions(backend, 40, 60);
  const worker = getAccountByEmail(backend.data, JOAO).id;
  const audit = [...getPortalByName(backend.data, 'Mercados Sabiá').execucoes.values()].find(
    ({ record }) =>
      record.formulario_nome === FORM && record.usuario_id === worker && record.status === 'PENDENTE',
  );
  if (!audit) throw new Error('Nothing is planned.');
  // The execution carries its own snapshot, so changing the form alone would not give it the new
  // questions. Emptying the answers makes the counts below start at zero.
  const { snapshot } = getFrozenForm(form, form.updated_at, randomUUID);
  Object.assign(audit.record, { formulario_snapshot: snapshot, status: 'EM_ANDAMENTO', respostas: [] });
  const address = `/execucoes/${audit.record.id}/executar?returnTo=/minha-rotina`;
  await phone.open('/login');
  await signIn(phone.page, backend, JOAO);
  await phone.open(address);
  await findOption(phone.page, 0).check();
  await phone.waitUntilIdle();
  await phone.setFlightMode(true);
  // Index 39 is the last of the 40 questions. Answering it offline shows that the phone kept the
  // whole form, not just the part in view.
  await findOption(phone.page, 39).check();
  await phone.waitUntilIdle();
  await phone.killAndReopen(address);

  await expect(findOption(phone.page, 0)).toBeChecked();
  await expect(findOption(phone.page, 39)).toBeChecked();
  await findOption(phone.page, 1).check();
  await phone.setFlightMode(false);
  // Waits until the answers given offline have reached the server before finishing: one was saved
  // online, one before the app was killed and one after it.
  await expect.poll(() => readProgress(audit)).toBe('EM_ANDAMENTO: 3');
  await phone.page.getByRole('button', { name: 'Finalizar' }).click();
  await expect.poll(() => readProgress(audit)).toBe('FINALIZADA: 3');
});
