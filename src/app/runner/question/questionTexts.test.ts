/*
 * Compares the Portuguese captions and labels word for word, so a changed wording, default or
 * number format shows up here. What a case leaves out comes from the `question` helper, and the
 * expected texts depend on that too.
 */
import { expect, test } from 'vitest';
import type { FormQuestion } from '../../../form/records/formRecords';
import { question } from '../../../form/testForm';
import {
  buildQuestionChipLabels,
  fileQuestionCaption,
  photoQuestionCaption,
  unsavedFilesText,
} from './questionTexts';

// The minimum is the larger of `minimo_fotos` and, where a photo is needed, 1. So `exige_foto`
// with a maximum of 4 gives “de 1 a 4” even though the answer isn't required. A maximum of 0 means
// no upper limit and drops out of the text.
test.each<[Partial<FormQuestion>, boolean, string]>([
  [{ tipo_pergunta_codigo: 'FOTO' }, true, 'Envie pelo menos 1 foto(s).'],
  [{ tipo_pergunta_codigo: 'FOTO', maximo_fotos: 3 }, false, 'Você pode enviar até 3 foto(s).'],
  [
    { tipo_pergunta_codigo: 'FOTO', minimo_fotos: 0, maximo_fotos: 0 },
    false,
    'Adicione fotos quando necessário.',
  ],
  [{ exige_foto: true, maximo_fotos: 4 }, false, 'Envie de 1 a 4 foto(s).'],
  [{ exige_foto: true, minimo_fotos: 2 }, false, 'Envie pelo menos 2 foto(s).'],
])('the photo caption of a question with %j (required: %s) is “%s”', (fields, isRequired, caption) => {
  expect(photoQuestionCaption(question('q', fields), isRequired)).toBe(caption);
});

test('the file caption shows the question’s limits, or by default one file of 10 MB and any type', () => {
  // 0 counts as unset here: `0 || 1` gives one file.
  const file = question('q', { tipo_pergunta_codigo: 'ARQUIVO', maximo_arquivos: 0 });
  expect(fileQuestionCaption(file, false)).toBe(
    'Envio opcional. Máx. 1 arquivo(s) até 10 MB. Tipos: Todos permitidos.',
  );
  const limited = { ...file, maximo_arquivos: 3, tamanho_maximo_mb: 5, tipos_permitidos: ['PDF', 'XML'] };
  expect(fileQuestionCaption(limited as FormQuestion, true)).toBe(
    'Envio obrigatório. Máx. 3 arquivo(s) até 5 MB. Tipos: PDF, XML.',
  );
});

// A rating in stars names its scale without `pontua`, while other questions need `pontua` to show
// a maximum. A required photo with `minimo_fotos: 0` still reads “mín. 1”.
test.each<[Partial<FormQuestion>, string[]]>([
  [{}, []],
  [{ exige_foto: true, minimo_fotos: 0 }, ['Foto obrigatória · mín. 1']],
  [{ pontua: true, nota_maxima: 7.5 }, ['Pontua', 'Nota máxima: 7,5']],
  [
    { tipo_pergunta_codigo: 'NOTA', nota_modo_entrada: 'ESTRELAS', nota_maxima: 5 },
    ['Classificação: 1 a 5 estrelas'],
  ],
  [{ tipo_pergunta_codigo: 'ARQUIVO' }, ['Anexo · máx. 1 arquivo(s) · até 10 MB']],
])('a question with %j gets the labels %j', (fields, chips) => {
  expect(buildQuestionChipLabels(question('q', fields))).toEqual(chips);
});

test('the preview of a form shows a question’s weight, and the file limits below the question', () => {
  // No file limits are given, so the text below falls back to 1 file and 10 MB. It only states
  // that limit beside the 2 selected files.
  const file = question('q', { tipo_pergunta_codigo: 'ARQUIVO', pontua: true, peso: 1.5, nota_maxima: 10 });
  expect(buildQuestionChipLabels({ ...file, exige_foto: true }, true)).toEqual([
    'Pontua',
    'Peso: 1,5',
    'Nota máxima: 10',
    'Foto obrigatória · mín. 1',
  ]);
  expect(unsavedFilesText(file, { kind: 'ARQUIVO', count: 2, isTrial: true })).toBe(
    '2 arquivo(s) selecionado(s) nesta pré-visualização (máx. 1 arquivo(s) de até 10 MB).',
  );
});
