/*
 * Connects the routes for timelines, reviews and review reasons with their response schemas, which
 * minimizeResponse merges into its table and picks by route.
 */
import { executionEvent } from '../../../src/client/records/executionEvents';
import { executionStructure, mediaItem } from '../../../src/form/records/executionRecords';
import {
  eligibleReviewer,
  reviewListRow,
  reviewReason,
  reviewRecord,
} from '../../../src/form/records/reviewRecords';
import { list, orNull } from '../../../src/text/data/schema';
import type { ResponseSchemas } from './minimizeResponse';

/**
 * An execution may have no review, so its `/revisao` accepts null, whereas a review opened by its
 * own id is a plain `reviewRecord`.
 */
export const resultResponses: ResponseSchemas = {
  'GET /execucoes/:id/timeline': list(executionEvent),
  'GET /execucoes/:id/revisao': orNull(reviewRecord),
  'GET /execucoes/revisoes': list(reviewListRow),
  'GET /execucoes/revisoes/:id': reviewRecord,
  'GET /execucoes/revisoes/:id/estrutura': executionStructure,
  'GET /execucoes/revisoes/:id/midias': list(mediaItem),
  'GET /execucoes/revisoes/:id/timeline': list(executionEvent),
  'GET /execucoes/revisoes/:id/revisores-disponiveis': list(eligibleReviewer),
  'GET /revisao-motivos': list(reviewReason),
  'POST /revisao-motivos': reviewReason,
  'PUT /revisao-motivos/:id': reviewReason,
};
