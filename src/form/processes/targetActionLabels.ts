import type { AutomationActionKind } from '../authoring/automationRecords';

const LABELS: Record<Exclude<AutomationActionKind, 'CRIAR_EXECUCAO'>, string> = {
  ATIVAR_ALVO: 'Ativar Alvo',
  INATIVAR_ALVO: 'Inativar Alvo',
  ASSOCIAR_CLASSIFICACAO: 'Associar Classificação',
  DESASSOCIAR_CLASSIFICACAO: 'Desassociar Classificação',
};

/** In the product's words: what a screen makes of them is its own matter. A newer server may know more actions. */
export const targetActionLabel = (kind: string): string =>
  (LABELS as Partial<Record<string, string>>)[kind] ?? 'Ação no Alvo';
