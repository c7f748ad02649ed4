/*
 * Checks how a runner saves answers on request and how that decides whether the worker may change
 * the page or leave the form. Most tests replace `server.connection`, which stands between the
 * runner and the test server, to hold, fail or interleave requests. They then compare what the
 * server received, through `texts()`, with what the worker sees in the store. The last two skip
 * the requests and dispatch `executionRead` to see how newly read data is merged into the drafts.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { stubBrowser } from '../../../client/testBrowser';
import type { MediaItem } from '../../../form/records/executionRecords';
import { question, section } from '../../../form/testForm';
import { unconfirmedAnswersText } from '../screen/notices/unsavedAnswersText';
import { isDraftUnsaved } from '../state/unsavedDrafts';
import { testRunner } from '../testRunner';

beforeEach(() => void stubBrowser());

/**
 * Two pages, so that `openNextPage` has somewhere to go. `who` is required and keeps the first
 * page open while it is empty, whereas `what` may be left out.
 */
const form = () => [
  section('page 1', [question('who', { obrigatoria: true }), question('what')]),
  section('page 2', [question('how')], { nova_pagina: true }),
];

/** Delays the server's response until `release` is called; `lose` fails the request instead. */
function createHeldResponse() {
  let release = () => {};
  let lose = () => {};
  const response = new Promise<void>((resolve, reject) => {
    release = resolve;
    lose = () => reject(new Error('Sem linha'));
  });
  // `line` returns the same promise for every request, so one `release` answers all that are
  // waiting, and later requests pass without delay.
  return { line: () => response, release, lose };
}

test('keeps text that is typed while an answer is being saved, and saves it next', async () => {
  const { runner, server, type } = testRunner(form());
  const held = createHeldResponse();
  server.connection = held.line;
  type('who', 'Ana');
  const first = runner.saving.saveAnswer('who');
  // Lets the save take “Ana” as its text before the draft changes.
  await Promise.resolve();
  type('who', 'Ana Maria');
  held.release();
  await first;
  expect(server.texts()).toEqual({ who: 'Ana' });
  // The response confirms the text that was sent, not the one in the draft. If it marked the draft
  // as saved, “Maria” would be lost without notice.
  expect(isDraftUnsaved(runner.store.getState(), 'who')).toBe(true);

  await runner.pages.openNextPage();
  expect(server.texts()).toEqual({ who: 'Ana Maria' });
  expect(runner.store.getState().pageIndex).toBe(1);
});

test('sends an answer only once if it is saved again while the request is pending', async () => {
  const { runner, server, type } = testRunner(form());
  const held = createHeldResponse();
  const line = vi.fn(held.line);
  server.connection = line;
  type('who', 'Ana');
  const first = runner.saving.saveAnswer('who');
  // The second save has to start when the request is already on its way, since that is the case in
  // which a duplicate could be sent.
  await vi.waitFor(() => expect(line).toHaveBeenCalled());
  const second = runner.saving.saveAnswer('who');
  held.release();
  // Both callers get the same result, so the second one joins the pending request.
  expect(await second).toEqual(await first);
  expect(line).toHaveBeenCalledOnce();
});

test('names the unconfirmed answers after almost 30 seconds without a response, and keeps waiting', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { runner, server, type } = testRunner(form());
  const held = createHeldResponse();
  server.connection = held.line;
  const saves = ['who', 'what'].map((id) => {
    type(id, 'Ana');
    return runner.saving.saveAnswer(id);
  });
  const notice = () => unconfirmedAnswersText(runner.store.getState());
  await vi.advanceTimersByTimeAsync(20_000);
  expect(notice()).toBe('');
  // 29 seconds have now passed. The notice has to appear after 20 seconds but before 30.
  await vi.advanceTimersByTimeAsync(9000);
  expect(notice()).toBe('O servidor ainda não confirmou as respostas de “who” e “what”. O envio continua.');
  held.release();
  await Promise.all(saves);
  expect([notice(), runner.store.getState().saves.failures.size]).toEqual(['', 0]);
  expect(server.texts()).toEqual({ who: 'Ana', what: 'Ana' });
});

