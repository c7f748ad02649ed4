/**
 * Writes exported forms as XML or as a web page that shows the form, and reads them again. Both contain the same two
 * elements, which regular expressions find: there is no XML parser that a file could attack.
 */
import type { FormQuestion } from '../../../../src/form/records/formRecords';
import { detectPictureType } from '../../../../src/text/data/pictures';
import { Failure } from '../../http/failures';
import { FORMAT_VERSION, type FormPackage, type PackageContent, type PackageImages } from './content';

/**
 * Turns the five special signs into numeric references, so a&b becomes a&#38;b. As no quote or
 * angle bracket remains, the patterns below can end a value at the first one they meet.
 */
const escapeXml = (text: string) => text.replace(/[&<>"']/g, (sign) => `&#${sign.charCodeAt(0)};`);
/**
 * Works in a single pass, so text that already looked like a reference survives: &#60; is written
 * as &#38;#60; and read back as &#60;.
 */
const unescapeXml = (text: string) =>
  text.replace(/&#(\d+);/g, (_, code: string) => String.fromCharCode(Number(code)));

/**
 * Has to match what renderContentElement writes, down to the attribute and its spacing.
 */
const CONTENT = /<conteudo hidden="hidden">([^<]*)</;
/**
 * Expects the attributes in the order in which renderImageElement writes them. The g flag is
 * required by matchAll, which works on a clone and so leaves no position behind in this shared
 * pattern.
 */
const IMAGES = /<img alt="" id="([^"]*)" src="data:[^;]*;base64,([^"]*)"/g;

const renderContentElement = (content: PackageContent) =>
  `<conteudo hidden="hidden">${escapeXml(JSON.stringify(content))}</conteudo>`;

/**
 * The id carries the path, by which the reader assigns the picture to its question again. The
 * media type is detected from the bytes. createFormPackage supplies an image for each path, so the
 * empty buffer is a mere fallback.
 */
function renderImageElement(images: PackageImages, path: string): string {
  const bytes = images.get(path)?.bytes ?? Buffer.alloc(0);
  return `<img alt="" id="${escapeXml(path)}" src="data:${detectPictureType(bytes)};base64,${bytes.toString('base64')}"/>`;
}

export const renderXml = ({ content, images }: FormPackage): string =>
  [
    '<?xml version="1.0" encoding="UTF-8"?>',
    '<formulario>',
    renderContentElement(content),
    ...[...images.keys()].map((path) => renderImageElement(images, path)),
    '</formulario>\n',
  ].join('\n');

const STYLE =
  'body{font:16px/1.5 sans-serif;max-width:44rem;margin:2rem auto;padding:0 1rem}img{max-width:100%;display:block}';

/**
 * The headings, texts and lists are for people. The import reads just the content element near the
 * end and the images, which are the same elements as in the XML.
 */
export function renderHtml({ content, images }: FormPackage): string {
  const { codigo, nome, descricao } = content.formulario;
  const text = (element: string, value: string | null) =>
    value ? `<${element}>${escapeXml(value)}</${element}>` : '';
  const question = ({ titulo, descricao, options, obrigatoria, imagem_ilustrativa_caminho }: FormQuestion) =>
    [
      text('h3', obrigatoria ? `${titulo} *` : titulo),
      text('p', descricao),
      imagem_ilustrativa_caminho ? renderImageElement(images, imagem_ilustrativa_caminho) : '',
      `<ul>${options.map((option) => text('li', option.descricao)).join('')}</ul>`,
    ].join('\n');
  // The policy blocks scripts and everything loaded from elsewhere. It permits data: images and
  // inline styles, so pictures and STYLE have to stay embedded in the page.
  return [
    '<!DOCTYPE html>',
    '<html lang="pt-BR"><head><meta charset="utf-8"/>',
    `<meta http-equiv="Content-Security-Policy" content="default-src 'none'; img-src data:; style-src 'unsafe-inline'"/>`,
    `${text('title', nome)}<style>${STYLE}</style></head><body>`,
    text('h1', nome),
    text('p', `${codigo} · ${content.categoria}`),
    text('p', descricao),
    ...content.secoes.flatMap((section) => [
      text('h2', section.nome),
      text('p', section.descricao),
      ...section.questions.map(question),
    ]),
    renderContentElement(content),
    '</body></html>\n',
  ].join('\n');
}

/**
 * Checks just the first 20 bytes, which are enough for the opening of both formats. With latin1
 * each byte is one character, so cutting inside a multi-byte character does no harm.
 */
export const isPackageFile = (file: Buffer): boolean =>
  /^(<\?xml |<!doctype html>)/i.test(file.toString('latin1', 0, 20));

/** Call this only after the signature was verified. */
export function parsePackageDocument(document: string): FormPackage {
  const [, text] = CONTENT.exec(document) ?? [];
  const content: PackageContent | null = text === undefined ? null : JSON.parse(unescapeXml(text));
  // A document without a content element leaves content null and is refused here too, with the
  // same error as another version.
  if (content?.versao !== FORMAT_VERSION) {
    throw new Failure(422, 'XML_SCHEMA_VALIDATION_FAILED', 'O pacote tem um formato que não é reconhecido.');
  }
  const images: PackageImages = new Map();
  // A web page repeats an image that several questions share; the map keeps one entry for its
  // path.
  for (const [, path = '', bytes = ''] of document.matchAll(IMAGES)) {
    images.set(unescapeXml(path), { bytes: Buffer.from(bytes, 'base64') });
  }
  return { content, images };
}
