/** Creates small forms for tests; `overrides` set what the test is about. */
import { parse } from '../text/data/schema';
import {
  type FormOption,
  type FormQuestion,
  type FormRule,
  type FormSection,
  type FormSnapshot,
  snapshotForm,
} from './records/formRecords';

/**
 * Label and id are the same text unless overridden. `ordem` is always 1 by default, so a test
 * about order must pass its own values.
 */
export function option(id: string, overrides: Partial<FormOption> = {}): FormOption {
  return { id, descricao: id, ordem: 1, pontuacao: 0, ativa: true, ...overrides };
}

/**
 * The schema turns the few members given here into a whole question. `overrides` are spread in
 * after `parse`, so they are not validated and replace whole members, lists included.
 */
export function question(id: string, overrides: Partial<FormQuestion> = {}): FormQuestion {
  const plain = { id, tipo_pergunta_codigo: 'TEXTO_CURTO', titulo: id, ordem: 1, peso: 1 };
  return { ...(parse(snapshotForm.question, plain) as FormQuestion), ...overrides };
}

/** Creates a rule that applies if the option "yes" of its question is chosen. */
export function rule(
  tipo_acao: FormRule['tipo_acao'],
  target: string,
  overrides: Partial<FormRule> = {},
): FormRule {
  // The suffix of the action decides which of the two target members gets `target`; the other
  // stays null. Two rules with the same action and target also get the same id.
  const isOnSection = tipo_acao.endsWith('_SECAO');
  return {
    id: `${tipo_acao}-${target}`,
    nome: null,
    descricao: null,
    tipo_condicao: 'OPCAO',
    opcao_origem_id: 'yes',
    operador_comparacao: null,
    valor_comparacao: null,
    tipo_acao,
    pergunta_destino_id: isOnSection ? null : target,
    secao_destino_id: isOnSection ? target : null,
    ativa: true,
    ...overrides,
  };
}

/** Creates a question with the options "yes" and "no", on which `rules` depend. */
export function choice(id: string, rules: FormRule[], overrides: Partial<FormQuestion> = {}): FormQuestion {
  // The id "yes" must match `opcao_origem_id` in `rule`, or the default rules would never apply.
  const options = [option('yes'), option('no')];
  return question(id, { tipo_pergunta_codigo: 'ESCOLHA_UNICA', options, rules, ...overrides });
}

/**
 * Questions stay in the order given.
 */
export function section(
  id: string,
  questions: FormQuestion[],
  overrides: Partial<FormSection> = {},
): FormSection {
  return {
    id,
    nome: id,
    descricao: null,
    ordem: 1,
    peso: 1,
    ativa: true,
    nova_pagina: false,
    questions,
    ...overrides,
  };
}

/**
 * Without arguments, the form has no sections.
 */
export function form(...secoes: FormSection[]): FormSnapshot {
  return {
    snapshot_schema_version: 1,
    formulario: { id: 'form', nome: 'form', geolocalizacao_modo: 'NAO_EXIGE', mostrar_pontuacao: true },
    secoes,
  };
}
