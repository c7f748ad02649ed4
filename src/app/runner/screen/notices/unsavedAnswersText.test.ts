/*
 * Checks the whole text about unsaved answers, and whether unlocking is offered, against a real
 * runner state. Each case types three answers, saves the first, and then dispatches events that
 * make the others fail or end the execution.
 */
import { beforeEach, expect, test } from 'vitest';
import { stubBrowser } from '../../../../client/testBrowser';
import { question, section } from '../../../../form/testForm';
import type { OfflineAnswerOperation } from '../../../../offline/outbox/outboxRecords';
import { CodedError } from '../../../../text/data/codedErrors';
import type { OpenedExecution } from '../../opened/openedExecution';
import type { RunnerEvent } from '../../state/runnerReducer';
import { testRunner } from '../../testRunner';
import { shouldOfferVaultUnlock, unsavedAnswersText } from './unsavedAnswersText';

// `void` discards the return value, since Vitest would call a returned function as a cleanup.
beforeEach(() => void stubBrowser());

/**
 * The two failures differ in where the reason comes from: this one is worded by its code and makes
 * unlocking worthwhile, the next brings its own message, which appears unchanged.
 */
const refusedLock = new CodedError('DEVICE_AUTHENTICATION_CANCELLED_OR_FAILED');
const mistake = new CodedError('OFFLINE_PAYLOAD_UNSUPPORTED', 'Informe uma nota entre 0 e 10.');
const fail = (key: string, failure: unknown = refusedLock): RunnerEvent => ({
  type: 'saveFailed',
  key,
  failure,
});
/**
 * Saved on the phone but still pending, so after the cancellation it counts along with the two
 * unsaved answers: 1 + 2 = 3.
 */
const waiting = { question_id: 'Loja', state: 'PENDING' } as OfflineAnswerOperation;

/**
 * A function, because the event is built from the opened execution, which exists only once the
 * test has made its runner.
 */
const cancel = ({ execution, ...opened }: OpenedExecution): RunnerEvent => ({
  type: 'executionRead',
  ...opened,
  execution: { ...execution, status: 'CANCELADA' },
});

/**
 * Answers with the same reason share one sentence. `Loja` is missing although a failure is
 * dispatched for it, as it was already saved.
 */
const BOTH = 'Não foi possível salvar as respostas de “Rua” e “Nota”: Os dados locais estão bloqueados.';
/**
 * Ends the text while a copy can be stored; in the case with `isSafe: false` it gives way to a
 * warning at the beginning.
 */
const KEPT = 'Há uma cópia neste aparelho.';

const CASES: [name: string, events: (RunnerEvent | typeof cancel)[], text: string, canUnlock: boolean][] = [
  [
    'several refused by the locked vault, and one saved',
    [fail('Loja'), fail('Rua'), fail('Nota')],
    `${BOTH} ${KEPT}`,
    true,
  ],
  [
    'one refused by the locked vault, and one invalid',
    [fail('Rua'), fail('Nota', mistake)],
    `Não foi possível salvar a resposta de “Rua”: Os dados locais estão bloqueados. Não foi possível salvar a resposta de “Nota”: Informe uma nota entre 0 e 10. ${KEPT}`,
    true,
  ],
  [
    'several refused, and no copy can be stored',
    [fail('Rua'), fail('Nota'), { type: 'workRemembered', isSafe: false }],
    `Não feche o aplicativo. ${BOTH}`,
    true,
  ],
  [
    'several unsent when the execution was cancelled',
    [{ type: 'operationsSettled', operations: [waiting] }, cancel],
    'Não foi possível salvar 3 respostas: Não é mais possível preencher a visita. São elas: “Loja”, “Rua” e “Nota”.',
    false,
  ],
];

test.each(CASES)('names each unsaved answer and the reason: %s', async (_, events, text, canUnlock) => {
  const questions = ['Loja', 'Rua', 'Nota'].map((id) => question(id));
  const { runner, deps, type, opened } = testRunner([section('s', questions)], {}, { isInAndroidApp: true });
  for (const { id } of questions) type(id, 'x');
  // Has to finish before the events, so that only `Rua` and `Nota` are left unsaved.
  await runner.saving.saveAnswer('Loja');
  for (const event of events) runner.store.dispatch(typeof event === 'function' ? event(opened) : event);
  // Compares the full string, so the order of the sentences and of the names counts, too.
  expect(unsavedAnswersText(runner.store.getState(), deps)).toBe(text);
  expect(shouldOfferVaultUnlock(runner.store.getState())).toBe(canUnlock);
});
