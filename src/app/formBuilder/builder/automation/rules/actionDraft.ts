/** An automatic action while it is edited: fields that aren't filled yet are undefined. */
import type { AutomationOptions } from '../../../../../form/authoring/automationOptions';
import type { AutomationAction, AutomationCondition } from '../../../../../form/authoring/automationRecords';
import type { FormQuestion } from '../../../../../form/records/formRecords';

export type ConditionDraft = Partial<AutomationCondition>;

export interface AutomationActionDraft extends Partial<Omit<AutomationAction, 'condicao'>> {
  id: string;
  ativa: boolean;
  /** Whether the action always runs or under a condition. Not sent, as the server derives this from `condicao`. */
  runs?: 'SEMPRE' | 'CONDICAO';
  condicao?: ConditionDraft;
}

/** Records that the actions of a form can refer to. */
export interface AutomationReferences {
  form: { id: string; codigo: string; nome: string };
  /** Questions that a condition can check, labelled with their sections. */
  questions: { question: FormQuestion; label: string }[];
  options: AutomationOptions;
}

export const toAutomationActionDraft = (action: AutomationAction): AutomationActionDraft => ({
  ...action,
  runs: action.condicao ? 'CONDICAO' : 'SEMPRE',
});

export const isClassificationAction = ({ tipo }: AutomationActionDraft) =>
  tipo === 'ASSOCIAR_CLASSIFICACAO' || tipo === 'DESASSOCIAR_CLASSIFICACAO';

/** Changes the type of an action. Only its condition and whether it is active are kept. */
export const changeActionType = (
  { id, ativa, runs, condicao }: AutomationActionDraft,
  tipo: AutomationActionDraft['tipo'],
): AutomationActionDraft => ({
  id,
  ativa,
  runs,
  condicao,
  tipo,
});

export const changeActionSchedule = (
  action: AutomationActionDraft,
  programacao_modo: AutomationActionDraft['programacao_modo'],
): AutomationActionDraft => ({
  ...action,
  programacao_modo,
  programacao_quantidade: programacao_modo === 'APOS_PERIODO' ? 1 : undefined,
  programacao_unidade: programacao_modo === 'APOS_PERIODO' ? 'DIAS' : undefined,
});

export const changeActionRunMode = (
  action: AutomationActionDraft,
  runs: AutomationActionDraft['runs'],
): AutomationActionDraft => ({
  ...action,
  runs,
  condicao: runs === 'CONDICAO' ? {} : undefined,
});
