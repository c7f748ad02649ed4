import { expect, test, vi } from 'vitest';
import { FakeServer, openTab, sampleSession, stubBrowser } from '../../../client/testBrowser';

test('a file that arrives once somebody else has signed in is saved for nobody', async () => {
  stubBrowser();
  vi.stubGlobal('document', {});
  const server = new FakeServer();
  const { SessionStore } = await openTab();
  const { downloadFile } = await import('./mediaDownloads');
  SessionStore.set(sampleSession());
  server.overrideResponse = () => {
    SessionStore.set(sampleSession({ session_id: 'next', user: { ...sampleSession().user, id: 'bia' } }));
    return { status: 200, data: new Blob(['%PDF-']) };
  };
  await expect(downloadFile('/execucoes/1/pdf', 'chamado.pdf')).rejects.toMatchObject({
    code: 'ERR_CANCELED',
  });
});

test('a file that is asked for again while it is on its way comes once, and anew after that', async () => {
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
  await download();
  expect(click).toHaveBeenCalledTimes(2);
});
