/*
 * Pins down which picked files a question accepts and which Portuguese text the user sees for the
 * others. One table feeds `validateAttachmentFile` with limits, a media type, a plain object and
 * the number of items already held; further cases cover cleaned names, the picker's `accept` list
 * and texts for failed saves. No real files are created, so a size of 25 MB is just a number.
 */
import { expect, it } from 'vitest';
import {
  fileAcceptAttribute,
  mediaSaveErrorText,
  sanitizeFileName,
  validateAttachmentFile,
} from './fileChecks';
import type { FormQuestion } from './records/formRecords';

/**
 * Equals `BYTES_PER_MB` in the checks, which compare with `>`: a photo of `10 * MB` still passes,
 * and one more byte is refused.
 */
const MB = 1_048_576;
type Limits = Partial<FormQuestion>;
/**
 * The size defaults to 1 because 0 would be refused as empty before any other rule is reached.
 */
const file = (name: string, type = '', size = 1) => ({ name, type, size });
/**
 * The parameter after the semicolon has to be cut off before the MIME type is compared, or even
 * the photo of exactly 10 MB would be refused for its format.
 */
const photo = (size: number) => file('foto.jpg', 'image/jpeg; charset=binary', size);

// Some rows break two rules and so fix the order of the checks: an empty `setup.exe` is reported
// as empty, not as a program. Others fix how limits are bounded: 40 MB is lowered to 25, a limit
// of 0 MB is raised to 1, and `maximo_fotos: 0` means no maximum, so a tenth photo passes.
it.each<[string, 'FOTO' | 'ASSINATURA' | 'ARQUIVO', Limits, ReturnType<typeof file>, number, string | null]>([
  ['a PDF document', 'ARQUIVO', {}, file('report.PDF'), 0, null],
  [
    'an empty file of a forbidden type',
    'ARQUIVO',
    {},
    file('setup.exe', '', 0),
    0,
    'O arquivo selecionado está vazio.',
  ],
  [
    'a program instead of a photo',
    'FOTO',
    {},
    file('setup.exe', 'image/png'),
    0,
    'Extensão .exe não é permitida por segurança.',
  ],
  [
    'an XML file that isn’t allowed',
    'ARQUIVO',
    { tipos_permitidos: ['PDF', 'TEXTO'] },
    file('data.xml'),
    0,
    'Tipo de arquivo não permitido (PDF, TEXTO).',
  ],
  ['an XML file that is allowed', 'ARQUIVO', { tipos_permitidos: ['XML'] }, file('data.xml'), 0, null],
  [
    'one file too many',
    'ARQUIVO',
    { maximo_arquivos: 2 },
    file('a.pdf'),
    2,
    'Esta pergunta permite no máximo 2 arquivo(s).',
  ],
  [
    'a file above the general limit',
    'ARQUIVO',
    { tamanho_maximo_mb: 40 },
    file('a.pdf', '', 25 * MB + 1),
    0,
    'Arquivo excede o limite de 25 MB.',
  ],
  ['a file of 1 MB with the limit 0', 'ARQUIVO', { tamanho_maximo_mb: 0 }, file('a.pdf', '', MB), 0, null],
  [
    'one photo too many',
    'FOTO',
    { maximo_fotos: 1 },
    photo(1),
    1,
    'Esta pergunta permite no máximo 1 foto(s).',
  ],
  ['a photo of 10 MB', 'FOTO', { maximo_fotos: 0 }, photo(10 * MB), 9, null],
  ['a photo above 10 MB', 'FOTO', {}, photo(10 * MB + 1), 0, 'Imagem excede o limite de 10 MB.'],
  [
    'a photo in the HEIC format',
    'FOTO',
    {},
    file('foto.heic'),
    0,
    'Formato de imagem inválido (use JPEG, PNG ou WEBP).',
  ],
  ['a photo without name or type', 'FOTO', {}, file('blob'), 0, null],
  [
    'a signature in JPEG',
    'ASSINATURA',
    {},
    file('a.jpg', 'image/jpeg'),
    0,
    'Assinatura deve ser gerada em PNG.',
  ],
])('selecting %s for a question gives the error $5', (_, mediaType, limits, picked, heldCount, message) => {
  const check = () => validateAttachmentFile(limits, mediaType, picked, heldCount);
  // Given a string, `toThrow` looks for it within the message; the error's code isn't compared.
  if (message === null) expect(check).not.toThrow();
  else expect(check).toThrow(message);
});

// Everything up to the last slash or backslash goes first, then control characters and reserved
// signs become `_`. `folder/` has nothing left after its slash and gets the fallback name, while
// accented letters stay as they are.
it.each([
  ['C:\\fotos\\dia 1: loja.jpg', 'dia 1_ loja.jpg'],
  ['../../a\u0000b?.png', 'a_b_.png'],
  ['folder/', 'arquivo'],
  ['ação.pdf', 'ação.pdf'],
  [undefined, 'arquivo'],
])('turns the file name %o into the safe name %s', (name, expected) => {
  expect(sanitizeFileName(name)).toBe(expected);
});

it('the file picker offers common extensions by default, or those that the question allows', () => {
  expect(fileAcceptAttribute([])).toBe('.pdf,.doc,.docx,.xls,.xlsx,.csv,.txt,.jpg,.jpeg,.png,.webp');
  // Keys match in any case, and an unknown key adds no extension instead of failing.
  expect(fileAcceptAttribute(['xml', 'OTHER'])).toBe('.xml');
});

it('tells the worker that a photo or file could not be stored because offline access is locked', () => {
  expect(mediaSaveErrorText(new Error('OFFLINE_SCOPE_LOCKED'))).toMatch(/^Acesso local bloqueado.*da foto/);
  expect(mediaSaveErrorText(new Error('OFFLINE_SCOPE_LOCKED'), 'ARQUIVO')).toMatch('do arquivo');
  expect(mediaSaveErrorText(new Error('OFFLINE_GRANT_UNAVAILABLE'))).toMatch('Não foi possível autorizar');
  // Null tells the caller that locked or unconfirmed access isn't the cause, so it needs another
  // text.
  expect(mediaSaveErrorText(new Error('QUOTA'))).toBeNull();
});
