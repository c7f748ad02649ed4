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
import { formatQuestionWithSection } from '../../builderItems';
import type { AutomationActionDraft, AutomationReferences, ConditionDraft } from './actionDraft';

interface Comparison {
  /** Operator labels by code, in the order of the menu. */
  operators: Record<string, string>;
  /** Error text for a condition without a value. */
  missing: string;
  hasValue: (condition: ConditionDraft, question?: FormQuestion) => boolean;
  formatValue: (condition: ConditionDraft, question?: FormQuestion) => string;
}

const EQUALITY_LABELS = { EQ: 'é', NE: 'não é' };
const DATE_OPERATOR_LABELS = { EQ: 'igual', LT: 'anterior', GT: 'posterior' };

const isActiveOption = (question: FormQuestion | undefined, id: string) =>
  question !== undefined && findActiveOption(question, id) !== undefined;

/** Includes inactive options, so that old conditions stay readable. */
const getOptionNames = (question: FormQuestion | undefined, ids: string[]) =>
  (question?.options ?? []).filter(({ id }) => ids.includes(id)).map(({ descricao }) => descricao);

/** Operators and values for each kind of answer. The keys are the fields that hold an answer's value. */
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
    formatValue: ({ valor_numero }) => formatNumberPtBr(valor_numero),
  },
  valor_texto: {
    operators: { EQ: 'igual', NE: 'diferente', CONTAINS: 'contém' },
    missing: 'Informe o valor.',
    hasValue: ({ valor_texto = '' }) => valor_texto.trim() !== '',
    formatValue: ({ valor_texto = '' }) => `“${valor_texto}”`,
  },
  valor_booleano: {
    operators: EQUALITY_LABELS,
    missing: 'Selecione o valor.',
    hasValue: ({ valor_booleano }) => valor_booleano !== undefined,
    formatValue: ({ valor_booleano }) => (valor_booleano ? 'Sim' : 'Não'),
  },
  valor_data: {
    operators: DATE_OPERATOR_LABELS,
    missing: 'Informe a data.',
    hasValue: ({ valor_data }) => Boolean(valor_data),
    formatValue: ({ valor_data }) => isoDateToBr(valor_data),
  },
  valor_hora: {
    operators: DATE_OPERATOR_LABELS,
    missing: 'Informe a hora.',
    hasValue: ({ valor_hora }) => Boolean(valor_hora),
    formatValue: ({ valor_hora = '' }) => valor_hora,
  },
  opcao_id: {
    operators: EQUALITY_LABELS,
    missing: 'Selecione a opção.',
    hasValue: ({ opcao_id = '' }, question) => isActiveOption(question, opcao_id),
    formatValue: ({ opcao_id = '' }, question) =>
      `“${getOptionNames(question, [opcao_id])[0] ?? 'Opção indisponível'}”`,
  },
  opcao_ids: {
    operators: {
      CONTAINS_ANY: 'contém qualquer uma',
      CONTAINS_ALL: 'contém todas',
      CONTAINS_NONE: 'não contém nenhuma',
    },
    missing: 'Selecione ao menos uma opção.',
    hasValue: ({ opcao_ids = [] }, question) =>
      opcao_ids.length > 0 && opcao_ids.every((id) => isActiveOption(question, id)),
    formatValue: ({ opcao_ids = [] }, question) =>
      getOptionNames(question, opcao_ids).join(', ') || 'Opções não selecionadas',
  },
};

/** Returns the field that holds the compared value, or null while the user hasn't selected what to compare. */
export function getConditionValueField({ fonte, pergunta_tipo }: ConditionDraft): AnswerValueField | null {
  return fonte === 'PONTUACAO_FINAL' ? 'valor_numero' : questionTypeTraits(pergunta_tipo ?? '').valueField;
}

export function getOperatorLabels(condition: ConditionDraft): Record<string, string> {
  const field = getConditionValueField(condition);
  return field ? COMPARISONS[field].operators : {};
}

/** Returns active questions whose answers can be compared, even if their section is inactive. */
export const listComparableQuestions = (
  sections: readonly FormSection[],
): AutomationReferences['questions'] =>
  sections.flatMap((section) =>
    section.questions
      .filter((question) => isActiveItem(question) && answerValueFieldOf(question))
      .map((question) => ({
        question,
        label: formatQuestionWithSection(section, question),
      })),
  );

/** Ignores a question whose answers now have another kind of value, as operator and value would no longer fit. */
export function findConditionQuestion(
  condition: ConditionDraft,
  questions: AutomationReferences['questions'],
): FormQuestion | undefined {
  const field = getConditionValueField(condition);
  return questions.find(
    ({ question }) => question.id === condition.pergunta_id && answerValueFieldOf(question) === field,
  )?.question;
}

/** Whether the condition checks a question or option that was deleted, switched off or changed since. */
export function isConditionOutdated(condition: ConditionDraft, questions: AutomationReferences['questions']) {
  const { fonte, opcao_id = [], opcao_ids = [] } = condition;
  // types that only a newer server knows have no value field
  if (fonte !== 'RESPOSTA' || !getConditionValueField(condition)) return false;
  const question = findConditionQuestion(condition, questions);
  return !question || [opcao_id, opcao_ids].flat().some((id) => id && !isActiveOption(question, id));
}

export function validateCondition(
  condition: ConditionDraft,
  questions: AutomationReferences['questions'],
): FieldErrors {
  const { fonte, operador = '' } = condition;
  if (!fonte) return { fonte: 'Selecione a fonte.' };
  const question = findConditionQuestion(condition, questions);
  const field = getConditionValueField(condition);
  if (!field || (fonte === 'RESPOSTA' && !question)) return { pergunta: 'Selecione a pergunta.' };
  const { operators, missing, hasValue } = COMPARISONS[field];
  return {
    ...(!Object.hasOwn(operators, operador) && { operador: 'Selecione o operador.' }),
    ...(!hasValue(condition, question) && { valor: missing }),
  };
}

export function formatCondition(
  { runs, condicao = {} }: AutomationActionDraft,
  questions: AutomationReferences['questions'],
) {
  if (!runs) return 'Selecione quando executar';
  if (runs === 'SEMPRE') return 'Sempre executar';
  const { fonte, operador } = condicao;
  const field = getConditionValueField(condicao);
  if (!field || !operador || condicao[field] === undefined) return 'Complete a condição';
  const { operators, formatValue } = COMPARISONS[field];
  const question = findConditionQuestion(condicao, questions);
  const subject =
    fonte === 'PONTUACAO_FINAL' ? 'Pontuação final' : `Se “${question?.titulo ?? 'Pergunta indisponível'}”`;
  // old conditions may have an operator that is no longer offered
  const comparison = operators[operador] ?? 'não contém';
  return `${subject} ${comparison}${field === 'opcao_ids' ? ':' : ''} ${formatValue(condicao, question)}`;
}
