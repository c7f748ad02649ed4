/*
 * Turns a rule into one readable line: title of the question, condition, action and destination.
 * Names are looked up by id at each call, so a renamed part shows its new name, and a deleted one
 * a fallback text.
 */
import { ruleActionLabel, ruleOperatorSign } from '../../../../form/authoring/ruleTexts';
import type { FormBuilderData } from '../../../../form/authoring/structure';
import type { FormQuestion, FormRule } from '../../../../form/records/formRecords';
import { findQuestion, findSection } from '../builderItems';

/** Example: Possui extintor? = Sim → Mostrar pergunta Validade */
export function ruleSummary(data: FormBuilderData, question: FormQuestion, rule: FormRule): string {
  const condition =
    rule.tipo_condicao === 'NUMERICO' ? numericConditionText(rule) : `= ${ruleOptionName(question, rule)}`;
  return `${question.titulo} ${condition} → ${ruleActionLabel(rule.tipo_acao)} ${ruleDestinationName(data, rule)}`;
}

/**
 * `GTE` with 2.5 gives `>= 2.5`. Only a missing value becomes 0.
 */
const numericConditionText = ({ operador_comparacao, valor_comparacao }: FormRule) =>
  `${operador_comparacao ? ruleOperatorSign(operador_comparacao) : '?'} ${valor_comparacao ?? 0}`;

const ruleOptionName = ({ options }: FormQuestion, { opcao_origem_id }: FormRule) =>
  options.find(({ id }) => id === opcao_origem_id)?.descricao ?? 'opção removida';

/**
 * A section id takes precedence; the question is looked up only without one.
 */
function ruleDestinationName(
  data: FormBuilderData,
  { secao_destino_id, pergunta_destino_id }: FormRule,
): string {
  return secao_destino_id
    ? (findSection(data, secao_destino_id)?.nome ?? 'seção removida')
    : (findQuestion(data, pergunta_destino_id ?? '')?.titulo ?? 'pergunta removida');
}
