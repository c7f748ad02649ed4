/*
 * Gives the schemas for responses used in planning executions: targets, forms and executors to
 * choose from, manual and batch planning, and import. minimizeResponse merges them into its table
 * by route.
 */
import { executionImportPreview } from '../../../src/client/records/executionImport';
import { targetChoice, targetChoicePageFilters } from '../../../src/client/records/targetChoice';
import { executionSummary } from '../../../src/form/records/executionRecords';
import {
  batchCancelResult,
  batchPreview,
  batchResult,
  executorChoice,
  executorChoices,
  formChoice,
  scopeOffer,
  targetName,
} from '../../../src/form/records/planningRecords';
import { list, record, withAliases } from '../../../src/text/data/schema';
import type { ResponseSchemas } from './minimizeResponse';

/**
 * The list comes after the spread, so it replaces an `items` among the filter members. Its alias
 * lets a reduced page send the list as `alvos`.
 */
const targetPage = record({
  ...targetChoicePageFilters.members,
  items: withAliases(list(targetChoice), 'alvos'),
});

/**
 * Executors are offered in two forms: `/execucoes/executores-disponiveis` answers with a plain
 * list, but the routes for a target and for batches with `executorChoices`.
 */
export const planningResponses: ResponseSchemas = {
  'GET /alvos/lookup': list(targetName),
  'POST /alvos/por-ids': list(targetChoice),
  'GET /execucoes': list(executionSummary),
  'GET /execucoes/escopo-inicial': scopeOffer,
  'POST /execucoes/cancelar-em-lote': batchCancelResult,
  'POST /execucoes/importacao/preview': executionImportPreview,
  'GET /execucoes/executores-disponiveis': list(executorChoice),
  'GET /execucoes/alvos/:id/executores-disponiveis': executorChoices,
  'GET /execucoes/edicao/formularios-disponiveis': list(formChoice),
  'GET /execucoes/criacao-manual/formularios-disponiveis': list(formChoice),
  'GET /execucoes/criacao-manual/alvos-disponiveis': targetPage,
  'GET /execucoes/lotes/formularios-disponiveis': list(formChoice),
  'GET /execucoes/lotes/alvos-disponiveis': targetPage,
  'GET /execucoes/lotes/executores-disponiveis': executorChoices,
  'POST /execucoes/lotes/preview': batchPreview,
  'POST /execucoes/lotes': batchResult,
};
