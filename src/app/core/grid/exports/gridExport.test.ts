/*
 * Checks that a spreadsheet export is rejected if the session changes while its rows load, with an
 * error that depends on whether the user or only the Portal changed.
 */
import { expect, test, vi } from 'vitest';
import { openTab, sampleSession, stubBrowser } from '../../../../client/testBrowser';

const { user } = sampleSession();

test.each([
  ['another user signs in', { ...user, id: 'bia' }, 'CanceledError'],
  ['the user changes the Portal', { ...user, empresa_id: 'other' }, 'GridPdfPortalChangedError'],
])('does not save a spreadsheet if %s during the export', async (_case, next, reason) => {
  stubBrowser();
  // An empty `document` makes an attempted download fail with a different error.
  vi.stubGlobal('document', {});
  const { SessionStore } = await openTab();
  const { saveGridSpreadsheet } = await import('./gridExport');
  SessionStore.set(sampleSession());
  // Switches the session after the export has noted who started it.
  const loadRows = () => {
    SessionStore.set(sampleSession({ session_id: 'next', user: next }));
    return [];
  };
  const source = { title: 'Lojas', columns: [], recordCount: 0, loadRows, filters: [] };
  const saving = saveGridSpreadsheet(source, new AbortController().signal);
  await expect(saving).rejects.toMatchObject({ name: reason });
});
