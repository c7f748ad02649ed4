/*
 * Checks the error texts that keep a user from leaving a form page, both for a question as it
 * stands and for the same question once it has become optional. Each row gives only the relevant
 * parts of a question, its draft and its stored media; `findIssues` fills in the rest and
 * validates a form with that single question. The first table compares `label`, the second
 * `labelIfOptional`. Nothing is mocked, so the number, rating and photo checks of other modules
 * take part.
 */
import { expect, it } from 'vitest';
import type { FormQuestion } from '../records/formRecords';
import { question, section } from '../testForm';
import type { AnswerDraft } from './answerDraft';
import { validateRunnerAnswers } from './answerIssues';
import type { StoredMedia } from './draftContent';
import { emptyAnswerDraft } from './draftValues';

interface Given {
  draft?: Partial<AnswerDraft>;
  /**
   * Validation reads only the lengths of the lists and whether there is a signature, so entries
   * such as `1` and `{}` are enough.
   */
  media?: Partial<StoredMedia>;
}

/** Rules aren't evaluated: `obrigatoria` alone makes the question required. */
function findIssues(asked: Partial<FormQuestion>, { draft, media }: Given) {
  return validateRunnerAnswers([section('s', [question('q', asked)])], {
    rules: { required: new Set(asked.obrigatoria ? ['q'] : []) },
    drafts: { q: { ...emptyAnswerDraft(), ...draft } },
    // Ignores the question's id, as the form has just one question.
    mediaOf: () => ({ photos: [], files: [], signature: null, ...media }),
  });
}

/**
 * These texts are written out instead of imported, so a changed wording fails here. They come from
 * several modules, and the number and photo texts aren't defined in `answerIssues.ts`.
 */
const MISSING = 'Preencha esta pergunta obrigatória.';
const NO_NUMBER = 'Informe um número válido antes de salvar.';
const NO_PHOTO = 'Adicione a foto obrigatória antes de continuar.';
const NO_FILE = 'Anexe o arquivo obrigatório antes de continuar.';

/**
 * Named like the field, so that rows can write `{ obrigatoria }` for a required question.
 */
const obrigatoria = true;
const file = {
  id: 'f',
  kind: 'ARQUIVO' as const,
  file: { name: 'a.pdf', size: 1, type: 'application/pdf' },
};
/**
 * Keeps the PDF's name and MIME type: `kind` alone decides whether an item counts as a photo or as
 * a file.
 */
const photo = { ...file, kind: 'FOTO' as const };

// Stored and picked items are added up: two stored photos and a picked one make 3, which exceeds
// the limit of 2. Photos and files are counted apart, so neither makes up for the other. If
// several rules fail, their sentences are joined by a space, with the missing answer first.
it.each<[string, Partial<FormQuestion>, Given, string]>([
  ['a blank text', { obrigatoria }, { draft: { text: ' ' } }, MISSING],
  ['a blank text that is optional', {}, {}, ''],
  ['the beginning of a number', { tipo_pergunta_codigo: 'NUMERO' }, { draft: { number: '-' } }, ''],
  ['an invalid number', { tipo_pergunta_codigo: 'NUMERO' }, { draft: { number: '1.234,5' } }, NO_NUMBER],
  ['a rating without value', { tipo_pergunta_codigo: 'NOTA' }, { draft: { number: ' ' } }, ''],
  [
    'a rating beyond its scale',
    { tipo_pergunta_codigo: 'NOTA', nota_maxima: 5 },
    { draft: { number: '7' } },
    'Informe uma nota entre 0 e 5.',
  ],
  ['a missing signature', { tipo_pergunta_codigo: 'ASSINATURA', obrigatoria }, {}, MISSING],
  [
    'a stored signature',
    { tipo_pergunta_codigo: 'ASSINATURA', obrigatoria },
    { media: { signature: {} } },
    '',
  ],
  ['a missing photo', { tipo_pergunta_codigo: 'FOTO', obrigatoria }, {}, NO_PHOTO],
  ['a picked photo', { tipo_pergunta_codigo: 'FOTO', obrigatoria }, { draft: { files: [photo] } }, ''],
  ['text without the photo it needs', { obrigatoria, exige_foto: true }, {}, `${MISSING} ${NO_PHOTO}`],
  [
    'one photo of two',
    { tipo_pergunta_codigo: 'FOTO', obrigatoria, minimo_fotos: 2 },
    { media: { photos: [1] } },
    NO_PHOTO,
  ],
  [
    'three photos, two allowed',
    { tipo_pergunta_codigo: 'FOTO', maximo_fotos: 2 },
    { media: { photos: [1, 2] }, draft: { files: [photo] } },
    'Remova fotos excedentes. O limite é 2.',
  ],
  ['a missing file', { tipo_pergunta_codigo: 'ARQUIVO', obrigatoria }, {}, NO_FILE],
  [
    'a file that is no photo',
    { tipo_pergunta_codigo: 'ARQUIVO', obrigatoria, exige_foto: true },
    { draft: { files: [file] } },
    NO_PHOTO,
  ],
  [
    'a photo that is no file',
    { tipo_pergunta_codigo: 'ARQUIVO', obrigatoria, exige_foto: true },
    { draft: { files: [photo] } },
    NO_FILE,
  ],
  [
    'two files, one allowed',
    { tipo_pergunta_codigo: 'ARQUIVO', maximo_arquivos: 1 },
    { media: { files: [1] }, draft: { files: [file] } },
    'Remova arquivos excedentes. O limite é 1.',
  ],
])('validating the answers of a form: %s gets the error $3', (_, asked, given, expected) => {
  // A question without errors yields no issue at all, rather than one with an empty label.
  expect(findIssues(asked, given).map(({ label }) => label)).toEqual(expected ? [expected] : []);
});

// Every question here is required when validated, and each row breaks a rule, so there is always
// an issue to inspect. One stored photo of two still gives an error, because a started set of
// photos must reach its minimum; without any photo, that minimum is dropped unless `exige_foto` is
// set.
it.each<[string, Partial<FormQuestion>, Given, string]>([
  ['a missing answer', {}, {}, ''],
  ['an invalid number', { tipo_pergunta_codigo: 'NUMERO' }, { draft: { number: '1.234,5' } }, NO_NUMBER],
  ['a missing photo', { tipo_pergunta_codigo: 'FOTO' }, {}, ''],
  [
    'one photo of two',
    { tipo_pergunta_codigo: 'FOTO', minimo_fotos: 2 },
    { media: { photos: [1] } },
    NO_PHOTO,
  ],
  ['a text without the photo it always needs', { exige_foto: true }, {}, NO_PHOTO],
  ['a missing file', { tipo_pergunta_codigo: 'ARQUIVO' }, {}, ''],
])('after a required question has become optional, %s gets the error $3', (_, asked, given, expected) => {
  // An empty text is expected, not a missing one: the issue exists because of `label`, but nothing
  // would remain to be corrected.
  expect(findIssues({ ...asked, obrigatoria }, given)).toMatchObject([{ labelIfOptional: expected }]);
});
