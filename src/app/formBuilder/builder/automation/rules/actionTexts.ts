/** Texts that summarise an automatic action. */
import type {
  AutomationActionKind,
  AutomationSchedule,
  PeriodUnit,
} from '../../../../../form/authoring/automationRecords';
import { countText } from '../../../../../text/numbers';
import { phrase } from '../../../../../text/words/agreement';
import type { PortalWords } from '../../../../core/vocabulary/portalWords';
import { designationTexts } from '../../../designations';
import { type ActionDraft, isAboutClassification, type References } from './actionDraft';
import { conditionText } from './conditions';
import { codeAndName } from './convergence';

export const kindTexts = ({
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

/** Falls back to the code, as a newer server may send unknown ones. */
const textFor = (code: string, texts: Partial<Record<string, string>>) => texts[code] ?? code;

export const kindText = ({ tipo }: ActionDraft, words: PortalWords): string =>
  tipo ? textFor(tipo, kindTexts(words)) : 'Nova ação';

export const SCHEDULE_TEXTS: Record<AutomationSchedule, string> = {
  DATA_ATUAL: 'Na data atual',
  APOS_PERIODO: 'Após um período',
  DEFINIR_FINALIZACAO: 'Definir na finalização',
};

export const UNIT_TEXTS: Record<PeriodUnit, string> = {
  DIAS: 'dias',
  DIAS_UTEIS: 'dias úteis',
};
const SINGLE_UNITS: typeof UNIT_TEXTS = { DIAS: 'dia', DIAS_UTEIS: 'dia útil' };

export function actionLines(action: ActionDraft, references: References, words: PortalWords): string[] {
  const lines = [subjectText(action, references, words), conditionText(action, references.questions)];
  if (action.tipo === 'CRIAR_EXECUCAO') lines.push(...newExecutionLines(action, references, words));
  return lines.filter(Boolean);
}

function subjectText(action: ActionDraft, { options }: References, words: PortalWords): string {
  const { form, classification, target } = words;
  if (action.tipo === 'CRIAR_EXECUCAO') {
    const destination = options.formularios.find(({ id }) => id === action.formulario_destino_id);
    return destination ? codeAndName(destination) : `Selecione ${phrase('a', form)} destino`;
  }
  if (isAboutClassification(action)) {
    const chosen = options.classificacoes.find(({ id }) => id === action.classificacao_id);
    return chosen?.nome ?? `Selecione ${phrase('a', classification)}`;
  }
  if (action.tipo === 'ATIVAR_ALVO') return `Ativa ${phrase('a', target)}`;
  return action.tipo === 'INATIVAR_ALVO' ? `Inativa ${phrase('a', target)}` : '';
}

function newExecutionLines(action: ActionDraft, references: References, words: PortalWords): string[] {
  const { execution } = words;
  return [
    designationText(action, references, words),
    action.aguardar_convergencia ? 'Aguarda tarefas relacionadas' : '',
    action.retornar_tarefa_anterior ? 'Retorno / nova rodada' : '',
    action.anexar_pdf_origem ? `Anexa PDF ${phrase('da', execution)} de origem` : '',
    scheduleText(action),
  ];
}

function designationText(action: ActionDraft, { options }: References, words: PortalWords): string {
  const { designado_regra: rule, designado_usuario_id: personId } = action;
  if (!rule) return 'Selecione o Designado da nova execução';
  const known: Partial<Record<string, { brief: string }>> = designationTexts(words);
  if (rule !== 'USUARIO_ESPECIFICO') return `Designado: ${known[rule]?.brief ?? rule}`;
  const person = options.usuarios.find(({ id }) => id === personId);
  const name = personId && (person?.identificacao_label || action.designado_usuario_nome);
  return `Designado: ${name || 'Usuário indisponível'}`;
}

function scheduleText(action: ActionDraft): string {
  const { programacao_modo, programacao_quantidade: count, programacao_unidade: unit } = action;
  switch (programacao_modo) {
    case 'APOS_PERIODO':
      if (count === undefined || !unit) return 'Complete a programação';
      return `Programação: ${countText(count, textFor(unit, SINGLE_UNITS), textFor(unit, UNIT_TEXTS))} após`;
    case 'DEFINIR_FINALIZACAO':
      return 'Programação: definida na finalização';
    default:
      return 'Programação: na data atual';
  }
}
