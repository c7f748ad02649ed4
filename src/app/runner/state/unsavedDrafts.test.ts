/*
 * Checks how default dates, stored answers and typed input are told apart, by dispatching events
 * to a runner's store and reading its drafts. The recovery tests need two runners: entries are
 * collected from the first and recalled in the second, which stands for the form opened again.
 */
import { expect, test } from 'vitest';
import { INCOMPLETE } from '../../../form/filling/answerDraft';
import { question, section } from '../../../form/testForm';
import { testRunner } from '../testRunner';
import { draftsWithoutSuggestedDates } from './unsavedDrafts';
import { collectUnsavedEntries } from './unsavedEntries';

test('still treats a default date as unanswered after a photo of the same question was uploaded', () => {
  const day = question('day', { tipo_pergunta_codigo: 'DATA', valor_padrao: '2030-01-15' });
  const { store } = testRunner([section('s', [day])]).runner;
  const answer = { id: 'answer', pergunta_id: 'day', valor_data: null, updated_at: '10:00' };
  // Pairs the date in the draft with the date that counts as an answer; they differ only while the
  // date is a mere suggestion.
  const dates = () => [
    store.getState().drafts.day?.date,
    draftsWithoutSuggestedDates(store.getState()).day?.date,
  ];
  store.dispatch({ type: 'evidenceConfirmed', questionId: 'day', answerId: answer.id, uploadId: 'photo' });
  expect(dates()).toEqual(['2030-01-15', '']);
  // The answer now exists but its `valor_data` is null, so the default stays in the field and
  // still doesn't count.
  store.dispatch({ type: 'answersRead', answers: [answer] });
  expect(dates()).toEqual(['2030-01-15', '']);

  const chosen = { ...answer, valor_data: '2030-02-01', updated_at: '10:01' };
  store.dispatch({ type: 'answersRead', answers: [chosen] });
  expect(dates()).toEqual(['2030-02-01', '2030-02-01']);
  // Once a stored date has been cleared, the default isn't suggested again: both dates are empty.
  store.dispatch({ type: 'answersRead', answers: [{ ...answer, updated_at: '10:02' }] });
  expect(dates()).toEqual(['', '']);
});

test('restores a typed date without a conflict, even if a photo of its question was uploaded before', () => {
  const sections = [
    section('s', [question('day', { tipo_pergunta_codigo: 'DATA', valor_padrao: '2030-01-15' })]),
  ];
  const { store } = testRunner(sections).runner;
  const answer = { id: 'answer', pergunta_id: 'day', valor_data: null };
  store.dispatch({ type: 'evidenceConfirmed', questionId: 'day', answerId: answer.id, uploadId: 'photo' });
  store.dispatch({ type: 'draftEdited', questionId: 'day', changes: { date: '2030-02-01' } });

  const next = testRunner(sections, { respostas: [answer] } as never).runner.store;
  // The date goes into the draft, not into `conflictingDrafts`, because the text of the reopened
  // question is among the entry's `builtOn` texts.
  next.dispatch({ type: 'workRecalled', work: collectUnsavedEntries(store.getState()) });
  expect([next.getState().drafts.day?.date, next.getState().conflictingDrafts]).toEqual(['2030-02-01', {}]);
});

test('restores the stored time with the typed observation if only half a time was entered', () => {
  const sections = [section('s', [question('time', { tipo_pergunta_codigo: 'HORA' })])];
  const stored = { respostas: [{ id: 'answer', pergunta_id: 'time', valor_hora: '17:30' }] } as never;
  const { store } = testRunner(sections, stored).runner;
  // Only the time is replaced on recall, by the 17:30 of the reopened draft; the observation is
  // kept from the entry.
  const changes = { time: INCOMPLETE, observation: 'Fila' };
  store.dispatch({ type: 'draftEdited', questionId: 'time', changes });
  const next = testRunner(sections, stored).runner.store;
  next.dispatch({ type: 'workRecalled', work: collectUnsavedEntries(store.getState()) });
  expect(next.getState().drafts.time).toMatchObject({ time: '17:30', observation: 'Fila' });
});
