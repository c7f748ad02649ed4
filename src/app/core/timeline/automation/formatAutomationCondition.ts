/*
 * Puts an automation's condition into a short text such as “Piso ≠ Não”. A ready description has
 * priority, then comes the final score, then the comparison of an answer. The result is empty when
 * a part needed for the text is missing, and callers rely on that to leave out the whole
 * condition.
 */
import type { AutomationConditionOutcome } from '../../../../client/records/automation';
import { questionTypeTraits } from '../../../../form/questionTypes';

/**
 * `Partial` makes the type admit that an operator may be missing here; its code is then shown
 * instead.
 */
const OPERATORS: Partial<Record<string, string>> = {
  EQ: '=',
  NE: '≠',
  LT: '<',
  LTE: '≤',
  GT: '>',
  GTE: '≥',
  CONTAINS: 'contém',
  NOT_CONTAINS: 'não contém',
};

/** Describes the condition that triggered an automation; empty if it is unknown. */
export function formatAutomationCondition(condition: AutomationConditionOutcome | null): string {
  if (!condition) return '';
  const { descricao, fonte, operador, pergunta_titulo, valor_numero } = condition;
  // removes the word "Resposta", as the sentence around it already refers to an answer
  if (descricao) return descricao.replace(/^resposta\s+/i, '');
  if (fonte === 'PONTUACAO_FINAL') return `Pontuação final ${operador} ${valor_numero ?? ''}`.trim();
  if (fonte !== 'RESPOSTA' || !pergunta_titulo) return '';
  const value = formatComparedValue(condition);
  // Without a value, the comparison is dropped as a whole. The number 0 is kept, as it arrives
  // here as the non-empty text “0”.
  return value && `${pergunta_titulo} ${OPERATORS[operador] ?? operador} ${value}`.trim();
}

function formatComparedValue(condition: AutomationConditionOutcome): string {
  const { pergunta_tipo, valor_booleano, valor_observado, opcao_titulo, opcoes_observadas } = condition;
  if (questionTypeTraits(pergunta_tipo ?? '').valueField === 'valor_booleano') {
    // `??` skips only null and undefined, so a `false` in `valor_booleano` is used and isn't
    // replaced by the observed value.
    return (valor_booleano ?? valor_observado) === true ? 'Sim' : 'Não';
  }
  const { valor_texto, valor_numero, valor_data, valor_hora } = condition;
  // The first value that isn't null or undefined wins. An empty list of options counts as a value:
  // it is joined to an empty string, and the fields after it are ignored.
  const value =
    opcao_titulo ??
    opcoes_observadas?.map(({ titulo }) => titulo).join(', ') ??
    valor_observado ??
    valor_texto ??
    valor_numero ??
    valor_data ??
    valor_hora;
  return String(value ?? '');
}
