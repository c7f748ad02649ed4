import { expect, test } from 'vitest';
import { type ServerCatalogue, type ServerEntry, validateServerCatalogue } from './serverCatalogue';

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
  return { appVersion: '1.0.190', servers, selected: structuredClone(servers[0] ?? entry('none')) };
}

test('the selected server is the very entry of the list', () => {
  const valid = validateServerCatalogue(
    catalogue(entry('one', { webUrl: 'https://one.example/?' }), entry('two')),
  );
  expect(valid.selected).toBe(valid.servers[0]);
});

const authority = { issuer: 'https://one.example/api', kid: 'key_1', publicKey: 'MFkw' };

test.each<[string, ServerCatalogue, string]>([
  ['no version', { ...catalogue(entry('one')), appVersion: '' }, 'Catálogo ou versão nativa indisponível.'],
  ['no server', catalogue(), 'Catálogo ou versão nativa indisponível.'],
  ['an id with capitals', catalogue(entry('One')), 'Servidor não confiável.'],
  ['no id', catalogue(entry('one', { id: undefined })), 'Servidor não confiável.'],
  [
    'an id twice',
    catalogue(entry('one'), entry('one', { apiUrl: 'https://b.example' })),
    'Servidor não confiável.',
  ],
  [
    'an open connection',
    catalogue(entry('one', { apiUrl: 'http://one.example' })),
    'Servidor não confiável.',
  ],
  [
    'a name in the address',
    catalogue(entry('one', { webUrl: 'https://a@one.example' })),
    'Servidor não confiável.',
  ],
  ['a query', catalogue(entry('one', { apiUrl: 'https://one.example/?a' })), 'Servidor não confiável.'],
  ['no address', catalogue(entry('one', { webUrl: 'one' })), 'Invalid URL'],
  [
    'one API for two servers',
    catalogue(entry('one'), entry('two', { apiUrl: 'https://one.example/api' })),
    'APIs de ambientes distintos não podem coincidir.',
  ],
  [
    'an issuer that differs by a slash',
    catalogue(entry('one', { offlineAuthority: { ...authority, issuer: 'https://one.example/api/' } })),
    'Autoridade offline não confiável.',
  ],
  [
    'no key id',
    catalogue(entry('one', { offlineAuthority: { ...authority, kid: undefined as never } })),
    'Autoridade offline não confiável.',
  ],
  [
    'no public key',
    catalogue(entry('one', { offlineAuthority: { ...authority, publicKey: '' } })),
    'Autoridade offline não confiável.',
  ],
  [
    'a selected server of its own',
    { ...catalogue(entry('one')), selected: entry('two') },
    'Servidor salvo não autorizado. Dados preservados.',
  ],
  [
    'a selected server with its fields in another order',
    {
      ...catalogue(entry('one')),
      selected: Object.fromEntries(Object.entries(entry('one')).reverse()) as unknown as ServerEntry,
    },
    'Servidor salvo não autorizado. Dados preservados.',
  ],
])('refuses %s', (_, broken, message) => {
  expect(() => validateServerCatalogue(broken)).toThrow(message);
});
