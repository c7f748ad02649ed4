import { beforeEach, expect, test, vi } from 'vitest';
import { loadServerCatalogue } from '../../boot/selectedServer';
import { fakeShell } from '../../boot/testShell';
import { sampleSession, stubBrowser } from '../testBrowser';
import { SESSION_EVENT, SessionStore } from './sessionStore';

const LEGACY_KEY = 'tovalin-session';
const session = sampleSession();

beforeEach(async () => {
  stubBrowser();
  await loadServerCatalogue(null);
});

test('tells this tab of every change, and knows which changes of other tabs concern it', () => {
  const onChange = vi.fn();
  window.addEventListener(SESSION_EVENT, onChange);
  SessionStore.set(session);
  expect(SessionStore.get()).toEqual(session);
  SessionStore.clear();
  expect(SessionStore.get()).toBeNull();
  expect(onChange).toHaveBeenCalledTimes(2);
  expect([SessionStore.key, null, 'another'].map(SessionStore.handlesStorageKey)).toEqual([
    true,
    true,
    false,
  ]);
});

test.each([
  ['another version', JSON.stringify({ version: 2, session })],
  ['nobody’s session', JSON.stringify({ version: 1, session: { ...session, user: {} } })],
  ['broken text', '{'],
])('%s is removed and read as signed out', (_, stored) => {
  localStorage.setItem(SessionStore.key, stored);
  localStorage.setItem(LEGACY_KEY, JSON.stringify(session));
  expect(SessionStore.get()).toBeNull();
  expect(localStorage.length).toBe(0);
});

test('an invalid session is not stored in place of a valid one', () => {
  SessionStore.set(session);
  expect(() => SessionStore.set({ ...session, access_token: '' })).toThrow(
    'Sessão inválida não pode ser persistida.',
  );
  expect(SessionStore.get()).toEqual(session);
});

test('a full storage says so, and keeps the session that it holds', () => {
  SessionStore.set(session);
  vi.spyOn(localStorage, 'setItem').mockImplementation(() => {
    throw new DOMException('The quota has been exceeded.', 'QuotaExceededError');
  });
  expect(() => SessionStore.set(sampleSession({ refresh_token: 'next' }))).toThrow(
    'o armazenamento está cheio',
  );
  expect(SessionStore.get()).toEqual(session);
});

test.each([
  ['bare', session],
  ['wrapped', { version: 1, session }],
])('a browser takes over a %s session from before servers had their own', (_, legacy) => {
  localStorage.setItem(LEGACY_KEY, JSON.stringify(legacy));
  expect(SessionStore.get()).toEqual(session);
  expect(localStorage.getItem(LEGACY_KEY)).toBeNull();
  expect(SessionStore.get()).toEqual(session);
});

test('on the phone the session belongs to the selected server', async () => {
  SessionStore.set(session);
  localStorage.setItem(LEGACY_KEY, JSON.stringify(session));
  await loadServerCatalogue(fakeShell());
  expect(SessionStore.get()).toBeNull();
  expect(SessionStore.key).toMatch(/^tovalin-session:v1:%2F%7Chttps%3A.*:mobile-server:v1:tovalin-prod:/);
});
