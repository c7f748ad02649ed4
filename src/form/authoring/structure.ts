/** A form as a whole while it is built, and what is sent when one of its parts is made, saved or copied. */
import { DEFAULT_FILE_CATEGORIES } from '../fileChecks';
import { compareByOrderThenId } from '../filling/pages';
import { optionsOf, questionsOf, rulesOf } from '../formItems';
import type { FormOption, FormQuestion, FormRule, FormSection } from '../records/formRecords';
import { notaInputRules } from '../scores/ratings';
import type { FormRecord, QuestionTypeRecord } from './records';

export interface FormBuilderData {
  form: FormRecord;
  /** Sections, questions and options stand in the order in which they are shown, rules in that of their making. */
  sections: FormSection[];
  /** What can be added to the form. */
  types: QuestionTypeRecord[];
}

export type SectionValues = Pick<
  FormSection,
  'nome' | 'descricao' | 'ordem' | 'peso' | 'ativa' | 'nova_pagina'
>;

export type OptionValues = Pick<FormOption, 'descricao' | 'ordem' | 'pontuacao' | 'ativa'>;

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

export type QuestionValues = Omit<
  FormQuestion,
  | 'id'
  | 'id_original'
  | 'snapshot_id'
  | 'deleted_at'
  | 'tipo_pergunta_codigo'
  | 'tipo_codigo'
  | 'pergunta_peso'
  | 'imagem_ilustrativa_caminho'
  | 'aplicavel'
  | 'updated_at'
  | 'options'
  | 'rules'
  | 'opcoes'
  | 'regras'
>;

export function inShownOrder(sections: readonly FormSection[]): FormSection[] {
  return sections.toSorted(compareByOrderThenId).map((section) => ({
    ...section,
    questions: questionsOf(section)
      .toSorted(compareByOrderThenId)
      .map((question) => ({
        ...question,
        options: optionsOf(question).toSorted(compareByOrderThenId),
        rules: rulesOf(question),
      })),
  }));
}

/** For what is added after its siblings. */
export const nextOrder = (siblings: readonly { ordem: number }[]) =>
  siblings.reduce((highest, { ordem }) => Math.max(highest, ordem), 0) + 1;

export const sectionValues = ({
  nome,
  descricao,
  ordem,
  peso,
  ativa,
  nova_pagina,
}: FormSection): SectionValues => ({ nome, descricao, ordem, peso, ativa, nova_pagina });

export const optionValues = ({ descricao, ordem, pontuacao, ativa }: FormOption): OptionValues => ({
  descricao,
  ordem,
  pontuacao,
  ativa,
});

/** All that a question of any type holds: what belongs to other types travels along and is kept. */
export function questionValues(question: FormQuestion): QuestionValues {
  const { mode, allowDecimal, decimalPlaces } = notaInputRules(question);
  return {
    tipo_pergunta_id: question.tipo_pergunta_id,
    titulo: question.titulo,
    descricao: question.descricao ?? null,
    ordem: question.ordem,
    obrigatoria: question.obrigatoria,
    permite_observacao: question.permite_observacao,
    pontua: question.pontua,
    peso: question.peso,
    nota_maxima: question.nota_maxima ?? null,
    ...(question.tipo_pergunta_codigo === 'NOTA' && {
      nota_modo_entrada: mode,
      nota_permite_decimal: allowDecimal,
      nota_casas_decimais: decimalPlaces,
    }),
    classificacao_descricao_minima: question.classificacao_descricao_minima ?? null,
    classificacao_descricao_maxima: question.classificacao_descricao_maxima ?? null,
    exige_foto: question.exige_foto ?? false,
    minimo_fotos: question.minimo_fotos ?? 0,
    maximo_fotos: question.maximo_fotos ?? 0,
    valor_padrao: question.valor_padrao ?? null,
    exibir_no_pdf: question.exibir_no_pdf ?? true,
    permite_negativo: question.permite_negativo ?? false,
    permite_zero: question.permite_zero ?? true,
    valor_minimo: question.valor_minimo ?? null,
    valor_maximo: question.valor_maximo ?? null,
    maximo_arquivos: question.maximo_arquivos ?? 1,
    tamanho_maximo_mb: question.tamanho_maximo_mb ?? 10,
    tipos_permitidos: question.tipos_permitidos ?? [...DEFAULT_FILE_CATEGORIES],
    ativa: question.ativa,
  };
}
