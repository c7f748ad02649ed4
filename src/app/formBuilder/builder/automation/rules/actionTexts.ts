/*
 * Turns an action into the Portuguese texts of the editor: labels for its choices and a short
 * summary, line by line. The summary starts with the effect and the condition, and an action that
 * creates an execution adds its assignee, options and schedule. Helpers return an empty text for
 * what doesn't apply, and summariseAction drops those lines at the end. Drafts may be incomplete,
 * so a missing choice becomes a prompt, while some codes without a text are shown as they are.
 */
import type {
  AutomationActionKind,
  AutomationSchedule,
  PeriodUnit,
} from '../../../../../form/authoring/automationRecords';
import { countText } from '../../../../../text/numbers';
import { phrase } from '../../../../../text/words/agreement';
import type { PortalWords } from '../../../../core/vocabulary/portalWords';
import { assigneeRuleSummaries } from '../../../assigneeRules';
import { type AutomationActionDraft, type AutomationReferences, isClassificationAction } from './actionDraft';
import { formatCondition } from './conditions';
import { codeAndName } from './convergence';

/**
 * Built on each call because the nouns depend on the portal's vocabulary. The Record type makes
 * the compiler demand a text when a kind of action is added.
 */
export const actionTypeLabels = ({
  execution,
  classification,
  target,
}: PortalWords): Record<AutomationActionKind, string> => ({
  CRIAR_EXECUCAO: `Criar ${execution}`,
  ASSOCIAR_CLASSIFICACAO: `Associar ${classification}`,
  DESASSOCIAR_CLASSIFICACAO: `Desassociar ${classification}`,
  ATIVAR_ALVO: `Ativar ${target}`,
  INATIVAR_ALVO: `Inativar ${target}`,
});

/** Returns the code itself if it has no text, as a newer server may send unknown codes. */
const labelOrCode = (code: string, texts: Partial<Record<string, string>>) => texts[code] ?? code;

export const actionTypeLabel = ({ tipo }: AutomationActionDraft, words: PortalWords): string =>
  tipo ? labelOrCode(tipo, actionTypeLabels(words)) : 'Nova ação';

export const SCHEDULE_LABELS: Record<AutomationSchedule, string> = {
  DATA_ATUAL: 'Na data atual',
  APOS_PERIODO: 'Após um período',
  DEFINIR_FINALIZACAO: 'Definir na finalização',
};

export const PERIOD_UNIT_LABELS: Record<PeriodUnit, string> = {
  DIAS: 'dias',
  DIAS_UTEIS: 'dias úteis',
};
/**
 * Typed like the plural labels, so a new unit can't be added to one table and forgotten in the
 * other.
 */
const SINGULAR_UNIT_LABELS: typeof PERIOD_UNIT_LABELS = { DIAS: 'dia', DIAS_UTEIS: 'dia útil' };

export function summariseAction(
  action: AutomationActionDraft,
  references: AutomationReferences,
  words: PortalWords,
): string[] {
  const lines = [
    describeActionEffect(action, references, words),
    formatCondition(action, references.questions),
  ];
  if (action.tipo === 'CRIAR_EXECUCAO') lines.push(...summariseNewExecution(action, references, words));
  // Removes the empty texts, so callers get only lines worth showing, still in order.
  return lines.filter(Boolean);
}

function describeActionEffect(
  action: AutomationActionDraft,
  { options }: AutomationReferences,
  words: PortalWords,
): string {
  const { form, classification, target } = words;
  if (action.tipo === 'CRIAR_EXECUCAO') {
    // Finds nothing both when no form is chosen and when the chosen one is no longer offered.
    // Either way the summary asks for a form.
    const destination = options.formularios.find(({ id }) => id === action.formulario_destino_id);
    return destination ? codeAndName(destination) : `Selecione ${phrase('a', form)} destino`;
  }
  if (isClassificationAction(action)) {
    const chosen = options.classificacoes.find(({ id }) => id === action.classificacao_id);
    return chosen?.nome ?? `Selecione ${phrase('a', classification)}`;
  }
  if (action.tipo === 'ATIVAR_ALVO') return `Ativa ${phrase('a', target)}`;
  // An action without a type has no effect to describe, and its empty text is filtered out by
  // summariseAction.
  return action.tipo === 'INATIVAR_ALVO' ? `Inativa ${phrase('a', target)}` : '';
}

function summariseNewExecution(
  action: AutomationActionDraft,
  references: AutomationReferences,
  words: PortalWords,
): string[] {
  const { execution } = words;
  return [
    formatAssignee(action, references, words),
    action.aguardar_convergencia ? 'Aguarda tarefas relacionadas' : '',
    action.retornar_tarefa_anterior ? 'Retorno / nova rodada' : '',
    action.anexar_pdf_origem ? `Anexa PDF ${phrase('da', execution)} de origem` : '',
    formatSchedule(action),
  ];
}

function formatAssignee(
  action: AutomationActionDraft,
  { options }: AutomationReferences,
  words: PortalWords,
): string {
  const { designado_regra: rule, designado_usuario_id: personId } = action;
  if (!rule) return 'Selecione o Designado da nova execução';
  // Widened to string keys so that a rule without a summary gives undefined, and the line falls
  // back to the rule's code.
  const known: Partial<Record<string, { brief: string }>> = assigneeRuleSummaries(words);
  if (rule !== 'USUARIO_ESPECIFICO') return `Designado: ${known[rule]?.brief ?? rule}`;
  const person = options.usuarios.find(({ id }) => id === personId);
  // The label from the current options comes first, then the name stored with the action, which
  // still identifies someone who is missing from the options. Without an id the stored name is
  // ignored, as it could belong to an earlier choice.
  const name = personId && (person?.identificacao_label || action.designado_usuario_nome);
  return `Designado: ${name || 'Usuário indisponível'}`;
}

function formatSchedule(action: AutomationActionDraft): string {
  const { programacao_modo, programacao_quantidade: count, programacao_unidade: unit } = action;
  switch (programacao_modo) {
    case 'APOS_PERIODO':
      // Only missing parts are caught here: a count of 0 is still formatted, as rejecting it is up
      // to the validation.
      if (count === undefined || !unit) return 'Complete a programação';
      // Passes both forms of the unit, so 3 with DIAS_UTEIS hands over “dia útil” and “dias úteis”
      // along with the number. A unit without a text appears as its code in both.
      return `Programação: ${countText(count, labelOrCode(unit, SINGULAR_UNIT_LABELS), labelOrCode(unit, PERIOD_UNIT_LABELS))} após`;
    case 'DEFINIR_FINALIZACAO':
      return 'Programação: definida na finalização';
    // Covers DATA_ATUAL and also a draft whose schedule was never set.
    default:
      return 'Programação: na data atual';
  }
}
