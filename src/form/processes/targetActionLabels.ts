import type { AutomationActionKind } from '../authoring/automationRecords';

/** In the product's words. What a screen makes of them is its own matter. */
export const TARGET_ACTION_LABELS: Record<Exclude<AutomationActionKind, 'CRIAR_EXECUCAO'>, string> = {
  ATIVAR_ALVO: 'Ativar Alvo',
  INATIVAR_ALVO: 'Inativar Alvo',
  ASSOCIAR_CLASSIFICACAO: 'Associar Classificação',
  DESASSOCIAR_CLASSIFICACAO: 'Desassociar Classificação',
};
