/*
 * Feeds hand-built catalogues to `validateServerCatalogue` and checks the object it returns or the
 * message it throws. `entry` builds a server that passes the rules, and `catalogue` wraps such
 * servers with a copy of the first as the selected one. The table then spoils one thing per row,
 * so the expected message shows which check fired.
 */
import { expect, test } from 'vitest';
import { type ServerCatalogue, type ServerEntry, validateServerCatalogue } from './serverCatalogue';

/**
 * `change` is spread last, so a key given as `undefined` still replaces the default, which is how
 * a row below removes the id. The issuer follows an overridden `apiUrl`; otherwise a row with
 * another API address would break the issuer rule as well.
 */
function entry(id: string, change: Partial<ServerEntry> = {}): ServerEntry {
  const apiUrl = change.apiUrl ?? `https://${id}.example/api`;
  return {
    id,
    name: id,
    webUrl: `https://${id}.example`,
    apiUrl,
    offlineAuthority: { issuer: apiUrl, kid: 'key_1', publicKey: 'MFkw' },
    ...change,
  };
}

/** Catalogue whose first server is selected. `selected` is a copy of its entry, as in the shell's response. */
function catalogue(...servers: ServerEntry[]): ServerCatalogue {
  // Without servers, `entry('none')` still fills `selected`, so the empty list is the sole thing
  // wrong.
  return { appVersion: '1.0.190', servers, selected: structuredClone(servers[0] ?? entry('none')) };
}

test('the selected server is the same object as its entry in the list of servers', () => {
  // The lone `?` is accepted because `URL.search` is empty for it.
  const valid = validateServerCatalogue(
    catalogue(entry('one', { webUrl: 'https://one.example/?' }), entry('two')),
  );
  // `toEqual` would also pass for the copy. `switchServer` compares the selected server by
  // identity, so the copy must have been replaced.
  expect(valid.selected).toBe(valid.servers[0]);
});

/**
 * Fits the API address that `entry('one')` builds, so a row can spoil one field and leave the
 * others valid.
 */
const authority = { issuer: 'https://one.example/api', kid: 'key_1', publicKey: 'MFkw' };

test.each<[string, ServerCatalogue, string]>([
  [
    'no version of the app',
    { ...catalogue(entry('one')), appVersion: '' },
    'Catálogo ou versão nativa indisponível.',
  ],
  ['no server', catalogue(), 'Catálogo ou versão nativa indisponível.'],
  ['capital letters in an id', catalogue(entry('One')), 'Servidor não confiável.'],
  ['a server without an id', catalogue(entry('one', { id: undefined })), 'Servidor não confiável.'],
  [
    'the same id for two servers',
    catalogue(entry('one'), entry('one', { apiUrl: 'https://b.example' })),
    'Servidor não confiável.',
  ],
  [
    'an address without HTTPS',
    catalogue(entry('one', { apiUrl: 'http://one.example' })),
    'Servidor não confiável.',
  ],
  [
    'a user name in an address',
    catalogue(entry('one', { webUrl: 'https://a@one.example' })),
    'Servidor não confiável.',
  ],
  [
    'a query in an address',
    catalogue(entry('one', { apiUrl: 'https://one.example/?a' })),
    'Servidor não confiável.',
  ],
  ['an invalid address', catalogue(entry('one', { webUrl: 'one' })), 'Invalid URL'],
  [
    'the same API for two servers',
    catalogue(entry('one'), entry('two', { apiUrl: 'https://one.example/api' })),
    'APIs de ambientes distintos não podem coincidir.',
  ],
  [
    'an offline issuer that differs from the API address by a slash',
    catalogue(entry('one', { offlineAuthority: { ...authority, issuer: 'https://one.example/api/' } })),
    'Autoridade offline não confiável.',
  ],
  [
    'no id of the offline key',
    catalogue(entry('one', { offlineAuthority: { ...authority, kid: undefined as never } })),
    'Autoridade offline não confiável.',
  ],
  [
    'no offline key',
    catalogue(entry('one', { offlineAuthority: { ...authority, publicKey: '' } })),
    'Autoridade offline não confiável.',
  ],
  [
    'a selected server that isn’t in the list',
    { ...catalogue(entry('one')), selected: entry('two') },
    'Servidor salvo não autorizado. Dados preservados.',
  ],
  [
    'a selected server whose fields are in another order',
    {
      ...catalogue(entry('one')),
      selected: Object.fromEntries(Object.entries(entry('one')).reverse()) as unknown as ServerEntry,
    },
    'Servidor salvo não autorizado. Dados preservados.',
  ],
])('rejects an invalid list of servers from the Android shell: %s', (_, broken, message) => {
  // `toThrow` with a string looks for a part of the message. `Invalid URL` comes from the `URL`
  // constructor, not from a rule of the validator.
  expect(() => validateServerCatalogue(broken)).toThrow(message);
});
