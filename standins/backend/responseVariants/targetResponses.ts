/*
 * Matches the routes for targets, their attachments, classifications and import with the client's
 * schemas. minimizeResponse merges the entries into its table, from which a request's method and
 * route pattern select one.
 */
import {
  classification,
  geocodingResponse,
  responsibleCandidate,
  targetAttachment,
  targetAttachmentLimits,
  targetEvent,
  targetFilterOptions,
  targetRecord,
} from '../../../src/client/records/target';
import { targetImportPreview } from '../../../src/client/records/targetImport';
import { list } from '../../../src/text/data/schema';
import type { ResponseSchemas } from './minimizeResponse';

/**
 * A target has the same schema in the list, the export and the answers to POST and PUT, so its id
 * leads to the same choice in each of them.
 */
export const targetResponses: ResponseSchemas = {
  'GET /alvos': list(targetRecord),
  'POST /alvos': targetRecord,
  'GET /alvos/:id': targetRecord,
  'PUT /alvos/:id': targetRecord,
  'GET /alvos/:id/timeline': list(targetEvent),
  'GET /alvos/:id/anexos': list(targetAttachment),
  'POST /alvos/:id/anexos': targetAttachment,
  'GET /alvos/:id/anexos/limites': targetAttachmentLimits,
  'GET /alvos/exportacao': list(targetRecord),
  'GET /alvos/filter-options': targetFilterOptions,
  'GET /alvos/responsaveis': list(responsibleCandidate),
  'POST /alvos/geocodificacao': geocodingResponse,
  'POST /alvos/importacao/preview': targetImportPreview,
  'GET /alvos/classificacoes': list(classification),
  'POST /alvos/classificacoes': classification,
  'PUT /alvos/classificacoes/:id': classification,
};
