/*
 * Checks which picked files a question accepts, and the exact text that explains the others. The
 * cases cover the default limit, places taken by earlier files, and the checks of type and size.
 */
import { expect, test } from 'vitest';
import type { FormQuestion } from '../../../../form/records/formRecords';
import { question } from '../../../../form/testForm';
import { filterAllowedFiles } from './pickedFiles';

const MB = 1024 * 1024;
const file = (name: string, size = 1) => ({ name, size });

// In the last case `a.PDF` has exactly 1 MB and passes, while `b.pdf` is one byte larger and
// fails. Refused files take no place, so `d.pdf` still gets the second one. No file follows it,
// hence no message about the limit.
test.each<[string, Partial<FormQuestion>, number, ReturnType<typeof file>[], string[], string]>([
  ['one by default', {}, 0, [file('a.pdf'), file('b.pdf')], ['a.pdf'], 'Limite de 1 arquivo(s) atingido.'],
  [
    'none if earlier files have reached the limit',
    { maximo_arquivos: 2 },
    2,
    [file('a.pdf')],
    [],
    'Limite de 2 arquivo(s) atingido.',
  ],
  [
    'only those with an allowed type and size',
    { maximo_arquivos: 2, tamanho_maximo_mb: 1, tipos_permitidos: ['PDF'] },
    0,
    [
      file('leia'),
      file('foto.JPG'),
      file('a.PDF', MB),
      file('b.pdf', MB + 1),
      file('c.pdf', 0),
      file('d.pdf'),
    ],
    ['a.PDF', 'd.pdf'],
    '"leia": extensão não permitida (sem extensão). "foto.JPG": extensão não permitida (.jpg). ' +
      '"b.pdf": tamanho excede o limite de 1 MB. "c.pdf": o arquivo está vazio.',
  ],
])('of the files picked for a question, accepts %s', (_, fields, heldCount, picked, names, message) => {
  const outcome = filterAllowedFiles(question('q', fields), picked, heldCount);
  expect(outcome.accepted.map(({ name }) => name)).toEqual(names);
  expect(outcome.message).toBe(message);
});
