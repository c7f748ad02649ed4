/*
 * Checks how the user list reads its filters from a URL query: a local status is kept only beside
 * a Portal and only if it is a known option.
 */
import { expect, test } from 'vitest';
import { parseGlobalUserFilters } from './identityFilters';

test.each([
  ['?empresa_id=p1&situacao_local=INATIVO&search=ana%20souza', 'ana souza', 'p1', 'INATIVO'],
  ['?situacao_local=INATIVO', '', '', ''],
  ['?empresa_id=p1&situacao_local=outra', '', 'p1', ''],
])('the URL query %s sets the filters of the user list', (address, search, empresa_id, situacao_local) => {
  expect(parseGlobalUserFilters(new URLSearchParams(address))).toEqual({
    search,
    values: { empresa_id, situacao_local },
  });
});
