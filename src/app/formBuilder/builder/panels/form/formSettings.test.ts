/*
 * Checks that settings are validated in the trimmed form in which they are saved, and that one
 * call reports the errors of several fields together.
 */
import { expect, it } from 'vitest';
import type { FormSettings } from '../../../../../form/authoring/records';
import { buildFormSettingsRequest, validateFormSettings } from './formSettings';

/**
 * Valid only once trimmed; the review skip is on while no review is required, a pair that the
 * request must not keep.
 */
const settings: FormSettings = {
  codigo: ' LOJA-1 ',
  nome: ' Ronda ',
  descricao: ' ',
  categoria_id: 'qualidade',
  ativo: true,
  geolocalizacao_modo: 'NAO_EXIGE',
  mostrar_pontuacao: true,
  exige_revisao_superior: false,
  dispensar_revisao_quando_executor_revisor: true,
};

it('removes spaces around texts before it saves a form’s settings', () => {
  expect(validateFormSettings(settings)).toEqual({});
  expect(buildFormSettingsRequest(settings)).toMatchObject({
    codigo: 'LOJA-1',
    nome: 'Ronda',
    descricao: null,
    dispensar_revisao_quando_executor_revisor: false,
  });
});

it('shows all errors in the form’s settings at once', () => {
  // 'R ' is three keystrokes short of nothing: trimmed it has length 1, which is below the minimum
  // of 2.
  expect(validateFormSettings({ ...settings, codigo: ' ', categoria_id: '', nome: 'R ' })).toEqual({
    codigo: 'Código é obrigatório.',
    categoria_id: 'Selecione uma categoria.',
    nome: 'Informe um nome com pelo menos 2 caracteres.',
  });
  // Only the key is compared, so the wording of the hint can change without breaking this test.
  expect(Object.keys(validateFormSettings({ ...settings, codigo: 'duas palavras' }))).toEqual(['codigo']);
});
