/*
 * Runs the session store against an in-memory local storage. The setup before each test installs
 * fresh browser globals and then loads the catalogue with null, which puts the store in browser
 * mode, where it also looks at the legacy key. The last test loads it again with a fake shell, so
 * the store's key changes while the storage stays the same.
 */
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

test('dispatches an event for each change of the session, and recognises changes by other tabs', () => {
  const onChange = vi.fn();
  window.addEventListener(SESSION_EVENT, onChange);
  SessionStore.set(session);
  expect(SessionStore.get()).toEqual(session);
  SessionStore.clear();
  expect(SessionStore.get()).toBeNull();
  expect(onChange).toHaveBeenCalledTimes(2);
  // `map` calls the method without its object, so `handlesStorageKey` must not use `this`.
  expect([SessionStore.key, null, 'another'].map(SessionStore.handlesStorageKey)).toEqual([
    true,
    true,
    false,
  ]);
});

test.each([
  ['unknown version', JSON.stringify({ version: 2, session })],
  ['session without a user', JSON.stringify({ version: 1, session: { ...session, user: {} } })],
  ['invalid JSON', '{'],
])('removes an unreadable stored session, and treats the user as signed out: %s', (_, stored) => {
  localStorage.setItem(SessionStore.key, stored);
  // The legacy entry holds a valid session. If only the unreadable entry were removed, the next
  // `get` would migrate this one and sign the user in again.
  localStorage.setItem(LEGACY_KEY, JSON.stringify(session));
  expect(SessionStore.get()).toBeNull();
  expect(localStorage.length).toBe(0);
});

test('refuses to store an invalid session, and keeps the valid one', () => {
  SessionStore.set(session);
  expect(() => SessionStore.set({ ...session, access_token: '' })).toThrow(
    'Sessão inválida não pode ser persistida.',
  );
  expect(SessionStore.get()).toEqual(session);
});

test('reports that localStorage is full, and keeps the stored session', () => {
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
  ['without a version number', session],
  ['with a version number', { version: 1, session }],
])('a user stays signed in if a former app version has stored the session %s', (_, legacy) => {
  localStorage.setItem(LEGACY_KEY, JSON.stringify(legacy));
  expect(SessionStore.get()).toEqual(session);
  // The first `get` moves the session to the current key, so the second one must find it there.
  expect(localStorage.getItem(LEGACY_KEY)).toBeNull();
  expect(SessionStore.get()).toEqual(session);
});

test('on the phone, stores a separate session for each server', async () => {
  SessionStore.set(session);
  // Written by hand, as `set` has just removed this key in browser mode. With a server selected,
  // `get` returns null without migrating it.
  localStorage.setItem(LEGACY_KEY, JSON.stringify(session));
  await loadServerCatalogue(fakeShell());
  expect(SessionStore.get()).toBeNull();
  expect(SessionStore.key).toMatch(/^tovalin-session:v1:%2F%7Chttps%3A.*:mobile-server:v1:tovalin-prod:/);
});
