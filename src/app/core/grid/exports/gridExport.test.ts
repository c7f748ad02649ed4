import { expect, test, vi } from 'vitest';
import { openTab, sampleSession, stubBrowser } from '../../../../client/testBrowser';

const { user } = sampleSession();

test.each([
  ['somebody else signs in', { ...user, id: 'bia' }, 'CanceledError'],
  ['the person changes the Portal', { ...user, empresa_id: 'other' }, 'GridPdfPortalChangedError'],
])('a spreadsheet is not saved once %s', async (_case, next, reason) => {
  stubBrowser();
  vi.stubGlobal('document', {});
  const { SessionStore } = await openTab();
  const { saveGridSpreadsheet } = await import('./gridExport');
  SessionStore.set(sampleSession());
  const loadRows = () => {
    SessionStore.set(sampleSession({ session_id: 'next', user: next }));
    return [];
  };
  const source = { title: 'Lojas', columns: [], recordCount: 0, loadRows, filters: [] };
  const saving = saveGridSpreadsheet(source, new AbortController().signal);
  await expect(saving).rejects.toMatchObject({ name: reason });
});
