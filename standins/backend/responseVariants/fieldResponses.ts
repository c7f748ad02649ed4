/*
 * Assigns the client's schemas to the routes for filling in executions: the worker's routine,
 * structure, answers, media and upload sessions. minimizeResponse merges this map with those of
 * the other areas, and omitOptionalMembers walks the schema that matches a route to reduce the
 * response.
 */
import {
  executionAnswer,
  executionRecord,
  executionStructure,
  mediaItem,
  reviewRoutineRow,
  routineRow,
  routineScopes,
} from '../../../src/form/records/executionRecords';
import { answerPreparation, scheduleProposal } from '../../../src/form/records/fillingRecords';
import { uploadSession } from '../../../src/form/records/uploadRecords';
import { removedExecution } from '../../../src/form/records/workPackageRecords';
import { list } from '../../../src/text/data/schema';
import type { ResponseSchemas } from './minimizeResponse';

/**
 * transformResponse looks up the method and the route's pattern, so a key needs the parameter
 * names of the registered route; with `:execucaoId` for `:id` it would match nothing and the
 * response would stay complete.
 */
export const fieldResponses: ResponseSchemas = {
  'GET /execucoes/minha-rotina/escopos': routineScopes,
  'GET /execucoes/minha-rotina': list(routineRow),
  'GET /execucoes/minha-rotina/revisoes': list(reviewRoutineRow),
  'GET /execucoes/:id': executionRecord,
  'GET /execucoes/:id/estrutura': executionStructure,
  'GET /execucoes/:id/respostas': list(executionAnswer),
  'GET /execucoes/:id/respostas/offline-preparacao': answerPreparation,
  'POST /execucoes/:id/respostas': executionAnswer,
  'PUT /execucoes/:id/respostas/:respostaId': executionAnswer,
  'GET /execucoes/:id/programacoes-automaticas': list(scheduleProposal),
  'POST /execucoes/:id/finalizar': executionStructure,
  'GET /execucoes/:id/midias': list(mediaItem),
  'POST /midias/upload': mediaItem,
  'POST /execucoes/:id/midias-offline/sessoes': uploadSession,
  'GET /execucoes/:id/midias-offline/sessoes/:sessionId': uploadSession,
  'PUT /execucoes/:id/midias-offline/sessoes/:sessionId/chunks': uploadSession,
  'GET /execucoes/:id/sincronizacao-local/diagnostico': removedExecution,
};
