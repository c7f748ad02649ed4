/** Content of new and copied sections and questions, as it is sent to the server. */
import {
  nextOrder,
  type OptionRequestBody,
  type QuestionRequestBody,
  type SectionRequestBody,
  toOptionRequestBody,
  toQuestionRequestBody,
  toSectionRequestBody,
} from '../../../../form/authoring/structure';
import { questionTypeTraits } from '../../../../form/questionTypes';
import type { FormQuestion, FormSection } from '../../../../form/records/formRecords';
import type { QuestionTypeChoice } from '../../questionTypes/questionTypeGroups';
import { assertNotDeleted } from '../builderItems';
import { withDistinctSortOrders } from './partOrder';

/**
 * The fields that a new question must state. NewQuestion may leave out the others.
 */
type RequiredQuestionValues = Pick<QuestionRequestBody, 'tipo_pergunta_id' | 'titulo' | 'ordem'>;

export interface NewQuestion {
  values: RequiredQuestionValues & Partial<QuestionRequestBody>;
  /**
   * Kept apart from `values`, as each option is sent in a request of its own once the question has
   * an id.
   */
  options: { values: OptionRequestBody }[];
}

export interface NewSection {
  values: SectionRequestBody;
  questions: NewQuestion[];
}

/**
 * Copying a copy adds the suffix again: “Dados (cópia)” becomes “Dados (cópia) (cópia)”.
 */
const addCopySuffix = (name: string) => `${name} (cópia)`;

/**
 * The number in the name is the count of sections plus one, so a form with two sections gets “Nova
 * seção 3”. The position comes from `nextOrder` instead.
 */
export const buildEmptySection = (sections: readonly FormSection[]): NewSection => ({
  values: {
    nome: `Nova seção ${sections.length + 1}`,
    descricao: null,
    ordem: nextOrder(sections),
    peso: 0,
    ativa: true,
    nova_pagina: false,
  },
  questions: [],
});

/**
 * The values of the chosen type are spread last, so they replace the defaults before them. A type
 * whose answer is stored in `valor_booleano` starts with the options “Sim” at position 1 and “Não”
 * at 2; other types start with none.
 */
export const buildEmptyQuestion = (
  section: FormSection,
  { type, values }: QuestionTypeChoice,
): NewQuestion => ({
  values: {
    tipo_pergunta_id: type.id,
    titulo: 'Nova pergunta',
    descricao: null,
    ordem: nextOrder(section.questions),
    obrigatoria: false,
    permite_observacao: false,
    pontua: false,
    peso: 0,
    nota_maxima: null,
    classificacao_descricao_minima: null,
    classificacao_descricao_maxima: null,
    exige_foto: false,
    minimo_fotos: 0,
    maximo_fotos: 0,
    valor_padrao: null,
    ativa: true,
    ...values,
  },
  options:
    questionTypeTraits(type.codigo).valueField === 'valor_booleano'
      ? ['Sim', 'Não'].map((descricao, index) => ({
          values: { descricao, ordem: index + 1, pontuacao: 0, ativa: true },
        }))
      : [],
});

/** Copies a question with its options, but not its rules and illustration. */
const copyQuestionContent = (question: FormQuestion): NewQuestion => ({
  values: toQuestionRequestBody(question),
  options: withDistinctSortOrders(question.options).map((option) => ({
    values: toOptionRequestBody(option),
  })),
});

export function buildQuestionCopy({ questions }: FormSection, id: string): NewQuestion {
  const { values, options } = copyQuestionContent(
    assertNotDeleted(questions.find((question) => question.id === id)),
  );
  // The new title and position must follow the spread, or the original's would replace them.
  return {
    values: { ...values, titulo: addCopySuffix(values.titulo), ordem: nextOrder(questions) },
    options,
  };
}

/**
 * Only the section's name gets the suffix; its questions keep their titles. Questions that share a
 * position get distinct ones, so that the copy has a definite order.
 */
export function buildSectionCopy(sections: readonly FormSection[], id: string): NewSection {
  const section = assertNotDeleted(sections.find((other) => other.id === id));
  return {
    values: {
      ...toSectionRequestBody(section),
      nome: addCopySuffix(section.nome),
      ordem: nextOrder(sections),
    },
    questions: withDistinctSortOrders(section.questions).map(copyQuestionContent),
  };
}
