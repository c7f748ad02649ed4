/*
 * Plays the refusal cases for the 'reconciled' build, then tests what happens when the server has
 * handled a reconciliation request but its response never arrives. Each test builds a shift whose
 * requests pass through a RefusalInjector, plays a day without media on it together with an answer
 * given outside the phone, and then reads the simulated portal. The first test expects that answer
 * to survive, the second expects the worker's decision to prevail.
 */
import { expect, test } from 'vitest';
import { DAY } from '../../standins/backend/clock';
import { findUploadFault } from './findUploadFault';
import { answerQuestion } from './plannerActions';
import { OTHER_BUILDS, playRefusals, server } from './playRefusals';
import { RefusalInjector } from './refusals';
import { downloadedWithoutMedia } from './scenarios';
import { SimulatedShift } from './simulatedShift';

await playRefusals('reconciled');

const RECONCILIATION = 'POST /execucoes/*/reconciliacao';

/** Starts a day in the build that merges answers. The first response to the request gets lost. */
function startReconciledShift(request: string) {
  // The elements follow RefusalCase: scenario, phase, question, refusal, span. The injector
  // ignores the scenario. With 'once', a repeated request gets through.
  const refusalInjector = new RefusalInjector(['', 'morning', request, 'a response that gets lost', 'once']);
  // The callback refers to the constant that is being initialized, so it may run only after the
  // constructor has returned.
  const shift: SimulatedShift = new SimulatedShift(
    server,
    (...asked) => refusalInjector.intercept(shift, ...asked),
    OTHER_BUILDS.reconciled,
  );
  return { shift, scenario: downloadedWithoutMedia(shift) };
}

/**
 * Lists the answers of each execution followed by its status, so one text answer gives ['Nada',
 * 'EM_ANDAMENTO'].
 */
const listStoredAnswers = ({ portal }: SimulatedShift) =>
  [...portal.execucoes.values()].flatMap(({ record }) => [
    ...record.respostas.map(({ valor_texto, valor_numero }) => valor_texto ?? valor_numero),
    record.status,
  ]);

test.each([
  ['baseline request', 'preparacao', 0],
  ['baseline request, eight days before the visit', 'preparacao', 8],
  ['analysis', 'analise', 0],
])('keeps an answer that was given in a browser, even if a response gets lost: %s', async (...row) => {
  const [, request, days] = row;
  const { shift, scenario } = startReconciledShift(`${RECONCILIATION}/${request}`);
  // Takes the download out so that the wait can go between it and the remaining steps. The default
  // fails the test if the scenario no longer has a step of that name.
  const { 'gets the day’s work': download = expect.fail, ...fill } = scenario.morning;
  const wait = () => shift.passTime(days * DAY);
  const morning = { 'gets the day’s work': download, waits: wait, ...fill };
  await shift.playScenario(
    { ...scenario, morning },
    answerQuestion('Quantos clientes havia?', { valor_numero: 7 }),
  );
  expect(await findUploadFault(shift, scenario)).toBeNull();
  // The scenario's own `work` doesn't mention the 7, so it needs a separate check.
  expect(listStoredAnswers(shift)).toContain(7);
});

test.each([
  ['USE_LOCAL', 'Reposição'],
  ['KEEP_SERVER', 'Nada'],
] as const)(
  'stores the answer that the worker has chosen, even if the response gets lost: %s',
  async (...row) => {
    const [decision, expected] = row;
    const { shift, scenario } = startReconciledShift(`${RECONCILIATION}/aplicar`);
    for (const { permissoes } of shift.portal.perfis.values()) permissoes.push('EXECUCOES_RECONCILIAR');
    await shift.playScenario(scenario, answerQuestion('O que falta?', { valor_texto: 'Nada' }));
    // The day leaves only the browser's answer on the server. Not even 'Bia', which nobody
    // contests, has arrived before the decision.
    expect(listStoredAnswers(shift)).toEqual(['Nada', 'EM_ANDAMENTO']);
    const [id = ''] = shift.portal.execucoes.keys();
    await shift.phone.runInApp(async () => {
      const service = await shift.phone.app.loadReconciliationService();
      const { divergentQuestions } = await service.readConflictResolutionView(shift.identity, id);
      const decisions = divergentQuestions.map(({ questionId }) => ({ question_id: questionId, decision }));
      // The call may reject although the server has applied the decisions, so the failure is
      // dropped and the syncs below have to settle the outcome.
      await service.applyReconciliation(shift.identity, id, { decisions }).catch(() => {});
    });
    await shift.triggerAllSyncs();
    expect(listStoredAnswers(shift)).toEqual([expected, 'Bia', 'FINALIZADA']);
    const { reading } = shift.phone.app.stores.localFirstRunnerCoordinator;
    // The phone's copy must agree with the server after the decision, also when the server's
    // answer has won.
    const copy = await shift.phone.runInApp(() => reading.read(shift.identity, id));
    expect(copy?.structure.execution.respostas.map(({ valor_texto }) => valor_texto)).toContain(expected);
  },
);
