/*
 * Covers the dashboard, BI figures, audit events and security policies with the schemas for
 * reducing their responses. minimizeResponse spreads the map into its table, where the route of a
 * request picks one entry.
 */
import { auditEvent } from '../../../src/client/records/audit';
import { dashboardSummary } from '../../../src/client/records/figures/dashboard';
import { operationalSummary } from '../../../src/client/records/figures/operational';
import {
  evidenceFigures,
  executiveSummary,
  formFigures,
  targetFigures,
  teamFigures,
  userFigures,
} from '../../../src/client/records/figures/views';
import {
  changedPlatformPolicy,
  platformPolicy,
  policyImpact,
  portalPolicyState,
} from '../../../src/client/records/securityPolicy';
import { list } from '../../../src/text/data/schema';
import type { ResponseSchemas } from './minimizeResponse';

/**
 * Rows of figures without a string `id` are reduced, since omitOptionalMembers then falls back on
 * its default. Reading and changing a Portal's policy share one schema, while the platform's PUT
 * has its own, `changedPlatformPolicy`.
 */
export const governanceResponses: ResponseSchemas = {
  'GET /dashboard/resumo': dashboardSummary,
  'GET /bi/alvos': list(targetFigures),
  'GET /bi/equipes': list(teamFigures),
  'GET /bi/evidencias': list(evidenceFigures),
  'GET /bi/formularios': list(formFigures),
  'GET /bi/operacional/resumo': operationalSummary,
  'GET /bi/resumo-executivo': executiveSummary,
  'GET /bi/usuarios-produtividade': list(userFigures),
  'GET /auditoria/eventos': list(auditEvent),
  'GET /auditoria/eventos/:id': auditEvent,
  'GET /politicas-seguranca': portalPolicyState,
  'PUT /politicas-seguranca': portalPolicyState,
  'GET /plataforma/politicas-seguranca': platformPolicy,
  'PUT /plataforma/politicas-seguranca': changedPlatformPolicy,
  'POST /plataforma/politicas-seguranca/preview-impacto': policyImpact,
};
