import { normaliseError } from '../../../client/errors';

export const ACCEPTED_PACKAGES = '.html,.xml,text/html,text/xml,application/xml';

const LARGEST_PACKAGE = 15 * 1024 ** 2;

const WRONG_FILE = 'Selecione um arquivo válido com extensão .html ou .xml.';

/** Returns an error text, or an empty one if the file can be sent. */
export function packageFileError({ name, size }: Pick<File, 'name' | 'size'>): string {
  if (!/\.(html|xml)$/i.test(name)) return WRONG_FILE;
  return size > LARGEST_PACKAGE ? 'O arquivo excede o limite máximo de 15 MB.' : '';
}

const FORGED = 'O pacote XML foi adulterado ou possui assinatura inválida e não pode ser importado.';
const WITHOUT_CATEGORY = 'Selecione uma categoria válida para o formulário.';

const REFUSALS: Partial<Record<string, string>> = {
  DIGEST_MISMATCH: FORGED,
  SIGNATURE_INVALID: FORGED,
  SIGNATURE_MISSING: 'O pacote XML não possui assinatura digital válida do Tovalin.',
  XML_SCHEMA_VALIDATION_FAILED: 'O pacote XML não atende ao esquema oficial do Tovalin.',
  CATEGORY_MAPPING_REQUIRED: WITHOUT_CATEGORY,
  CATEGORY_NOT_FOUND: WITHOUT_CATEGORY,
  CLASSIFICATION_NOT_FOUND: 'Uma das classificações mapeadas não foi encontrada no Portal.',
  PAYLOAD_TOO_LARGE: 'O arquivo selecionado excede o limite máximo permitido de 40 MB.',
  INVALID_FILE_TYPE: WRONG_FILE,
};

/** Replaces technical errors of the server by texts for the user. */
export function failWithPackage(failure: unknown): never {
  const text = REFUSALS[normaliseError(failure).code ?? ''];
  throw text ? new Error(text) : failure;
}
