/** Parses a question. The settings of all question types are stored, but only those of its own type are validated. */
import type { QuestionTypeRecord } from '../../../src/form/authoring/records';
import {
  DEFAULT_FILE_CATEGORIES,
  FILE_CATEGORY_OPTIONS,
  MAX_FILE_SIZE_MB,
  MAX_FILES,
} from '../../../src/form/fileChecks';
import { questionTypeTraits } from '../../../src/form/questionTypes';
import type { FormQuestion } from '../../../src/form/records/formRecords';
import { validateNotaConfig } from '../../../src/form/scores/ratings';
import { Body } from '../http/body';
import { refusedValue } from '../http/failures';

/**
 * Lowest layer under each parsed question. Title, position and type are missing because they have
 * no sensible default. The file categories are spread into a new array, so that changing it can't
 * alter the shared default.
 */
export const NEW_QUESTION = {
  descricao: null,
  peso: 1,
  ativa: true,
  obrigatoria: false,
  permite_observacao: false,
  pontua: false,
  exibir_no_pdf: true,
  valor_padrao: null,
  nota_maxima: null,
  classificacao_descricao_minima: null,
  classificacao_descricao_maxima: null,
  permite_negativo: false,
  permite_zero: true,
  valor_minimo: null,
  valor_maximo: null,
  exige_foto: false,
  minimo_fotos: 0,
  maximo_fotos: 0,
  maximo_arquivos: 1,
  tamanho_maximo_mb: 10,
  tipos_permitidos: [...DEFAULT_FILE_CATEGORIES],
} satisfies Partial<FormQuestion>;

/**
 * What a request can set. Options, rules and the image are left out, so parsing a question doesn't
 * touch them.
 */
type QuestionMembers = Omit<
  FormQuestion,
  'id' | 'options' | 'rules' | 'updated_at' | 'imagem_ilustrativa_caminho'
>;

/**
 * Values are taken from the request first, then from present, then from NEW_QUESTION. If present
 * has a peso of 3 and the request omits it, the result is 3; without present it is 1.
 */
export function parseQuestion(
  types: QuestionTypeRecord[],
  requestBody: unknown,
  present: object = {},
): QuestionMembers {
  const body = new Body(requestBody, { ...NEW_QUESTION, ...present });
  // The type must be one of the given records. Its code is then copied from that record, so that
  // id and code can't disagree.
  const type = types.find(({ id }) => id === body.value('tipo_pergunta_id'));
  if (!type) throw refusedValue('Escolha o tipo da pergunta.', 'tipo_pergunta_id');
  // a missing setting of a rating has its own meaning, so no default replaces it
  const ifGiven = <Value>(field: string, value: () => Value) =>
    body.value(field) == null ? undefined : value();
  const question: QuestionMembers = {
    tipo_pergunta_id: type.id,
    tipo_pergunta_codigo: type.codigo,
    titulo: body.text('titulo'),
    descricao: body.optionalText('descricao'),
    ordem: body.number('ordem'),
    peso: body.number('peso'),
    ativa: body.boolean('ativa'),
    obrigatoria: body.boolean('obrigatoria'),
    permite_observacao: body.boolean('permite_observacao'),
    pontua: body.boolean('pontua'),
    exibir_no_pdf: body.boolean('exibir_no_pdf'),
    valor_padrao: body.optionalText('valor_padrao'),
    nota_maxima: body.optionalNumber('nota_maxima'),
    nota_modo_entrada: ifGiven('nota_modo_entrada', () =>
      body.choice('nota_modo_entrada', ['ESTRELAS', 'NUMERICO']),
    ),
    nota_permite_decimal: ifGiven('nota_permite_decimal', () => body.boolean('nota_permite_decimal')),
    nota_casas_decimais: ifGiven('nota_casas_decimais', () => body.number('nota_casas_decimais')),
    classificacao_descricao_minima: body.optionalText('classificacao_descricao_minima'),
    classificacao_descricao_maxima: body.optionalText('classificacao_descricao_maxima'),
    permite_negativo: body.boolean('permite_negativo'),
    permite_zero: body.boolean('permite_zero'),
    valor_minimo: body.optionalNumber('valor_minimo'),
    valor_maximo: body.optionalNumber('valor_maximo'),
    exige_foto: body.boolean('exige_foto'),
    minimo_fotos: body.number('minimo_fotos'),
    maximo_fotos: body.number('maximo_fotos'),
    maximo_arquivos: body.number('maximo_arquivos'),
    tamanho_maximo_mb: body.number('tamanho_maximo_mb'),
    tipos_permitidos: filterKnownFileTypes(body.list('tipos_permitidos')),
  };
  // Has to run on the merged result, because the checks compare members with each other. If a
  // request sends just a new valor_minimo, it is compared with the valor_maximo already present.
  validateQuestionSettings(question);
  return question;
}

