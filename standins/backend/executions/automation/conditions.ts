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
import { findAnswer, listQuestions } from '../filling/answers';

type Value = string | number | boolean | string[];

/**
 * Makes “ Sim ” equal to “sim”. Numbers, booleans and lists pass through unchanged.
 */
const ignoreCase = (text: Value) =>
  typeof text === 'string' ? text.trim().toLocaleLowerCase('pt-BR') : text;
/**
 * A held value that isn't a list includes nothing, so CONTAINS_ANY then fails and CONTAINS_NONE
 * holds.
 */
const isIncludedIn = (held: Value) => (id: string) => Array.isArray(held) && held.includes(id);

/**
 * Keyed by the condition's operador. An operator without an entry makes the condition unmet and
 * has an empty label. Comparing with < or > also works for times, as text in the form 09:30 sorts
 * by time of day.
 */
const OPERATORS: Partial<Record<string, { words: string; holds(held: Value, wanted: Value): boolean }>> = {
  EQ: { words: '=', holds: (held, wanted) => ignoreCase(held) === ignoreCase(wanted) },
  NE: { words: '≠', holds: (held, wanted) => ignoreCase(held) !== ignoreCase(wanted) },
  LT: { words: '<', holds: (held, wanted) => held < wanted },
  LTE: { words: '≤', holds: (held, wanted) => held <= wanted },
  GT: { words: '>', holds: (held, wanted) => held > wanted },
  GTE: { words: '≥', holds: (held, wanted) => held >= wanted },
  CONTAINS: {
    words: 'contém',
    // Both sides become text, so a number can be searched as well: 125 contains 25.
    holds: (held, wanted) => String(ignoreCase(held)).includes(String(ignoreCase(wanted))),
  },
  NOT_CONTAINS: {
    words: 'não contém',
    holds: (held, wanted) => !String(ignoreCase(held)).includes(String(ignoreCase(wanted))),
  },
  CONTAINS_ANY: {
    words: 'contém',
    // Wrapping and flattening lets the condition name a single option or a list of them.
    holds: (held, wanted) => [wanted].flat().map(String).some(isIncludedIn(held)),
  },
  CONTAINS_ALL: {
    words: 'contém todas',
    // Further selected options do no harm. With an empty list of wanted options this holds.
    holds: (held, wanted) => [wanted].flat().map(String).every(isIncludedIn(held)),
  },
  CONTAINS_NONE: {
    words: 'não contém',
    holds: (held, wanted) => ![wanted].flat().map(String).some(isIncludedIn(held)),
  },
};

/**
 * An action without a condition runs unconditionally.
 */
export function isConditionMet(record: ExecutionRecord, condition: AutomationCondition | undefined): boolean {
  if (!condition) return true;
  const operator = OPERATORS[condition.operador];
  const [held, wanted] = [getActualValue(record, condition), getExpectedValue(condition)];
  // A missing value on either side means unmet, even for negative operators: an unanswered
  // question doesn't satisfy NE or NOT_CONTAINS. The null checks are explicit because 0 and false
  // are proper values.
  return operator !== undefined && held !== null && wanted !== null && operator.holds(held, wanted);
}

/** Null if the question doesn't exist any more, is hidden by a rule or has no answer. */
function getActualValue(record: ExecutionRecord, { fonte, pergunta_id }: AutomationCondition): Value | null {
  const form = parseFormSnapshot(record.formulario_snapshot);
  // The score belongs to the whole execution, so no question is looked up.
  if (fonte === 'PONTUACAO_FINAL') return computeScoreSummary(form, record.respostas).pontuacao_obtida;
  const question = listQuestions(record.formulario_snapshot).find(({ id }) => id === pergunta_id);
  const answer = question && findAnswer(record, question.id);
  if (!answer) return null;
  // The rules get all answers, because whether this question applies can depend on the others.
  const answers = new Map(record.respostas.map((given) => [given.pergunta_id, given]));
  // An answer may still be stored for a question that a rule has since hidden; it must not trigger
  // anything.
  if (!evaluateRulesForAnswers(form, answers).applicableQuestionIds.has(question.id)) return null;
  return getAnswerValue(question, answer);
}

/**
 * Which member of the answer holds the value depends on the question's type. Using ?? keeps 0 and
 * false, which || would turn into null.
 */
function getAnswerValue(question: FormQuestion, answer: AnswerPayload): Value | null {
  const field = answerValueFieldOf(question);
  const value = (field && answer[field]) ?? null;
  if (!field || !answerHasContent(question, { pergunta_id: question.id, [field]: value })) return null;
  // Cuts 14:30:00 to 14:30. The expected time is cut in the same way, otherwise equal times would
  // differ by their seconds.
  return field === 'valor_hora' ? String(value).slice(0, 5) : value;
}

/**
 * The first member that is set wins. 0, false and an empty text count as set, since ?? passes over
 * only null and undefined.
 */
const getExpectedValue = (condition: AutomationCondition): Value | null =>
  condition.valor_numero ??
  condition.valor_texto ??
  condition.valor_booleano ??
  condition.valor_data ??
  condition.valor_hora?.slice(0, 5) ??
  condition.opcao_id ??
  condition.opcao_ids ??
  null;

export function buildConditionOutcome(
  record: ExecutionRecord,
  condition: AutomationCondition | undefined,
): AutomationConditionOutcome | null {
  if (!condition) return null;
  const question = listQuestions(record.formulario_snapshot).find(({ id }) => id === condition.pergunta_id);
  // Takes the ids out of what the timeline gets; the description and the question's title tell the
  // same in words.
  const { opcao_id: _option, opcao_ids: _options, pergunta_id: _question, ...told } = condition;
  return {
    ...told,
    descricao: describeCondition(question, condition),
    pergunta_titulo: question?.titulo ?? null,
    valor_observado: getActualValue(record, condition),
  };
}

export const operatorLabel = ({ operador }: AutomationCondition) => OPERATORS[operador]?.words ?? '';

/** Without a question, the condition is about the final score. */
export function describeCondition(
  question: FormQuestion | undefined,
  condition: AutomationCondition,
): string {
  const subject = question ? `Resposta “${question.titulo}”` : 'Pontuação final';
  // The condition keeps its wanted value in members named like those of an answer, so it can be
  // formatted as one. The result reads, for instance, “Resposta “Café 500 g (R$)” > 30”.
  const wanted = question ? formatAnswer(question, condition) : String(condition.valor_numero ?? '');
  return `${subject} ${operatorLabel(condition)} ${wanted}`;
}