test('a required date counts as missing until the worker has saved its default value', async () => {
  const date = { tipo_pergunta_codigo: 'DATA', valor_padrao: '2031-05-07', obrigatoria: true } as const;
  const { runner } = testRunner([section('page 1', [question('when', date)]), ...form().slice(1)]);
  await runner.pages.openNextPage();
  // The default fills the draft, but nothing has been saved, so the question is reported and the
  // page stays.
  expect(runner.store.getState()).toMatchObject({ pageIndex: 0, issues: [{ questionId: 'when' }] });
  // Saved without any edit: the worker accepts the date as it stands.
  await runner.saving.saveAnswer('when');
  await runner.pages.openNextPage();
  expect(runner.store.getState().pageIndex).toBe(1);
});

test('checks the photos on the server before it reports a required photo as missing', async () => {
  const stall = question('stall', { tipo_pergunta_codigo: 'FOTO', obrigatoria: true });
  const { runner, deps, server } = testRunner([section('page 1', [stall]), ...form().slice(1)], {
    respostas: [{ id: 'answer', pergunta_id: 'stall' }],
  });
  // The photo exists on the server, but the runner learns of it only by asking. Its answer is
  // known from the start, and `resposta_id` links the two. Without this read the page would stay
  // closed because of a photo that was already taken.
  deps.cache.serverMediaRead = async () => {
    server.media = [{ id: 'photo', tipo: 'FOTO', resposta_id: 'answer' } as MediaItem];
  };
  await runner.pages.openNextPage();
  expect(runner.store.getState()).toMatchObject({ pageIndex: 1, issues: [] });
});

test('retries a failed save before opening the next page, and keeps the page if it fails again', async () => {
  const { runner, server, type, told } = testRunner(form());
  server.connection = () => Promise.reject(new Error('Sem linha'));
  type('who', 'Ana');
  await runner.saving.saveAnswer('who').catch(() => {});
  // No call to `saveAnswer` is needed here, as opening the next page tries the failed save again.
  await runner.pages.openNextPage();
  expect(runner.store.getState().pageIndex).toBe(0);
  expect(told.at(-1)).toContain('Sem linha');

  server.connection = async () => {};
  await runner.pages.openNextPage();
  expect(server.texts()).toEqual({ who: 'Ana' });
  expect(runner.store.getState().pageIndex).toBe(1);
});

test('saves the last entry before leaving the form, and keeps the form open if that fails', async () => {
  const { runner, server, type, left } = testRunner(form());
  type('what', 'Tudo certo');
  server.connection = () => Promise.reject(new Error('Sem linha'));
  await runner.pages.returnToPreviousScreen();
  // `left` collects the addresses the runner has gone to, so an empty list means that the form is
  // still open.
  expect(left).toEqual([]);
  expect(runner.store.getState().leaveRefusal).toMatch(/^Não foi possível sair com segurança/);
  // Withdraws the first attempt to leave, so that the second one starts afresh.
  runner.pages.cancelLeavingForm();
  server.connection = async () => {};
  await runner.pages.returnToPreviousScreen();
  expect(server.texts()).toEqual({ what: 'Tudo certo' });
  expect(left).toEqual(['/minha-rotina']);
});

test('lets the worker leave the form without an answer that could not be saved', async () => {
  const { runner, server, type, left } = testRunner(form());
  type('what', 'Tudo certo');
  server.connection = () => Promise.reject(new Error('Cancelada'));
  await runner.pages.returnToPreviousScreen();
  // The connection still fails, so leaving must not depend on another attempt to save.
  await runner.pages.leaveWithoutSaving();
  expect(left).toEqual(['/minha-rotina']);
});

