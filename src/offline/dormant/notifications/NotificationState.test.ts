/*
 * Runs NotificationState against a fake shell and a fake server. The fakes that change something
 * add their name to one shared log, so a test can compare the order of the calls and not just
 * their arguments. Each test calls `start`, which signs in with the sample session before it
 * returns, as the state does nothing without a login. Failures and changes of login are then
 * injected into a single call.
 */
import { AxiosError, AxiosHeaders } from 'axios';
import { expect, test, vi } from 'vitest';
import { sampleSession } from '../../../client/testBrowser';
import { NotificationState } from './NotificationState';

const contextKey = 'server:portal:ana';

function start() {
  const log: string[] = [];
  const noted = (name: string) => vi.fn(async (_: object) => void log.push(name));
  const shell = {
    setNotificationWords: noted('words'),
    readNotificationState: vi.fn(async () => ({ pending: { seen: 3 } })),
    forgetPendingNotifications: noted('forget'),
    recognizeNotificationView: noted('view'),
    applyNotificationState: noted('apply'),
  };
  const acknowledge = vi.fn(async (_: object) => void log.push('acknowledge'));
  // Like `readNotificationState`, this returns data and leaves no entry in the log, so the
  // expected orders below omit both reads.
  const readState = vi.fn(async (): Promise<unknown> => 'news');
  const state = new NotificationState({ shell, readState, acknowledge });
  state.setNotificationLogin('server', sampleSession());
  return { state, shell, acknowledge, readState, log };
}

function refusal(status: number, code: string) {
  const config = { headers: new AxiosHeaders() };
  const response = { status, data: { error: { code, message: '' } }, statusText: '', headers: {}, config };
  return new AxiosError('refused', undefined, config, null, response);
}

test('tells the server that the worker has seen the list, and then updates the phone’s notifications', async () => {
  const { state, shell, log } = start();
  // 'portal' has to equal the company id of the sample session, as the sync looks the words up by
  // it. With another id, 'words' would be missing from the log.
  state.setPortalTermsForExecution('portal', { singular: 'Chamado', plural: 'Chamados' });
  state.rememberShownListVersion('list', 'view', state.currentLogin);
  await state.reportListAsSeen('list');
  expect(log).toEqual(['view', 'words', 'acknowledge', 'forget', 'apply']);
  expect(shell.applyNotificationState).toHaveBeenCalledWith({ contextKey, state: 'news' });
});

test('forgets that the worker has seen a list if the server no longer knows it, but not after other errors', async () => {
  const { state, acknowledge, log } = start();
  // The one-time rejection replaces the logging fake for that call, so 'acknowledge' is absent
  // from the log in both cases. After the 503 the sync stops before `forget`, and the shell keeps
  // its pending notifications for a later attempt.
  acknowledge.mockRejectedValueOnce(refusal(503, 'UNAVAILABLE'));
  await expect(state.syncNotificationState()).rejects.toThrow();
  expect(log).toEqual([]);
  acknowledge.mockRejectedValueOnce(refusal(409, 'NOTIFICATION_VIEW_INVALID'));
  await state.syncNotificationState();
  expect(log).toEqual(['forget', 'apply']);
});

test('ignores the notifications and seen lists of the previous session after a new sign-in', async () => {
  const { state, readState, shell } = start();
  state.rememberShownListVersion('list', 'view', state.currentLogin);
  // The login changes while the sync waits for the server. The sync still holds the old binding,
  // whose signal is now aborted, so it drops the state that it has read. The user is the same, and
  // the different session id alone makes this a new login.
  readState.mockImplementationOnce(async () =>
    state.setNotificationLogin('server', sampleSession({ session_id: 'other' })),
  );
  await state.syncNotificationState();
  expect(shell.applyNotificationState).not.toHaveBeenCalled();
  // The change of login has also cleared the remembered views, so this returns before it calls the
  // shell.
  await state.reportListAsSeen('list');
  expect(shell.recognizeNotificationView).not.toHaveBeenCalled();
});
