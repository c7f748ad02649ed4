/** The form that is open in the builder, and the values that are sent to create, save or copy its parts. */
import { DEFAULT_FILE_CATEGORIES } from '../fileChecks';
import { compareByOrderThenId } from '../filling/pages';
import { answerKindOf } from '../questionTypes';
import type { FormOption, FormQuestion, FormRule, FormSection } from '../records/formRecords';
import { notaInputRules } from '../scores/ratings';
import type { FormRecord, QuestionTypeRecord } from './records';

export interface FormBuilderData {
  form: FormRecord;
  /** Sections, questions and options are in display order, rules in order of creation. */
  sections: FormSection[];
  /** Question types that can be added to the form. */
  types: QuestionTypeRecord[];
}

export type SectionRequestBody = Pick<
  FormSection,
  'nome' | 'descricao' | 'ordem' | 'peso' | 'ativa' | 'nova_pagina'
>;

export type OptionRequestBody = Pick<FormOption, 'descricao' | 'ordem' | 'pontuacao' | 'ativa'>;

export type RuleValues = Pick<
  FormRule,
  | 'nome'
  | 'descricao'
  | 'tipo_condicao'
  | 'opcao_origem_id'
  | 'operador_comparacao'
  | 'valor_comparacao'
  | 'tipo_acao'
  | 'pergunta_destino_id'
  | 'secao_destino_id'
  | 'ativa'
>;

export const sortSectionsByOrder = (sections: readonly FormSection[]): FormSection[] =>
  sections.toSorted(compareByOrderThenId).map((section) => ({
    ...section,
    questions: section.questions.toSorted(compareByOrderThenId).map((question) => ({
      ...question,
      options: question.options.toSorted(compareByOrderThenId),
    })),
  }));

/** Returns the `ordem` of an item that is added after its siblings. */
export const nextOrder = (siblings: readonly { ordem: number }[]) =>
  siblings.reduce((highest, { ordem }) => Math.max(highest, ordem), 0) + 1;

export const toSectionRequestBody = ({
  nome,
  descricao,
  ordem,
  peso,
  ativa,
  nova_pagina,
}: FormSection): SectionRequestBody => ({ nome, descricao, ordem, peso, ativa, nova_pagina });

export const toOptionRequestBody = ({
  descricao,
  ordem,
  pontuacao,
  ativa,
}: FormOption): OptionRequestBody => ({
  descricao,
  ordem,
  pontuacao: pontuacao ?? 0,
  ativa,
});

/** Also returns settings that the question's present type ignores, so that saving doesn't lose them. */
export function toQuestionRequestBody(question: FormQuestion) {
  const { mode, allowDecimal, decimalPlaces } = notaInputRules(question);
  return {
    tipo_pergunta_id: question.tipo_pergunta_id,
    titulo: question.titulo,
    descricao: question.descricao,
    ordem: question.ordem,
    obrigatoria: question.obrigatoria,
    permite_observacao: question.permite_observacao,
    pontua: question.pontua,
    peso: question.peso,
    nota_maxima: question.nota_maxima,
    ...(answerKindOf(question) === 'rating' && {
      nota_modo_entrada: mode,
      nota_permite_decimal: allowDecimal,
      nota_casas_decimais: decimalPlaces,
    }),
    classificacao_descricao_minima: question.classificacao_descricao_minima,
    classificacao_descricao_maxima: question.classificacao_descricao_maxima,
    exige_foto: question.exige_foto,
    minimo_fotos: question.minimo_fotos,
    maximo_fotos: question.maximo_fotos,
    valor_padrao: question.valor_padrao,
    exibir_no_pdf: question.exibir_no_pdf,
    permite_negativo: question.permite_negativo ?? false,
    permite_zero: question.permite_zero,
    valor_minimo: question.valor_minimo,
    valor_maximo: question.valor_maximo,
    maximo_arquivos: question.maximo_arquivos,
    tamanho_maximo_mb: question.tamanho_maximo_mb,
    tipos_permitidos: question.tipos_permitidos ?? [...DEFAULT_FILE_CATEGORIES],
    ativa: question.ativa,
  };
}

export type QuestionRequestBody = ReturnType<typeof toQuestionRequestBody>;
