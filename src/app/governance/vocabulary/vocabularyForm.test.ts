import { expect, it } from 'vitest';
import { type PortalVocabulary, portalVocabulary } from '../../../client/records/portal';
import { parse } from '../../../text/data/schema';
import { buildVocabularyBody, DEFAULT_FORM, isCustomised, toVocabularyForm } from './vocabularyForm';

const { detalheAlvo, listaAlvo } = buildVocabularyBody(DEFAULT_FORM);

it.each([
  ['nothing of its own', {}, {}],
  ['a default word among blanks', { alvoSingular: ' Alvo ' }, {}],
  ['an emptied word', { alvoPlural: ' ' }, {}],
  ['a default word in other letters', { alvoPlural: 'ALVOS' }, { alvo: { plural: 'ALVOS' } }],
  [
    'words of its own',
    { execucaoSingular: ' Visita', execucaoPlural: 'Visitas ', rotina: 'Agenda' },
    { execucao: { singular: 'Visita', plural: 'Visitas' }, rotina: { label: 'Agenda' } },
  ],
])('of a Portal with %s, only its own words are saved', (_what, changed, words) => {
  const form = { ...DEFAULT_FORM, ...changed };
  expect(buildVocabularyBody(form)).toEqual({ ...words, detalheAlvo, listaAlvo });
  expect(isCustomised(form)).toBe(Object.keys(words).length > 0);
});

it('what the server keeps comes back into the form as it was sent', () => {
  const form = {
    ...DEFAULT_FORM,
    alvoSingular: 'Loja',
    responsaveisPlural: 'Gerentes',
    cpf_cnpj: false,
    ocultarSemValor: true,
    // a column that is removed and added again comes last
    colunas: ['codigo_externo', 'nome', 'responsaveis', 'cidade_estado', 'ativo', 'classificacoes'],
  };
  expect(toVocabularyForm(parse(portalVocabulary, buildVocabularyBody(form)) as PortalVocabulary)).toEqual(
    form,
  );
  expect(isCustomised({ ...DEFAULT_FORM, colunas: form.colunas })).toBe(true);
  expect(isCustomised({ ...DEFAULT_FORM, cpf_cnpj: false })).toBe(true);
});
