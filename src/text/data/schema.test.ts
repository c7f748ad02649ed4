/*
 * Parses records from a server with one schema that combines most kinds of members, and compares
 * the results with `LEAST`, the record that comes out when only an id is sent. The cases replace
 * single members of it, so each shows what changes and that the rest stays.
 */
import { expect, it } from 'vitest';
import {
  choice,
  dictionary,
  flag,
  id,
  list,
  number,
  optional,
  orDefaults,
  orNull,
  parse,
  record,
  required,
  text,
  withAliases,
} from './schema';

const place = record({
  id,
  nome: text('—'),
  codigo: withAliases(text(null), 'codigo_externo'),
  ativo: flag(true),
  raio: number(null),
  papel: choice(['PRINCIPAL', 'APOIO'], 'APOIO'),
  rodada: optional(required.number),
  limites: orDefaults(record({ maximo: number(10) })),
  dono: orNull(record({ id })),
  etiquetas: list(record({ id, cor: text() })),
  palavras: dictionary(record({ singular: required.text })),
});

/**
 * `rodada` is absent because an optional member without a value is left out; `toStrictEqual` would
 * also notice a key holding undefined.
 */
const LEAST = {
  id: 'a',
  nome: '—',
  codigo: null,
  ativo: true,
  raio: null,
  papel: 'APOIO',
  limites: { maximo: 10 },
  dono: null,
  etiquetas: [],
  palavras: {},
};

// An empty `codigo` gives way to its alias: 12 becomes '12', while `codigo_externo` itself stays
// the number 12, as the schema doesn't name it as a member.
it.each([
  ['missing members get their defaults', { id: 'a' }, LEAST],
  [
    'a record whose id is null is invalid',
    Object.fromEntries(Object.keys(place.members).map((name) => [name, null])),
    undefined,
  ],
  [
    'values of another type are replaced by defaults',
    {
      ...LEAST,
      nome: { x: 1 },
      ativo: 'sim',
      raio: '',
      papel: 7,
      rodada: 'x',
      limites: [],
      dono: {},
      etiquetas: 'x',
    },
    LEAST,
  ],
  [
    'text is converted to numbers, flags and choices',
    {
      ...LEAST,
      codigo: '',
      codigo_externo: 12,
      ativo: 'false',
      raio: '8.0000',
      papel: 'principal',
      rodada: '2',
    },
    { ...LEAST, codigo: '12', codigo_externo: 12, ativo: false, raio: 8, papel: 'PRINCIPAL', rodada: 2 },
  ],
  [
    'invalid items of a list are left out',
    {
      ...LEAST,
      etiquetas: [null, { id: 'b' }, { cor: 'x' }],
      palavras: { a: null, b: { singular: 'Loja' } },
    },
    { ...LEAST, etiquetas: [{ id: 'b', cor: '' }], palavras: { b: { singular: 'Loja' } } },
  ],
  ['unknown members are kept', { ...LEAST, novo: null }, { ...LEAST, novo: null }],
  ['a text is no record', 'x', undefined],
])('parses a record from the server: %s', (_, sent, expected) => {
  expect(parse(place, sent)).toStrictEqual(expected);
});

it('returns a complete record as the same object, without copying it', () => {
  const sent = [LEAST, { ...LEAST, id: 'b' }];
  const places = parse(list(place), sent);
  // `toBe` compares identity: a copy with equal members would fail here.
  expect(places?.[1]).toBe(sent[1]);
});
