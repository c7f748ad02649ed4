/*
 * Holds the filters of the operational dashboard and passes one set of query results to all its
 * sections. A change in the filter panel updates the state; once the dates are complete, the
 * filters reach useOperationalStatistics, whose results become formatted indicators and rows for
 * the panels. The summary feeds most sections, while users, teams, targets and forms add to the
 * indicators and the filter panel. Each section therefore handles loading and failure from the
 * queries it receives, without requests made here for it.
 */
import { Alert, AlertTitle, Box, Chip, Typography } from '@mui/material';
import { useState } from 'react';
import { useLastValidValue } from '../../../core/grid/filters/useLastValidValue';
import { usePortalWords } from '../../../core/vocabulary/usePortalWords';
import { PageHeader } from '../../../core/widgets/PageHeader';
import { IntroPanel } from '../shown/IntroPanel';
import { SectionTitle } from '../shown/SectionTitle';
import { StatisticCards } from '../shown/StatisticCards';
import { StatisticsFailure } from '../shown/StatisticsFailure';
import { getActiveFilters } from '../useStatistics';
import { DailyEvolution } from './DailyEvolution';
import { ExecutionsPanel } from './ExecutionsPanel';
import { ExecutiveOverview } from './ExecutiveOverview';
import { buildIndicatorCards } from './indicatorCards';
import { formatOperationalIndicators } from './indicators';
import { OperationalFiltersPanel } from './OperationalFiltersPanel';
import { describePeriod, hasCompleteDates, NO_FILTERS } from './operationalFilters';
import { RankingHighlights, RankingPanels } from './Rankings';
import { dataOrNullOnError, useOperationalStatistics } from './useOperationalStatistics';

/** Dashboard for managers, with figures on the Portal's executions. */
export function OperationalBiScreen() {
  const words = usePortalWords();
  const { Executions, Forms, Targets } = words;
  // Holds the input exactly as edited, including dates that are still incomplete, so that the
  // panel can show them.
  const [filters, setFilters] = useState(NO_FILTERS);
  // Counts the filters as edited, so for a moment it can differ from those that the figures were
  // requested with.
  const count = Object.keys(getActiveFilters(filters)).length;
  // Keeps a half-entered date out of the requests. The fallback covers the case where there has
  // been no valid value yet.
  const asked = useLastValidValue(filters, hasCompleteDates(filters)) ?? NO_FILTERS;
  // Derived from the requested filters, not the edited ones, so the label describes the figures on
  // the screen. With only the end date 2026-03-05 it reads "início até 05/03/2026".
  const period = describePeriod(asked);
  const figures = useOperationalStatistics(asked);
  const { summary, users, teams, targets, forms } = figures;
  // The indicators tell null from undefined: a failed source gives dashes, while one still loading
  // leaves its indicators undefined. Passing the data directly would blur the two.
  const indicators = formatOperationalIndicators({
    summary: dataOrNullOnError(summary),
    users: dataOrNullOnError(users),
    teams: dataOrNullOnError(teams),
    targets: dataOrNullOnError(targets),
    forms: dataOrNullOnError(forms),
  });

  // A failure of the four auxiliary queries gives only a warning, as the summary can still fill
  // most of the page; its own failure has a separate message. The notice for no results compares
  // strictly with 0, so it stays hidden while the total is undefined. Both execution panels share
  // the summary and so load and fail together.
  return (
    <>
      <PageHeader
        title="Dashboard"
        subtitle={`Visão consolidada do Portal para acompanhar operação, equipes, ${Targets}, ${Forms}, evidências e desempenho.`}
      />
      <Box sx={{ display: 'grid', gridTemplateColumns: 'minmax(0, 1fr)', gap: 2 }}>
        <IntroPanel
          overline="Dashboard"
          title="Panorama executivo da operação em campo"
          text={`Acompanhe em uma única visão a estrutura do Portal, o volume operacional, a qualidade de ${Executions} e os pontos de atenção.`}
        >
          <Typography variant="caption">Contexto atual do painel</Typography>
          <Chip variant="outlined" label={period} />
          <Typography variant="caption">
            {count > 0 ? `${count} filtro(s) aplicado(s)` : 'Visão consolidada, sem filtros adicionais'}
          </Typography>
        </IntroPanel>
        <OperationalFiltersPanel {...{ filters, count, figures, words }} onChange={setFilters} />
        {[users, teams, targets, forms].some(({ isError }) => isError) && (
          <Alert severity="warning">
            Alguns filtros auxiliares não puderam ser carregados. Os indicadores continuam disponíveis.
          </Alert>
        )}
        <ExecutiveOverview {...{ indicators, summary }} filterCount={count} />
        <StatisticsFailure
          queries={[summary]}
          text="Não foi possível carregar os indicadores agora. Tente atualizar a página em alguns instantes."
        />
        {summary.data?.cards.total_execucoes === 0 && (
          <Alert severity="info">
            <AlertTitle>Nenhum dado encontrado para os filtros selecionados.</AlertTitle>
            Altere o período ou remova filtros para visualizar os indicadores operacionais.
          </Alert>
        )}

        <SectionTitle>Indicadores executivos</SectionTitle>
        <StatisticCards cards={buildIndicatorCards(indicators, words, period)} />

        <SectionTitle>Acompanhamento executivo</SectionTitle>
        <Box sx={SIDE_BY_SIDE}>
          <ExecutionsPanel
            title={`Últimos registros de ${Executions}`}
            subtitle="Atividades mais recentes registradas no recorte atual"
            rows={summary.data?.ultimas_execucoes}
            {...{ summary, words }}
          />
          <ExecutionsPanel
            title="Pontos de atenção"
            subtitle="Pendências, registros em andamento e notas abaixo do esperado"
            rows={summary.data?.pontos_atencao}
            isHighlighted
            {...{ summary, words }}
          />
        </Box>
        <RankingHighlights rankings={summary.data?.rankings} words={words} />

        <SectionTitle>Desempenho operacional</SectionTitle>
        <Box sx={SIDE_BY_SIDE}>
          <RankingPanels {...{ summary, words }} />
        </Box>
        <DailyEvolution {...{ summary, words }} />
      </Box>
    </>
  );
}

/**
 * One column below the lg breakpoint, two from there on. The minimum of 0 lets a column become
 * narrower than its content, so a wide table cannot stretch the page.
 */
const SIDE_BY_SIDE = {
  display: 'grid',
  gap: 2,
  gridTemplateColumns: { xs: 'minmax(0, 1fr)', lg: 'repeat(2, minmax(0, 1fr))' },
};
