import { describe, expect, it } from 'vitest';
import { firstInvalidField } from '../focusFormField';
import { editsOnto, isFormDirty } from '../formState';
import {
  type FormFieldDescriptor,
  formErrors,
  initialFormValues,
  savedFormValues,
  typedFieldValue,
  visibleFormFields,
} from './formFields';

describe('isFormDirty', () => {
  const photo = (text: string) => new File([text], 'foto.png', { lastModified: 5 });

  it.each([
    ['the order of keys and the kind of emptiness', { a: 1, b: undefined }, { b: null, a: 1 }, false],
    ['a key that appeared', { a: 1 }, { a: 1, b: null }, true],
    ['a field that was typed in and emptied again', { a: null }, { a: '' }, false],
    ['a number that is none', { a: Number.NaN }, { a: null }, false],
    ['a day and its text', new Date(0), '1970-01-01T00:00:00.000Z', false],
    ['the order of a list', [1, 2], [2, 1], true],
    ['the same file picked again', { foto: photo('a') }, { foto: photo('b') }, false],
    ['another file', { foto: photo('a') }, { foto: photo('ab') }, true],
  ])('%s', (_what, before, after, dirty) => {
    expect(isFormDirty(before, after)).toBe(dirty);
  });
});

it('lays what was edited here over what colleagues have made of the record meanwhile', () => {
  const before = { nome: 'Centro', bairro: 'Sé', people: [{ id: 'ana' }], ids: ['kept', 'taken', 'theirs'] };
  const now = { nome: 'Matriz', bairro: 'Sé', people: [{ id: 'bia' }], ids: ['kept', 'taken', 'given'] };
  const values = { nome: 'Centro', bairro: null, people: [], ids: ['kept', 'theirs', 'added'] };
  expect(editsOnto<object>(now, before, values)).toEqual({
    nome: 'Matriz',
    bairro: null,
    people: [],
    ids: ['kept', 'given', 'added'],
  });
});

describe('a form of field descriptions', () => {
  const fields: FormFieldDescriptor[] = [
    { name: 'nome', label: 'Nome', required: true },
    { name: 'codigo', label: 'Código', pattern: /^\d+$/, createOnly: true },
    { name: 'peso', label: 'Peso', type: 'number', defaultValue: 1 },
    {
      name: 'equipes',
      label: 'Equipes',
      type: 'multiselect',
      required: true,
      requiredMessage: 'Escolha uma',
    },
    { name: 'ativo', label: 'Ativo', type: 'boolean' },
    { name: 'publico', label: 'Público', type: 'boolean' },
  ];

  it('starts new records with defaults, and known ones with what they hold', () => {
    expect(initialFormValues(fields, null)).toEqual({
      nome: '',
      codigo: '',
      peso: 1,
      equipes: [],
      ativo: true,
      publico: false,
    });
    const shown = visibleFormFields(fields, false);
    expect(initialFormValues(shown, { nome: 'Sul', codigo: '7', ativo: false })).not.toHaveProperty('codigo');
    expect(initialFormValues(shown, { ativo: false }).ativo).toBe(false);
  });

  it('refuses what is missing or malformed, and lets optional fields be empty', () => {
    expect(formErrors(fields, { nome: null, codigo: 'x1', equipes: [] })).toEqual({
      nome: 'Obrigatório',
      codigo: 'Formato inválido',
      equipes: 'Escolha uma',
    });
    expect(formErrors(fields, { nome: 'Sul', codigo: '', equipes: ['1'] })).toEqual({});
  });

  it.each([
    ['text', '', ''],
    ['text', 'Sul', null],
    ['number', '', ''],
    ['number', 5, 0],
  ] as const)('holds of an emptied %s field that began as %j: %j', (type, initial, held) => {
    expect(typedFieldValue({ name: 'peso', label: 'Peso', type }, '', initial)).toBe(held);
  });

  it('sends emptied fields as null and untouched ones not at all', () => {
    expect(savedFormValues(fields, { nome: null, codigo: '', peso: '2', ativo: false })).toEqual({
      nome: null,
      peso: 2,
      ativo: false,
    });
  });
});

it('leads to the first field that needs correcting', () => {
  const errors = { cidade: 'Informe a cidade', nome: 'Obrigatório', uf: '' };
  expect(firstInvalidField(['uf', 'nome', 'cidade'], errors)).toBe('nome');
  expect(firstInvalidField(['uf', 'nome', 'cidade'], errors, new Set(['nome']))).toBe('cidade');
  expect(firstInvalidField(['uf'], errors)).toBeNull();
});
