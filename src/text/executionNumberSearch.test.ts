/*
 * Tests both layers of the number search: first how a single text is read as an execution number,
 * then how the general search box and the number field are combined into one search.
 */
import { expect, test } from 'vitest';
import {
  EXECUTION_ID_SEARCH_HINT,
  parseExecutionIdQuery,
  parseExecutionNumberSearch,
} from './executionNumberSearch';

// '12a' is invalid because it has a digit and no space, so it looks like a mistyped number; 'Loja
// 12' has a space and counts as ordinary text. '000' has nothing left once its leading zeros are
// removed.
test.each([
  ['000123', '123'],
  ['#123', '123'],
  ['ID 000123', '123'],
  ['EXECUÇÃO 123', '123'],
  ['execucao123', '123'],
  ['9223372036854775807', '9223372036854775807'],
  ['9223372036854775808', 'invalid'],
  ['10000000000000000000', 'invalid'],
  ['000', 'invalid'],
  ['', 'invalid'],
  ['#', 'invalid'],
  ['id', 'invalid'],
  ['12a', 'invalid'],
  ['idade', 'not-id'],
  ['idéia', 'not-id'],
  ['Loja 12', 'not-id'],
])('the search field for execution numbers reads %j as %s', (text, expected) => {
  const query = parseExecutionIdQuery(text);
  expect(query.status === 'matched' ? query.canonical : query.status).toBe(expected);
});

// A filled number field wins: '#9' beside '0012' stays plain text, and 12 is searched.
test.each([
  { general: ' Loja ', number: '', found: { textSearch: 'Loja' } },
  { general: '123', number: '', found: { textSearch: '123' } },
  { general: 'idéia', number: '', found: { textSearch: 'idéia' } },
  {
    general: 'execução 123',
    number: '',
    found: { canonical: '123', formatted: '000123', source: 'general' },
  },
  { general: '#abc', number: '', found: { generalError: EXECUTION_ID_SEARCH_HINT } },
  {
    general: '#9',
    number: '0012',
    found: { canonical: '12', formatted: '000012', textSearch: '#9', source: 'advanced' },
  },
  { general: 'Loja', number: 'abc', found: { textSearch: 'Loja', advancedError: EXECUTION_ID_SEARCH_HINT } },
])('the search text $general with the number $number is read as $found', ({ general, number, found }) => {
  // Each case names only the fields that differ from an empty search.
  expect(parseExecutionNumberSearch(general, number)).toEqual({
    canonical: '',
    formatted: '',
    textSearch: '',
    source: null,
    advancedError: '',
    generalError: '',
    ...found,
  });
});
