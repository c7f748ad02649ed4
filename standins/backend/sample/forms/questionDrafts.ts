/** Short descriptions of sample questions: one function for each question type, with its usual settings. */
import type { QuestionTypeCode } from '../../../../src/form/records/formRecords';
import type { QuestionDraft, Range } from './formDrafts';

type Details = Omit<QuestionDraft, 'tipo_pergunta_codigo' | 'titulo'>;

/**
 * The first call fixes the type and defaults, the second adds the title and details. The merge is
 * shallow and details win: `photo('Foto', { minimo_fotos: 1 })` keeps `maximo_fotos` at 4, but a
 * new `options` array replaces the whole default list.
 */
const question =
  (tipo_pergunta_codigo: QuestionTypeCode, defaults: Details = {}) =>
  (titulo: string, details: Details = {}): QuestionDraft => ({
    tipo_pergunta_codigo,
    titulo,
    ...defaults,
    ...details,
  });

export const shortText = question('TEXTO_CURTO');
export const longText = question('TEXTO_LONGO');
/**
 * Details can change the limits one at a time: `{ valor_minimo: 5 }` gives 5 to 500, and
 * temperatures below zero need their own `valor_minimo`.
 */
export const number = (titulo: string, usual: Range, details?: Details) =>
  question('NUMERO', { valor_minimo: 0, valor_maximo: 500, usual })(titulo, details);
export const starRating = question('NOTA', {
  nota_maxima: 5,
  nota_modo_entrada: 'ESTRELAS',
  nota_permite_decimal: false,
  nota_casas_decimais: 0,
  pontua: true,
});
export const numericRating = question('NOTA', {
  nota_maxima: 10,
  nota_modo_entrada: 'NUMERICO',
  nota_permite_decimal: true,
  nota_casas_decimais: 1,
  pontua: true,
});
export const yesNo = question('SIM_NAO', {
  obrigatoria: true,
  options: [
    ['Sim', 0],
    ['Não', 0],
  ],
});
export const scoredYesNo = question('SIM_NAO', {
  obrigatoria: true,
  pontua: true,
  options: [
    ['Sim', 10],
    ['Não', 0],
  ],
});
/**
 * No options are built in here or in the two choice types below, so callers pass them.
 */
export const list = question('LISTA_SUSPENSA', { obrigatoria: true });
export const singleChoice = question('ESCOLHA_UNICA', { obrigatoria: true });
export const multipleChoice = question('MULTIPLA_ESCOLHA');
export const date = (titulo: string, usual: Range, details?: Details) =>
  question('DATA', { usual })(titulo, details);
export const time = question('HORA');
export const photo = question('FOTO', { minimo_fotos: 0, maximo_fotos: 4 });
/**
 * These go in as details, not defaults, so they replace the 0 to 500 of `number` with 1 to 80.
 */
export const priceLimits: Details = { obrigatoria: true, valor_minimo: 1, valor_maximo: 80 };
export const signature = question('ASSINATURA', { obrigatoria: true });
export const file = question('ARQUIVO', {
  maximo_arquivos: 3,
  tamanho_maximo_mb: 10,
  tipos_permitidos: ['PDF', 'PLANILHAS', 'IMAGENS'],
});
