/*
 * Checks a package file before its upload and turns error codes of the server into texts for the
 * user. The check knows only name and size, so the content is left to the server.
 */
import { normaliseError } from '../../../client/errors';

/**
 * Filters only what the file dialog offers. A dropped file doesn't pass through it, and the MIME
 * types can admit a name such as `modelo.htm`, so `validatePackageFile` tests the extension again.
 */
export const ACCEPTED_PACKAGES = '.html,.xml,text/html,text/xml,application/xml';

/**
 * Equals 15,728,640 bytes. A file of exactly this size is still accepted.
 */
const MAX_PACKAGE_BYTES = 15 * 1024 ** 2;

const WRONG_FILE_TEXT = 'Selecione um arquivo válido com extensão .html ou .xml.';

/** Returns an error text, or an empty one if the file can be sent. */
export function validatePackageFile({ name, size }: Pick<File, 'name' | 'size'>): string {
  if (!/\.(html|xml)$/i.test(name)) return WRONG_FILE_TEXT;
  return size > MAX_PACKAGE_BYTES ? 'O arquivo excede o limite máximo de 15 MB.' : '';
}

const TAMPERED_TEXT = 'O pacote XML foi adulterado ou possui assinatura inválida e não pode ser importado.';
const INVALID_CATEGORY_TEXT = 'Selecione uma categoria válida para o formulário.';

const ERROR_TEXTS: Partial<Record<string, string>> = {
  DIGEST_MISMATCH: TAMPERED_TEXT,
  SIGNATURE_INVALID: TAMPERED_TEXT,
  SIGNATURE_MISSING: 'O pacote XML não possui assinatura digital válida do Tovalin.',
  XML_SCHEMA_VALIDATION_FAILED: 'O pacote XML não atende ao esquema oficial do Tovalin.',
  CATEGORY_MAPPING_REQUIRED: INVALID_CATEGORY_TEXT,
  CATEGORY_NOT_FOUND: INVALID_CATEGORY_TEXT,
  CLASSIFICATION_NOT_FOUND: 'Uma das classificações mapeadas não foi encontrada no Portal.',
  PAYLOAD_TOO_LARGE: 'O arquivo selecionado excede o limite máximo permitido de 40 MB.',
  INVALID_FILE_TYPE: WRONG_FILE_TEXT,
};

/** Replaces technical errors of the server by texts for the user. */
export function rethrowPackageError(failure: unknown): never {
  // A failure without a code is looked up under the empty string, which has no entry. Like a
  // failure with an unlisted code, it is then thrown on unchanged.
  const text = ERROR_TEXTS[normaliseError(failure).code ?? ''];
  throw text ? new Error(text) : failure;
}
