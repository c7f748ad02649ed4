/*
 * Checks the way of a target from the stored record through the form's values to the save request,
 * and the errors shown on that way. `targetFormValues` supplies the starting values,
 * `toTargetSaveRequest` turns edited values back into a record's fields, and `validateTargetForm`
 * and `isTargetEdited` compare them with the start. The last tests turn refusals from the server
 * into messages by field.
 */
import { AxiosError, type AxiosResponse } from 'axios';
import { describe, expect, it } from 'vitest';
import { targetRecord } from '../../../client/records/target';
import { parse } from '../../../text/data/schema';
import { isTargetEdited, targetFormValues, toTargetSaveRequest, validateTargetForm } from './targetForm';
import { toTargetFieldErrors } from './toTargetFieldErrors';

/**
 * The values of an empty form, as for a new target.
 */
const fresh = targetFormValues(null);
/**
 * Goes through the record's schema first, like an answer from the server, so a test can give just
 * the fields it needs.
 */
const stored = (fields: object) => targetFormValues(parse(targetRecord, { id: 'a', ...fields }) ?? null);

it('saves an unedited target unchanged, including fields that the form doesn’t show', () => {
  // Zero, false and a blank are easily mistaken for missing values. A radius of 0 must not become
  // the default of 100, and the `complemento` must keep its blank.
  const record = {
    nome: 'Loja Centro',
    codigo_externo: 'LJ1',
    complemento: ' ',
    estado: 'SP',
    latitude: -23.55,
    longitude: 0,
    raio_tolerancia_metros: 0,
    ativo: false,
    classificacao_ids: ['inactive'],
    responsaveis: [
      { usuario_id: 'ana', papel: 'APOIO' },
      { usuario_id: 'bia', papel: 'PRINCIPAL' },
    ],
  };
  // The two single-user fields are derived from the roles in the list: bia is PRINCIPAL and ana is
  // APOIO. The `cep` that the record lacks is saved as null.
  expect(toTargetSaveRequest(stored(record))).toMatchObject({
    ...record,
    cep: null,
    responsavel_usuario_id: 'bia',
    responsavel_apoio_usuario_id: 'ana',
  });
});

// Numbers are read the Brazilian way: a comma marks decimals and a dot groups thousands, so
// '1.500' is 1500. A non-breaking space in the name becomes an ordinary one and its end is
// trimmed, while `bairro` keeps its blanks. A classification that is chosen but not yet added is
// saved too.
it.each([
  [
    { latitude: '-23,55', longitude: ' -46.633 ' },
    { latitude: -23.55, longitude: -46.633 },
  ],
  [{ raio_tolerancia_metros: '' }, { raio_tolerancia_metros: 100 }],
  [{ raio_tolerancia_metros: '1.500' }, { raio_tolerancia_metros: 1500 }],
  [{ classificacao_ids: ['1'], chosenClassification: '2' }, { classificacao_ids: ['1', '2'] }],
  [
    { estado: 'sp', nome: 'Loja\u00a0Sul ', bairro: ' Sul ' },
    { estado: 'SP', nome: 'Loja Sul', bairro: ' Sul ' },
  ],
])('entering %o in the form of a target saves %o', (typed, saved) => {
  expect(toTargetSaveRequest({ ...fresh, ...typed })).toMatchObject(saved);
});

it('refuses a blank name, a latitude that is no number and a radius with decimals', () => {
  const values = {
    ...fresh,
    nome: ' ',
    codigo_externo: 'LJ1',
    latitude: '23° S',
    raio_tolerancia_metros: '1,5',
  };
  // `toEqual` also proves that the valid code gets no error.
  expect(validateTargetForm(values, fresh, 'Loja')).toEqual({
    nome: 'Informe o nome/descrição',
    latitude: 'Informe um número',
    raio_tolerancia_metros: 'Informe um número inteiro',
  });
});

it('accepts a stored radius with decimals as long as the user doesn’t edit it', () => {
  // If 1.125 were put in the form with a dot, it would be read back as 1125, just as '1.500' is
  // read as 1500.
  const start = stored({ nome: 'Sul', codigo_externo: 'LJ1', raio_tolerancia_metros: 1.125 });
  // The radius equals the one in `start`, so the rule against decimals doesn't apply, although
  // another field was edited.
  expect(validateTargetForm({ ...start, nome: 'Norte' }, start, 'Loja')).toEqual({});
  expect(toTargetSaveRequest(start)).toMatchObject({ raio_tolerancia_metros: 1.125 });
});

it('reordering a target’s users or classifications is no edit, but changing a user’s role is one', () => {
  const ana = { usuario_id: 'ana', papel: 'CORRESPONSAVEL' } as const;
  const bia = { usuario_id: 'bia', papel: 'CORRESPONSAVEL' } as const;
  const start = { ...fresh, responsaveis: [ana, bia], classificacao_ids: ['1', '2'] };
  // Both lists are reversed at once, so neither may be compared by position.
  expect(isTargetEdited(start, { ...start, responsaveis: [bia, ana], classificacao_ids: ['2', '1'] })).toBe(
    false,
  );
  expect(isTargetEdited(start, { ...start, responsaveis: [ana, { ...bia, papel: 'PRINCIPAL' }] })).toBe(true);
});

describe('errors from the server', () => {
  // Builds a refusal the way axios reports one, with the server's `error` object inside the
  // response body.
  const refusal = (error: object) =>
    new AxiosError('', '', undefined, null, { status: 422, data: { error } } as AxiosResponse);

  it('shows the error at the code field if another target already has the code', () => {
    // The form's own sentence replaces the server's 'Em uso', and its article follows the gender
    // of the word, here 'uma Loja'.
    const taken = refusal({ code: 'TARGET_EXTERNAL_CODE_CONFLICT', message: 'Em uso' });
    expect(toTargetFieldErrors(taken, 'Loja').codigo_externo).toMatch(/^Já existe uma Loja com este código/);
  });

  it('shows an error from the server at the field that the server names', () => {
    // The server sends a list of messages for each field, while the form gets a single text.
    const outOfRange = refusal({ details: { fieldErrors: { latitude: ['Fora do intervalo.'] } } });
    expect(toTargetFieldErrors(outOfRange, 'Loja')).toEqual({ latitude: 'Fora do intervalo.' });
  });
});
