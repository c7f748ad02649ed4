/*
 * Checks how preferences are keyed, read back and migrated in the browser's storage, and when a
 * screen's filters are dropped from its URL. Both storages are replaced by empty ones before each
 * test, as the functions under test find them through the globals and keep their state there.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import {
  readLegacyPreference,
  readLocalPreference,
  resetContextualParams,
  uiPreferenceServerPath,
  uiPreferenceStorageKey,
  writeLocalPreference,
} from './uiPreferences';

/**
 * A missing key gives null as in a real storage, which the reading code tells apart from stored
 * text. The inherited `keys()` lets a test list what is left.
 */
class MemoryStorage extends Map<string, string> {
  getItem = (key: string) => this.get(key) ?? null;
  setItem = (key: string, value: string) => void this.set(key, value);
  removeItem = (key: string) => void this.delete(key);
}

let local: MemoryStorage;
const context = { userId: 'ana', empresaId: 'norte' };

beforeEach(() => {
  local = new MemoryStorage();
  vi.stubGlobal('localStorage', local);
  vi.stubGlobal('sessionStorage', new MemoryStorage());
});

describe('storage keys', () => {
  it('stores preferences separately for each user, Portal and server', () => {
    const name = { screen: 'alvos-grid', preference: 'columns' };
    expect(uiPreferenceStorageKey({ context, ...name })).toBe('tovalin.ui.v2:ana:norte:alvos-grid:columns');
    // The colon within the server's id is encoded, so it can't be taken for one that separates the
    // parts of the key.
    expect(uiPreferenceStorageKey({ context: { ...context, serverId: 'a:b' }, ...name })).toBe(
      'tovalin.ui.v2:server=a%3Ab:ana:norte:alvos-grid:columns',
    );
    expect(uiPreferenceStorageKey({ context: { userId: 'ana', empresaId: ' ' }, ...name })).toBeNull();
    expect(uiPreferenceServerPath('a/b', 'c d')).toBe('/ui-preferences/a%2Fb/c%20d');
  });
});

describe('preferences in the browser’s storage', () => {
  const options = {
    context,
    screen: 'alvos-grid',
    preference: 'columns',
    fallback: ['nome'],
    validate: (stored: unknown) => (Array.isArray(stored) && stored.length > 0 ? (stored as string[]) : null),
    legacyKeys: ['old.v2', 'old.v1'],
  };

  it('returns the default preference if the stored one is invalid', () => {
    writeLocalPreference(options, ['cidade']);
    expect(readLocalPreference(options)).toEqual(['cidade']);
    // An empty list is stored as it is; `validate` turns it down on reading, and with no legacy
    // value left the fallback is returned.
    writeLocalPreference(options, []);
    expect(readLocalPreference(options)).toEqual(['nome']);
  });

  it('reads a preference that a former app version has stored, and deletes it after the next save', () => {
    // Text that isn't JSON reaches `validate` as a plain string. It is no array, so the search
    // goes on to 'old.v1'.
    local.setItem('old.v2', 'not json');
    local.setItem('old.v1', '["uf"]');
    expect(readLegacyPreference(options)).toEqual(['uf']);
    writeLocalPreference(options, ['uf']);
    expect([...local.keys()]).toEqual(['tovalin.ui.v2:ana:norte:alvos-grid:columns']);
  });

  it('returns the default preference if the browser blocks its storage', () => {
    // Any access to a method of `localStorage` now throws, both on writing and on reading.
    vi.stubGlobal('localStorage', undefined);
    writeLocalPreference(options, ['cidade']);
    expect(readLocalPreference(options)).toEqual(['nome']);
  });
});

describe('resetContextualParams', () => {
  const open = (empresaId: string) =>
    resetContextualParams({
      context: { userId: 'ana', empresaId },
      screen: 'execucoes-grid',
      params: new URLSearchParams('busca=loja&aba=2'),
      contextualKeys: ['busca', 'status'],
    });

  it('after a Portal switch, a screen opens without the former Portal’s filters in its address', () => {
    // The first visit finds no earlier owner in the tab, so it keeps the filters and only records
    // `ana:norte`. The next one comes as `ana:sul` and loses `busca`, but not `aba`, which isn't a
    // contextual key.
    expect(open('norte').changed).toBe(false);
    const afterSwitch = open('sul');
    expect(afterSwitch.changed).toBe(true);
    expect(afterSwitch.params.toString()).toBe('aba=2');
    // The address contains `busca` again, but the last owner is now `ana:sul` itself, so the
    // filter counts as its own.
    expect(open('sul').changed).toBe(false);
  });
});
