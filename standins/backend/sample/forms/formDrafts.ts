/**
 * The sample forms as their authors would describe them. Rules name questions and sections by `key`;
 * `examples` and `usual` are what people answer.
 */
import type {
  FormQuestion,
  GeolocationMode,
  QuestionTypeCode,
  RuleAction,
  RuleOperator,
} from '../../../../src/form/records/formRecords';

export interface RuleDraft {
  /** The words of an option, or a comparison with the number given. */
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
  /** From the lowest to the highest number; for a date, in days from the visit. */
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
