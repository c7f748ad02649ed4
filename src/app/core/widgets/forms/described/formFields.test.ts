/*
 * Checks the path of a described form's values: filling the form, validating it, parsing typed
 * text and building what is sent. One set of fields serves most cases and mixes required,
 * patterned, create-only and defaulted fields. The last test covers the choice of the first
 * invalid field.
 */
import { describe, expect, it } from 'vitest';
import { firstInvalidField } from '../focusFormField';
import {
  type FormFieldDescriptor,
  initialFormValues,
  parseTypedFieldValue,
  toSavedFormValues,
  validateFormValues,
  visibleFormFields,
} from './formFields';

describe('a form built from field descriptions', () => {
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

  it('fills a new record’s form with default values, and an existing record’s form with its values', () => {
    // Both booleans lack a `defaultValue`: `ativo` starts switched on because of its name,
    // `publico` off.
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
    // A stored false must survive: only null and undefined fall through to the default, which
    // would be true here.
    expect(initialFormValues(shown, { ativo: false }).ativo).toBe(false);
  });

  it('reports missing and malformed values, but no optional field that is empty', () => {
    // `peso` and the booleans are missing too, but aren't required and so give no error.
    expect(validateFormValues(fields, { nome: null, codigo: 'x1', equipes: [] })).toEqual({
      nome: 'Obrigatório',
      codigo: 'Formato inválido',
      equipes: 'Escolha uma',
    });
    // An empty `codigo` is never tested against its pattern, which it would fail.
    expect(validateFormValues(fields, { nome: 'Sul', codigo: '', equipes: ['1'] })).toEqual({});
  });

  it.each([
    ['text', '', ''],
    ['text', 'Sul', null],
    ['number', '', ''],
    ['number', 5, 0],
  ] as const)('emptying a %s field whose initial value was %j sets it to %j', (type, initial, held) => {
    // A blank initial value comes back unchanged, so the field counts as unedited. Otherwise text
    // becomes null, and a number 0, as `Number('')` is 0.
    expect(parseTypedFieldValue({ name: 'peso', label: 'Peso', type }, '', initial)).toBe(held);
  });

  it('sends emptied fields as null, and omits fields that were never filled', () => {
    // `codigo` is '' and `equipes` and `publico` are undefined, so all three are left out. Null
    // and false are kept, and '2' is sent as the number 2.
    expect(toSavedFormValues(fields, { nome: null, codigo: '', peso: '2', ativo: false })).toEqual({
      nome: null,
      peso: 2,
      ativo: false,
    });
  });
});

it('returns the first field with an error, in the order of the form', () => {
  const errors = { cidade: 'Informe a cidade', nome: 'Obrigatório', uf: '' };
  // `uf` comes first but its message is empty, which counts as no error. `nome` then wins by the
  // order of the list, although `cidade` comes first in `errors`.
  expect(firstInvalidField(['uf', 'nome', 'cidade'], errors)).toBe('nome');
  expect(firstInvalidField(['uf', 'nome', 'cidade'], errors, new Set(['nome']))).toBe('cidade');
  expect(firstInvalidField(['uf'], errors)).toBeNull();
});
