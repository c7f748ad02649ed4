/*
 * Turns the automation fields of a stage into one of three display texts.
 */
import type { FlowStage } from '../../../form/records/processRecords';

/**
 * The active flag is tested first, so it wins even if there is no id.
 */
export function formatAutomationStatus({ automacao_ativa, automacao_id }: FlowStage): string {
  if (automacao_ativa) return 'Ativa';
  return automacao_id ? 'Inativa' : 'Sem automação configurada';
}
