/*
 * Provides the schemas of process graphs and of a form's links to processes, which
 * minimizeResponse finds by route to reduce those responses.
 */
import { flowGraph, formProcessLinks, processRevisionGraph } from '../../../src/form/records/processRecords';
import type { ResponseSchemas } from './minimizeResponse';

export const processResponses: ResponseSchemas = {
  'GET /formularios/:id/dependencias': formProcessLinks,
  'GET /formularios/:id/processo-automacoes': flowGraph,
  'GET /processos/:id/grafo': processRevisionGraph,
  'GET /processos/:id/revisoes/:revisaoId/grafo': processRevisionGraph,
};
