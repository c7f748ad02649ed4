/*
 * Offers the figures of the dashboard and of the reports as read-only routes. Each handler passes
 * the caller or the caller's Portal on to a function that does the calculation, and wraps the
 * result in data. No route takes a Portal from its path, so the Portal is the one the caller is
 * signed in to.
 */
import { hasPermission } from '../../access';
import { dashboardSummary } from '../../governance/figures/dashboard';
import { operationalSummary } from '../../governance/figures/operational';
import {
  evidenceFigures,
  executiveSummary,
  formFigures,
  targetFigures,
  teamFigures,
  userFigures,
} from '../../governance/figures/views';
import type { Api } from '../../http/api';

export function addFigureRoutes(api: Api): void {
  const { data, clock } = api.service;
  const mayRead = hasPermission('BI_VISUALIZAR');

  // The dashboard has a permission of its own. Its summary gets the whole caller, since some cards
  // depend on what that user may see.
  api.guarded('GET /dashboard/resumo', hasPermission('DASHBOARD_VISUALIZAR'), (caller) => ({
    data: dashboardSummary(data, caller, clock.now()),
  }));

  // The current time is passed in because the daily series ends today if the query gives no dates.
  api.guarded('GET /bi/operacional/resumo', mayRead, (caller, { query }) => ({
    data: operationalSummary(data, caller, query, clock.now()),
  }));

  api.guarded('GET /bi/resumo-executivo', mayRead, ({ portal }, { query }) => ({
    data: executiveSummary(portal, query),
  }));
  api.guarded('GET /bi/equipes', mayRead, ({ portal }, { query }) => ({ data: teamFigures(portal, query) }));
  api.guarded('GET /bi/alvos', mayRead, ({ portal }, { query }) => ({ data: targetFigures(portal, query) }));
  api.guarded('GET /bi/formularios', mayRead, ({ portal }, { query }) => ({
    data: formFigures(portal, query),
  }));
  api.guarded('GET /bi/usuarios-produtividade', mayRead, ({ portal }, { query }) => ({
    data: userFigures(data, portal, query),
  }));
  api.guarded('GET /bi/evidencias', mayRead, ({ portal }, { query }) => ({
    data: evidenceFigures(portal, query),
  }));
}
