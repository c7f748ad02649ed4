/** An action while it is edited: whatever has not been chosen yet is absent. */
import type { AutomationOptions } from '../../../../../form/authoring/automationOptions';
import type { AutomationAction, AutomationCondition } from '../../../../../form/authoring/automationRecords';
import type { FormQuestion } from '../../../../../form/records/formRecords';

export type ConditionDraft = Partial<AutomationCondition>;

export interface ActionDraft extends Partial<Omit<AutomationAction, 'condicao'>> {
  id: string;
  ativa: boolean;
  /** Not sent: an action that always runs has no condition. */
  runs?: 'SEMPRE' | 'CONDICAO';
  condicao?: ConditionDraft;
}

/** What the actions of a form can refer to. */
export interface References {
  form: { id: string; codigo: string; nome: string };
  /** Those that a condition can ask about, with their sections. */
  questions: { question: FormQuestion; label: string }[];
  options: AutomationOptions;
}

export const draftOf = (action: AutomationAction): ActionDraft => ({
  ...action,
  runs: action.condicao ? 'CONDICAO' : 'SEMPRE',
});

export const isAboutClassification = ({ tipo }: ActionDraft) =>
  tipo === 'ASSOCIAR_CLASSIFICACAO' || tipo === 'DESASSOCIAR_CLASSIFICACAO';

/** Another kind asks for other things. When it runs, and whether at all, stays. */
export const withKind = (
  { id, ativa, runs, condicao }: ActionDraft,
  tipo: ActionDraft['tipo'],
): ActionDraft => ({
  id,
  ativa,
  runs,
  condicao,
  tipo,
});

export const withSchedule = (
  action: ActionDraft,
  programacao_modo: ActionDraft['programacao_modo'],
): ActionDraft => ({
  ...action,
  programacao_modo,
  programacao_quantidade: programacao_modo === 'APOS_PERIODO' ? 1 : undefined,
  programacao_unidade: programacao_modo === 'APOS_PERIODO' ? 'DIAS' : undefined,
});

export const withCondition = (action: ActionDraft, runs: ActionDraft['runs']): ActionDraft => ({
  ...action,
  runs,
  condicao: runs === 'CONDICAO' ? {} : undefined,
});