/**
 * Goes through the known categories, not the request, so the result is in their order, without
 * duplicates or unknown keys. With A and B known in this order, a request for B, X, B, A gives A,
 * B.
 */
const filterKnownFileTypes = (keys: unknown[]) =>
  FILE_CATEGORY_OPTIONS.map(({ key }) => key).filter((key) => keys.includes(key));

/**
 * False for undefined and for fractions such as 2.5; both 1 and the highest value are accepted.
 */
const isIntegerUpTo = (value: number | undefined, highest: number): boolean =>
  Number.isInteger(value) && Number(value) >= 1 && Number(value) <= highest;

/**
 * Throws at the first setting that doesn't fit and names its field for the client.
 */
function validateQuestionSettings(question: QuestionMembers): void {
  const {
    tipo_pergunta_codigo: type,
    valor_minimo,
    valor_maximo,
    minimo_fotos = 0,
    maximo_fotos = 0,
  } = question;
  const { kind } = questionTypeTraits(type);
  if (kind === 'rating') {
    // Whichever setting of the rating is wrong, the error is reported at nota_maxima, with the
    // message of the check.
    const check = validateNotaConfig(question);
    if (!check.valid) throw refusedValue(check.message, 'nota_maxima');
  }
  // Compares with null rather than by truthiness, as 0 is a real limit. Equal limits pass, and one
  // limit alone is enough: 5 to 5 is accepted, 6 to 5 refused.
  if (kind === 'number' && valor_minimo != null && valor_maximo != null && valor_minimo > valor_maximo) {
    throw refusedValue('O valor mínimo não pode ser maior que o máximo.', 'valor_minimo');
  }
  // Questions of other types can demand photos too, through exige_foto. A maximum of 0 skips the
  // comparison, so a minimum of 2 passes with 0 but is refused with 1.
  if ((type === 'FOTO' || question.exige_foto) && maximo_fotos !== 0 && minimo_fotos > maximo_fotos) {
    throw refusedValue('O mínimo de fotos não pode ser maior que o máximo.', 'minimo_fotos');
  }
  // Everything below concerns file questions alone, so a check for other types has to stand above
  // this line.
  if (type !== 'ARQUIVO') return;
  if (!isIntegerUpTo(question.maximo_arquivos, MAX_FILES)) {
    throw refusedValue(`Permita de 1 a ${MAX_FILES} arquivos.`, 'maximo_arquivos');
  }
  if (!isIntegerUpTo(question.tamanho_maximo_mb, MAX_FILE_SIZE_MB)) {
    throw refusedValue(`O tamanho máximo vai de 1 a ${MAX_FILE_SIZE_MB} MB.`, 'tamanho_maximo_mb');
  }
  // Also reached if the request named categories but none of them is known, as those were filtered
  // out before.
  if (!question.tipos_permitidos?.length) {
    throw refusedValue('Permita pelo menos um tipo de arquivo.', 'tipos_permitidos');
  }
}
