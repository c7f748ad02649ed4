/** Checks the conditions of automation actions against an execution, and describes them for its timeline. */
import type { AutomationConditionOutcome } from '../../../../src/client/records/automation';
import { answerHasContent } from '../../../../src/form/answers';
import { formatAnswer } from '../../../../src/form/answerTexts';
import type { AutomationCondition } from '../../../../src/form/authoring/automationRecords';
import { answerValueFieldOf } from '../../../../src/form/questionTypes';
import type { AnswerPayload, ExecutionRecord } from '../../../../src/form/records/executionRecords';
import { type FormQuestion, parseFormSnapshot } from '../../../../src/form/records/formRecords';
import { evaluateRulesForAnswers } from '../../../../src/form/rules/evaluation';
import { computeScoreSummary } from '../../../../src/form/scores/scoring';
import { answerTo, frozenQuestions } from '../filling/answers';

type Value = string | number | boolean | string[];

const fold = (text: Value) => (typeof text === 'string' ? text.trim().toLocaleLowerCase('pt-BR') : text);
const among = (held: Value) => (id: string) => Array.isArray(held) && held.includes(id);

const OPERATORS: Partial<Record<string, { words: string; holds(held: Value, wanted: Value): boolean }>> = {
  EQ: { words: '=', holds: (held, wanted) => fold(held) === fold(wanted) },
  NE: { words: '≠', holds: (held, wanted) => fold(held) !== fold(wanted) },
  LT: { words: '<', holds: (held, wanted) => held < wanted },
  LTE: { words: '≤', holds: (held, wanted) => held <= wanted },
  GT: { words: '>', holds: (held, wanted) => held > wanted },
  GTE: { words: '≥', holds: (held, wanted) => held >= wanted },
  CONTAINS: { words: 'contém', holds: (held, wanted) => String(fold(held)).includes(String(fold(wanted))) },
  NOT_CONTAINS: {
    words: 'não contém',
    holds: (held, wanted) => !String(fold(held)).includes(String(fold(wanted))),
  },
  CONTAINS_ANY: { words: 'contém', holds: (held, wanted) => [wanted].flat().map(String).some(among(held)) },
  CONTAINS_ALL: {
    words: 'contém todas',
    holds: (held, wanted) => [wanted].flat().map(String).every(among(held)),
  },
  CONTAINS_NONE: {
    words: 'não contém',
    holds: (held, wanted) => ![wanted].flat().map(String).some(among(held)),
  },
};

export function conditionHolds(record: ExecutionRecord, condition: AutomationCondition | undefined): boolean {
  if (!condition) return true;
  const operator = OPERATORS[condition.operador];
  const [held, wanted] = [heldValue(record, condition), wantedValue(condition)];
  return operator !== undefined && held !== null && wanted !== null && operator.holds(held, wanted);
}

/** Null if the question doesn't exist any more, is hidden by a rule or has no answer. */
function heldValue(record: ExecutionRecord, { fonte, pergunta_id }: AutomationCondition): Value | null {
  const form = parseFormSnapshot(record.formulario_snapshot);
  if (fonte === 'PONTUACAO_FINAL') return computeScoreSummary(form, record.respostas).pontuacao_obtida;
  const question = frozenQuestions(record.formulario_snapshot).find(({ id }) => id === pergunta_id);
  const answer = question && answerTo(record, question.id);
  if (!answer) return null;
  const answers = new Map(record.respostas.map((given) => [given.pergunta_id, given]));
  if (!evaluateRulesForAnswers(form, answers).applicableQuestionIds.has(question.id)) return null;
  return contentOf(question, answer);
}

function contentOf(question: FormQuestion, answer: AnswerPayload): Value | null {
  const field = answerValueFieldOf(question);
  const value = (field && answer[field]) ?? null;
  if (!field || !answerHasContent(question, { pergunta_id: question.id, [field]: value })) return null;
  return field === 'valor_hora' ? String(value).slice(0, 5) : value;
}

const wantedValue = (condition: AutomationCondition): Value | null =>
  condition.valor_numero ??
  condition.valor_texto ??
  condition.valor_booleano ??
  condition.valor_data ??
  condition.valor_hora?.slice(0, 5) ??
  condition.opcao_id ??
  condition.opcao_ids ??
  null;

export function toldCondition(
  record: ExecutionRecord,
  condition: AutomationCondition | undefined,
): AutomationConditionOutcome | null {
  if (!condition) return null;
  const question = frozenQuestions(record.formulario_snapshot).find(({ id }) => id === condition.pergunta_id);
  const { opcao_id: _option, opcao_ids: _options, pergunta_id: _question, ...told } = condition;
  return {
    ...told,
    descricao: conditionText(question, condition),
    pergunta_titulo: question?.titulo ?? null,
    valor_observado: heldValue(record, condition),
  };
}

export const operatorText = ({ operador }: AutomationCondition) => OPERATORS[operador]?.words ?? '';

/** Without a question, the condition is about the final score. */
export function conditionText(question: FormQuestion | undefined, condition: AutomationCondition): string {
  const subject = question ? `Resposta “${question.titulo}”` : 'Pontuação final';
  const wanted = question ? formatAnswer(question, condition) : String(condition.valor_numero ?? '');
  return `${subject} ${operatorText(condition)} ${wanted}`;
}
