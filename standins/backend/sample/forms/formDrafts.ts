/**
 * Short descriptions of the sample forms. Rules refer to questions and sections by `key`; `examples` and `usual` are
 * sample answers.
 */
import type {
  FormQuestion,
  GeolocationMode,
  QuestionTypeCode,
  RuleAction,
  RuleOperator,
} from '../../../../src/form/records/formRecords';

export interface RuleDraft {
  /** Text of an option, or a comparison with the number that is answered. */
  when: string | [RuleOperator, number];
  action: RuleAction;
  target: string;
}

export type Range = [lowest: number, highest: number];

export interface QuestionDraft extends Omit<Partial<FormQuestion>, 'options' | 'rules'> {
  tipo_pergunta_codigo: QuestionTypeCode;
  titulo: string;
  key?: string;
  options?: [descricao: string, pontuacao: number][];
  rules?: RuleDraft[];
  examples?: string[];
  /** Range of sample answers. For dates: days from the execution. */
  usual?: Range;
  illustrated?: boolean;
}

export interface SectionDraft {
  nome: string;
  key?: string;
  peso?: number;
  nova_pagina?: boolean;
  questions: QuestionDraft[];
}

export interface FormDraft {
  codigo: string;
  nome: string;
  descricao?: string;
  categoria: string;
  ativo?: boolean;
  geolocalizacao_modo?: GeolocationMode;
  exige_revisao_superior?: boolean;
  sections: SectionDraft[];
}
