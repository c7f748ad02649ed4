import type { AutomationActionKind } from '../authoring/automationRecords';

const LABELS: Record<Exclude<AutomationActionKind, 'CRIAR_EXECUCAO'>, string> = {
  ATIVAR_ALVO: 'Ativar Alvo',
  INATIVAR_ALVO: 'Inativar Alvo',
  ASSOCIAR_CLASSIFICACAO: 'Associar Classificação',
  DESASSOCIAR_CLASSIFICACAO: 'Desassociar Classificação',
};

/**
 * Uses the default word for targets, which screens replace by the Portal's own term. Unknown actions of newer servers
 * get a general label.
 */
export const targetActionLabel = (kind: string): string =>
  (LABELS as Partial<Record<string, string>>)[kind] ?? 'Ação no Alvo';
