import { ruleActionLabel, ruleOperatorSign } from '../../../../../../form/authoring/ruleTexts';
import type { FormBuilderData, RuleValues } from '../../../../../../form/authoring/structure';
import { answerValueFieldOf } from '../../../../../../form/questionTypes';
import type { FormQuestion, FormRule } from '../../../../../../form/records/formRecords';
import { isSectionRule } from '../../../../../../form/rules/conditions';
import { groupBy } from '../../../../../../text/data/groupBy';
import { formatNumberPtBr } from '../../../../../../text/numbers';
import type { FieldOption } from '../../../../../core/widgets/forms/described/formFields';
import { formatQuestionWithSection } from '../../../builderItems';

export const hasNumericAnswer = (source: FormQuestion) => answerValueFieldOf(source) === 'valor_numero';

export const toRuleValues = (rule: FormRule): RuleValues => ({
  nome: rule.nome,
  descricao: rule.descricao,
  tipo_condicao: rule.tipo_condicao,
  opcao_origem_id: rule.opcao_origem_id,
  operador_comparacao: rule.operador_comparacao,
  valor_comparacao: rule.valor_comparacao,
  tipo_acao: rule.tipo_acao,
  pergunta_destino_id: rule.pergunta_destino_id,
  secao_destino_id: rule.secao_destino_id,
  ativa: rule.ativa,
});

export const buildEmptyRule = (source: FormQuestion): RuleValues => ({
  nome: null,
  descricao: null,
  tipo_condicao: hasNumericAnswer(source) ? 'NUMERICO' : 'OPCAO',
  opcao_origem_id: null,
  operador_comparacao: 'GTE',
  valor_comparacao: null,
  tipo_acao: 'MOSTRAR_PERGUNTA',
  pergunta_destino_id: null,
  secao_destino_id: null,
  ativa: true,
});

type FormSections = Pick<FormBuilderData, 'sections'>;
type RuleEffect = Pick<RuleValues, 'tipo_acao'>;

/** Returns the questions or sections that the rule can affect. A repeated title follows the name of its section. */
export function listRuleDestinations(
  { sections }: FormSections,
  source: FormQuestion,
  rule: RuleEffect,
): FieldOption[] {
  if (isSectionRule(rule)) return sections.map(({ id, nome }) => ({ value: id, label: nome }));
  const questions = sections.flatMap((section) => section.questions);
  const byTitle = groupBy(questions, ({ titulo }) => titulo);
  const isRepeated = (titulo: string) => (byTitle.get(titulo) ?? []).length > 1;
  return sections.flatMap((section) =>
    section.questions
      .filter(({ id }) => id !== source.id)
      .map((question) => ({
        value: question.id,
        label: isRepeated(question.titulo) ? formatQuestionWithSection(section, question) : question.titulo,
      })),
  );
}

export const getRuleDestinationId = (rule: RuleValues) =>
  isSectionRule(rule) ? rule.secao_destino_id : rule.pergunta_destino_id;

export const toRuleDestinationFields = (rule: RuleEffect, id: string | null) => ({
  pergunta_destino_id: isSectionRule(rule) ? null : id,
  secao_destino_id: isSectionRule(rule) ? id : null,
});

/** Whether the rule has a condition and a destination, and neither has been deleted since. */
export function isRuleComplete(form: FormSections, source: FormQuestion, rule: RuleValues): boolean {
  const hasCondition =
    rule.tipo_condicao === 'NUMERICO'
      ? rule.operador_comparacao !== null && rule.valor_comparacao !== null
      : source.options.some(({ id }) => id === rule.opcao_origem_id);
  return (
    hasCondition &&
    listRuleDestinations(form, source, rule).some(({ value }) => value === getRuleDestinationId(rule))
  );
}

/** Clears the fields that only other types of condition or destination use. */
export function buildRuleRequest(rule: RuleValues): RuleValues {
  const isNumeric = rule.tipo_condicao === 'NUMERICO';
  return {
    ...rule,
    ...toRuleDestinationFields(rule, getRuleDestinationId(rule)),
    nome: rule.nome?.trim() || null,
    descricao: rule.descricao?.trim() || null,
    opcao_origem_id: isNumeric ? null : rule.opcao_origem_id,
    operador_comparacao: isNumeric ? rule.operador_comparacao : null,
    valor_comparacao: isNumeric ? rule.valor_comparacao : null,
  };
}

/** Example: Se "Sim" → Mostrar pergunta: Validade */
export function ruleSummary(form: FormSections, source: FormQuestion, rule: RuleValues): string {
  const option = source.options.find(({ id }) => id === rule.opcao_origem_id);
  const condition =
    rule.tipo_condicao === 'NUMERICO'
      ? `valor ${ruleOperatorSign(rule.operador_comparacao ?? 'EQ')} ${formatNumberPtBr(rule.valor_comparacao ?? 0)}`
      : `"${option?.descricao ?? 'Opção'}"`;
  const destination = listRuleDestinations(form, source, rule).find(
    ({ value }) => value === getRuleDestinationId(rule),
  );
  return `Se ${condition} → ${ruleActionLabel(rule.tipo_acao)}: ${destination?.label ?? 'Destino'}`;
}
