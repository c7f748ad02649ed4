/** Conditions of automatic actions, which check the score or an answer. */
import { findActiveOption, isActiveItem } from '../../../../../form/formItems';
import {
  type AnswerValueField,
  answerValueFieldOf,
  questionTypeTraits,
} from '../../../../../form/questionTypes';
import type { FormQuestion, FormSection } from '../../../../../form/records/formRecords';
import { formatNumberPtBr } from '../../../../../text/numbers';
import { isoDateToBr } from '../../../../../text/time/dates';
import type { FieldErrors } from '../../../../core/widgets/forms/focusFormField';
import type { ActionDraft, ConditionDraft, References } from './actionDraft';

interface Comparison {
  /** Operator labels by code, in the order of the menu. */
  operators: Record<string, string>;
  /** Error text for a condition without a value. */
  missing: string;
  hasValue: (condition: ConditionDraft, question?: FormQuestion) => boolean;
  valueText: (condition: ConditionDraft, question?: FormQuestion) => string;
}

const IS_OR_NOT = { EQ: 'é', NE: 'não é' };
const MOMENTS = { EQ: 'igual', LT: 'anterior', GT: 'posterior' };

const isOffered = (question: FormQuestion | undefined, id: string) =>
  question !== undefined && findActiveOption(question, id) !== undefined;

/** Includes inactive options, so that old conditions stay readable. */
const optionNames = (question: FormQuestion | undefined, ids: string[]) =>
  (question?.options ?? []).filter(({ id }) => ids.includes(id)).map(({ descricao }) => descricao);

/** Keys are the fields that hold the value, both in answers and in conditions. */
const COMPARISONS: Record<AnswerValueField, Comparison> = {
  valor_numero: {
    operators: {
      EQ: 'igual a',
      NE: 'diferente de',
      LT: 'menor que',
      LTE: 'menor ou igual a',
      GT: 'maior que',
      GTE: 'maior ou igual a',
    },
    missing: 'Informe o valor.',
    hasValue: ({ valor_numero }) => Number.isFinite(valor_numero),
    valueText: ({ valor_numero }) => formatNumberPtBr(valor_numero),
  },
  valor_texto: {
    operators: { EQ: 'igual', NE: 'diferente', CONTAINS: 'contém' },
    missing: 'Informe o valor.',
    hasValue: ({ valor_texto = '' }) => valor_texto.trim() !== '',
    valueText: ({ valor_texto = '' }) => `“${valor_texto}”`,
  },
  valor_booleano: {
    operators: IS_OR_NOT,
    missing: 'Selecione o valor.',
    hasValue: ({ valor_booleano }) => valor_booleano !== undefined,
    valueText: ({ valor_booleano }) => (valor_booleano ? 'Sim' : 'Não'),
  },
  valor_data: {
    operators: MOMENTS,
    missing: 'Informe a data.',
    hasValue: ({ valor_data }) => Boolean(valor_data),
    valueText: ({ valor_data }) => isoDateToBr(valor_data),
  },
  valor_hora: {
    operators: MOMENTS,
    missing: 'Informe a hora.',
    hasValue: ({ valor_hora }) => Boolean(valor_hora),
    valueText: ({ valor_hora = '' }) => valor_hora,
  },
  opcao_id: {
    operators: IS_OR_NOT,
    missing: 'Selecione a opção.',
    hasValue: ({ opcao_id = '' }, question) => isOffered(question, opcao_id),
    valueText: ({ opcao_id = '' }, question) =>
      `“${optionNames(question, [opcao_id])[0] ?? 'Opção indisponível'}”`,
  },
  opcao_ids: {
    operators: {
      CONTAINS_ANY: 'contém qualquer uma',
      CONTAINS_ALL: 'contém todas',
      CONTAINS_NONE: 'não contém nenhuma',
    },
    missing: 'Selecione ao menos uma opção.',
    hasValue: ({ opcao_ids = [] }, question) =>
      opcao_ids.length > 0 && opcao_ids.every((id) => isOffered(question, id)),
    valueText: ({ opcao_ids = [] }, question) =>
      optionNames(question, opcao_ids).join(', ') || 'Opções não selecionadas',
  },
};

/** Returns the field that holds the value, or null while nothing to compare is selected. */
export function comparedField({ fonte, pergunta_tipo }: ConditionDraft): AnswerValueField | null {
  return fonte === 'PONTUACAO_FINAL' ? 'valor_numero' : questionTypeTraits(pergunta_tipo ?? '').valueField;
}

export function operatorsOf(condition: ConditionDraft): Record<string, string> {
  const field = comparedField(condition);
  return field ? COMPARISONS[field].operators : {};
}

/** Returns active questions whose answers can be compared, even if their section is inactive. */
export const comparableQuestions = (sections: readonly FormSection[]): References['questions'] =>
  sections.flatMap((section) =>
    section.questions
      .filter((question) => isActiveItem(question) && answerValueFieldOf(question))
      .map((question) => ({
        question,
        label: [section.nome, question.titulo].filter(Boolean).join(' — '),
      })),
  );

/** Ignores a question whose type has changed: the operator and value would no longer fit. */
export function questionAsked(
  { pergunta_id, pergunta_tipo }: ConditionDraft,
  questions: References['questions'],
): FormQuestion | undefined {
  return questions.find(
    ({ question }) => question.id === pergunta_id && question.tipo_pergunta_codigo === pergunta_tipo,
  )?.question;
}

export function conditionErrors(condition: ConditionDraft, questions: References['questions']): FieldErrors {
  const { fonte, operador = '' } = condition;
  if (!fonte) return { fonte: 'Selecione a fonte.' };
  const question = questionAsked(condition, questions);
  const field = comparedField(condition);
  if (!field || (fonte === 'RESPOSTA' && !question)) return { pergunta: 'Selecione a pergunta.' };
  const { operators, missing, hasValue } = COMPARISONS[field];
  return {
    ...(!Object.hasOwn(operators, operador) && { operador: 'Selecione o operador.' }),
    ...(!hasValue(condition, question) && { valor: missing }),
  };
}

export function conditionText({ runs, condicao = {} }: ActionDraft, questions: References['questions']) {
  if (!runs) return 'Selecione quando executar';
  if (runs === 'SEMPRE') return 'Sempre executar';
  const { fonte, operador } = condicao;
  const field = comparedField(condicao);
  if (!field || !operador || condicao[field] === undefined) return 'Complete a condição';
  const { operators, valueText } = COMPARISONS[field];
  const question = questionAsked(condicao, questions);
  const subject =
    fonte === 'PONTUACAO_FINAL' ? 'Pontuação final' : `Se “${question?.titulo ?? 'Pergunta indisponível'}”`;
  // old conditions may have an operator that is no longer offered
  const comparison = operators[operador] ?? 'não contém';
  return `${subject} ${comparison}${field === 'opcao_ids' ? ':' : ''} ${valueText(condicao, question)}`;
}
