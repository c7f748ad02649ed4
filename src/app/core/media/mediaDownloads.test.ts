/*
 * Runs `downloadFile` against a fake server and a stubbed `document`, and checks when a file is
 * saved: not after a change of session, and once for concurrent calls.
 */
import { expect, test, vi } from 'vitest';
import { FakeServer, openTab, sampleSession, stubBrowser } from '../../../client/testBrowser';

test('does not save a file if another user has signed in during its download', async () => {
  stubBrowser();
  vi.stubGlobal('document', {});
  const server = new FakeServer();
  const { SessionStore } = await openTab();
  const { downloadFile } = await import('./mediaDownloads');
  SessionStore.set(sampleSession());
  // The session changes while the server answers, so the request starts as one user's and its
  // response arrives during another's.
  server.overrideResponse = () => {
    SessionStore.set(sampleSession({ session_id: 'next', user: { ...sampleSession().user, id: 'bia' } }));
    return { status: 200, data: new Blob(['%PDF-']) };
  };
  await expect(downloadFile('/execucoes/1/pdf', 'chamado.pdf')).rejects.toMatchObject({
    code: 'ERR_CANCELED',
  });
});

test('downloads a file only once if it is requested again while the download is pending', async () => {
  stubBrowser();
  const click = vi.fn();
  vi.stubGlobal('document', { createElement: () => ({ click }) });
  const server = new FakeServer();
  const { SessionStore } = await openTab();
  const { downloadFile } = await import('./mediaDownloads');
  SessionStore.set(sampleSession());
  server.overrideResponse = () => ({ status: 200, data: new Blob(['%PDF-']) });
  const download = () => downloadFile('/execucoes/1/pdf', 'chamado.pdf');
  await Promise.all([download(), download()]);
  expect(click).toHaveBeenCalledTimes(1);
  // The finished download has left the map of pending ones, so this call asks the server again and
  // the clicks go from 1 to 2.
  await download();
  expect(click).toHaveBeenCalledTimes(2);
});
