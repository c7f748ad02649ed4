/*
 * Builds the Portuguese title, confirmation and result counts for creating a batch, using the
 * portal's configurable words.
 */
import type { BatchResult } from '../../../../form/records/planningRecords';
import { countText } from '../../../../text/numbers';
import { inflect, phrase } from '../../../../text/words/agreement';
import type { PortalWords } from '../../../core/vocabulary/portalWords';

export const getBatchCreationTitle = ({ Executions }: PortalWords) => `Criar ${Executions} em Lote`;

export function formatCreationConfirmation(
  count: number,
  { execution, Target, Targets }: PortalWords,
): string {
  const records = countText(count, `registro de ${execution}`, `registros de ${execution}`);
  // Verb, article and participle all depend on the number, so exactly 1 gets a sentence of its
  // own. Any other count, including 0, takes the plural.
  return count === 1
    ? `Será criado ${records} para ${phrase('a', Target)} ${inflect('apta selecionada', Target)}.`
    : `Serão criados ${records} para ${phrase('as', Targets)} ${inflect('aptas selecionadas', Targets)}.`;
}

/** Such as "18 registros de chamado criados" and "2 falhas". */
export function formatCreatedAndFailedCounts(
  { total_criados, total_falhas }: BatchResult,
  { execution }: PortalWords,
) {
  // A tuple rather than one text, so callers can place both parts separately. Created comes first,
  // failed second.
  return [
    countText(total_criados, `registro de ${execution} criado`, `registros de ${execution} criados`),
    countText(total_falhas, 'falha', 'falhas'),
  ] as const;
}
