/*
 * Parses sample server payloads with `targetRecord` and compares the results with the expected
 * members. The rows cover the two steps that run after the members are read: dropping or
 * relabelling responsible links, and filling lists from older or missing members.
 */
import { expect, it } from 'vitest';
import { parse } from '../../text/data/schema';
import { targetRecord } from './target';

const ana = { usuario_id: 'ana', nome: 'Ana', codigo_identificacao: '7' };

// Davi has no `nome`, so his label "9 - Davi" becomes the name and the code 9 turns null, as the
// label already contains it. Ana is dropped because her `vigente_ate` isn't null; the date itself
// isn't compared with today.
it.each([
  [
    'responsible users who are expired or have no id are left out',
    {
      responsaveis: [
        { ...ana, papel: 'PRINCIPAL', vigente_ate: '2025-01-01' },
        { id: 'bia', papel: ' principal ', nome: 'Bia', codigo: '8' },
        { usuario_id: 'caio', papel: 'GUARDA' },
        { usuario_id: 'davi', codigo: '9', identificacao_label: '9 - Davi' },
        { nome: 'Ninguém' },
        null,
      ],
    },
    {
      responsaveis: [
        { usuario_id: 'bia', papel: 'PRINCIPAL', nome: 'Bia', codigo_identificacao: '8' },
        { usuario_id: 'caio', papel: 'GUARDA', nome: '', codigo_identificacao: null },
        { usuario_id: 'davi', papel: 'CORRESPONSAVEL', nome: '9 - Davi', codigo_identificacao: null },
      ],
    },
  ],
  [
    'the single responsible user of an older server becomes a list',
    { responsavel_usuario_id: 'ana', responsavel_nome: 'Ana', responsavel_codigo_identificacao: '7' },
    { responsaveis: [{ ...ana, papel: 'PRINCIPAL' }] },
  ],
  [
    'an empty list of responsible users overrides the older single field',
    { responsaveis: [], responsavel_usuario_id: 'ana' },
    { responsaveis: [] },
  ],
  [
    'classifications without an id are identified by their name',
    {
      classificacoes: [
        { id: 7, nome: 'Sul' },
        { nome: 'Ouro', cor: '#ffffff' },
        { id: 8, nome: ' ' },
      ],
    },
    {
      classificacoes: [
        { id: '7', nome: 'Sul', cor: '' },
        { id: 'Ouro', nome: 'Ouro', cor: '#ffffff' },
      ],
      classificacao_ids: ['7', 'Ouro'],
    },
  ],
])('reads a target from the server: %s', (_, sent, expected) => {
  // `toMatchObject` ignores members that a row doesn't list, but array lengths must match, so a
  // link that wrongly stays fails its row.
  expect(parse(targetRecord, { id: 1, ...sent })).toMatchObject(expected);
});