test('if offline, opens the next page when the connection returns, unless the worker stops waiting', async () => {
  const line = { isCut: true, changed: () => {} };
  const { runner, type, told } = testRunner(
    form(),
    {},
    {
      isOffline: () => line.isCut,
      onConnectionChange: (listener: () => void) => {
        line.changed = listener;
        return () => {};
      },
    },
  );
  // missing answers are reported offline, too, and the older notice is removed first
  told.push('Sem conexão.');
  await runner.pages.openNextPage();
  // `who` is still empty. The check for missing answers comes before any wait for the connection,
  // so this call returns with one issue.
  expect([runner.store.getState().issues.length, told]).toEqual([1, []]);

  type('who', 'Ana');
  const move = runner.pages.openNextPage();
  // The move stays pending while there is no connection, so the test waits for the state and not
  // for the promise.
  await vi.waitFor(() =>
    expect(runner.store.getState()).toMatchObject({ awaitsConnection: true, action: 'move' }),
  );
  runner.actions.stopWaitingForConnection();
  await move;
  // Giving up the wait also ends the action. Otherwise `action` would stay at “move” and the form
  // would remain busy.
  expect(runner.store.getState()).toMatchObject({ awaitsConnection: false, action: null, pageIndex: 0 });

  const next = runner.pages.openNextPage();
  // Set before the listener is called, because `isOffline` would otherwise still report the cut
  // line.
  line.isCut = false;
  line.changed();
  await next;
  expect(runner.store.getState().pageIndex).toBe(1);
});

test('keeps only the later answer if two devices answer a question at the same moment', async () => {
  const { runner, server, type } = testRunner(form());
  type('who', 'Ana');
  // the other device answers after this one has checked for an existing answer
  server.connection = async () => {
    // Restored first, so that the other device answers just once, during a single request of this
    // one.
    server.connection = async () => {};
    await server.addAnswer('', { pergunta_id: 'who', valor_texto: 'Bia' });
  };
  await runner.saving.saveAnswer('who');
  expect(server.texts()).toEqual({ who: 'Ana' });
});

test('shows new answers of other users, except where the worker has unsaved text', () => {
  const { runner, type, opened } = testRunner(form());
  type('who', 'Ana');
  // Builds an answer as another user's device would have stored it, dated later than anything the
  // worker has saved.
  const foreign = (id: string, text: string) => ({
    id: `answer of ${id}`,
    pergunta_id: id,
    valor_texto: text,
    updated_at: '2030-01-01T00:00:00Z',
  });
  const respostas = [foreign('who', 'Bia'), foreign('what', 'Limpeza')];
  const execution = { ...opened.execution, respostas, observacao_final: 'Tudo certo' };
  runner.store.dispatch({ type: 'executionRead', ...opened, execution });
  const { drafts, finalObservation } = runner.store.getState();
  expect(finalObservation).toBe('Tudo certo');
  expect([drafts.who?.text, drafts.what?.text]).toEqual(['Ana', 'Limpeza']);
  // The text taken over from the other user counts as saved. Otherwise this device would send it
  // back as the worker's own.
  expect(isDraftUnsaved(runner.store.getState(), 'what')).toBe(false);

  // a stale response arrives late
  const old = { ...foreign('what', 'Antes'), updated_at: '2029-01-01T00:00:00Z' };
  // This copy is dated 2029 and the shown one 2030, so the older text must not replace the newer.
  runner.store.dispatch({ type: 'executionRead', ...opened, execution: { ...execution, respostas: [old] } });
  expect(runner.store.getState().drafts.what?.text).toBe('Limpeza');
});

test('a deleted final observation doesn’t return when the phone’s older copy is read', () => {
  const { runner, opened } = testRunner(form(), {
    _localfirst: true,
    _localfirst_state: 'EM_PREENCHIMENTO_LOCAL',
  });
  const execution = { ...opened.execution, observacao_final: 'Voltar em maio' };
  // In the previous test the same event filled in the observation. Here the execution is kept on
  // the phone, where the runner's own empty text is the newer one and has to stay.
  runner.store.dispatch({ type: 'executionRead', ...opened, execution });
  expect(runner.store.getState().finalObservation).toBe('');
});
