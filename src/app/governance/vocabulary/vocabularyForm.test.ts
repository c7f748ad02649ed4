/*
 * Checks the conversion between the form values and the request body in both directions. The table
 * test compares the body built from a changed form with words written out by hand. The second test
 * sends a form through the body and the schema and expects the same form back.
 */
import { expect, it } from 'vitest';
import { type PortalVocabulary, portalVocabulary } from '../../../client/records/portal';
import { parse } from '../../../text/data/schema';
import {
  buildVocabularyRequestBody,
  DEFAULT_FORM,
  isVocabularyCustomised,
  toVocabularyForm,
} from './vocabularyForm';

/**
 * These two settings are in the body even when no word differs, so the table rows list nothing but
 * their expected words.
 */
const { detalheAlvo, listaAlvo } = buildVocabularyRequestBody(DEFAULT_FORM);

// Spaces around a word are cut before the comparison, so ' Alvo ' equals the default, but case
// counts, so 'ALVOS' is saved.
it.each([
  ['no changes', {}, {}],
  ['a default word with spaces', { alvoSingular: ' Alvo ' }, {}],
  ['an emptied word', { alvoPlural: ' ' }, {}],
  ['a default word in capital letters', { alvoPlural: 'ALVOS' }, { alvo: { plural: 'ALVOS' } }],
  [
    'its own words for three things',
    { execucaoSingular: ' Visita', execucaoPlural: 'Visitas ', rotina: 'Agenda' },
    { execucao: { singular: 'Visita', plural: 'Visitas' }, rotina: { label: 'Agenda' } },
  ],
])('saves only those words of a Portal that differ from the defaults: %s', (_what, changed, words) => {
  const form = { ...DEFAULT_FORM, ...changed };
  expect(buildVocabularyRequestBody(form)).toEqual({ ...words, detalheAlvo, listaAlvo });
  expect(isVocabularyCustomised(form)).toBe(Object.keys(words).length > 0);
});

it('the vocabulary form shows the same values again after they were saved', () => {
  const form = {
    ...DEFAULT_FORM,
    alvoSingular: 'Loja',
    responsaveisPlural: 'Gerentes',
    cpf_cnpj: false,
    ocultarSemValor: true,
    // a column that is removed and added again comes last
    colunas: ['codigo_externo', 'nome', 'responsaveis', 'cidade_estado', 'ativo', 'classificacoes'],
  };
  expect(
    toVocabularyForm(parse(portalVocabulary, buildVocabularyRequestBody(form)) as PortalVocabulary),
  ).toEqual(form);
  // Columns or a single flag are enough to count as customised, with all words left at their
  // defaults.
  expect(isVocabularyCustomised({ ...DEFAULT_FORM, colunas: form.colunas })).toBe(true);
  expect(isVocabularyCustomised({ ...DEFAULT_FORM, cpf_cnpj: false })).toBe(true);
});
