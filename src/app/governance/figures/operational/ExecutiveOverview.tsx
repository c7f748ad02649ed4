/*
 * Condenses indicators that are already formatted, the number of filters and the target with the
 * lowest score into one panel. The chips appear at once and fill in as the indicators arrive,
 * whereas the sentence below them follows the state of the summary query.
 */
import { Box, Chip, Typography } from '@mui/material';
import { StatisticsPanel } from '../shown/StatisticsPanel';
import type { OperationalIndicators } from './indicators';
import type { OperationalStatistics } from './useOperationalStatistics';

interface ExecutiveOverviewProps {
  indicators: OperationalIndicators;
  summary: OperationalStatistics['summary'];
  filterCount: number;
}

/** Summary of the most important indicators in one row. */
export function ExecutiveOverview({ indicators, summary, filterCount }: ExecutiveOverviewProps) {
  // These defaults apply only to undefined, so formatted texts, including "0", pass unchanged.
  const { completion = '—', open = '—', coverage = '—' } = indicators;
  // Relies on the ranking starting with the lowest score. An empty ranking gives undefined, and so
  // the text for no critical point.
  const worst = summary.data?.rankings.alvos_menor_nota[0]?.label;
  const criticalText = `Ponto crítico atual: ${worst ?? 'nenhum ponto crítico identificado no recorte atual'}.`;
  return (
    <StatisticsPanel
      title="Leitura executiva do recorte"
      subtitle="Resumo comercial dos indicadores filtrados para apoiar apresentação, diagnóstico e tomada de decisão."
    >
      <Box sx={CHIP_ROW}>
        <Chip variant="outlined" color="success" label={`Conclusão: ${completion}`} />
        <Chip variant="outlined" color="warning" label={`Abertas: ${open}`} />
        <Chip variant="outlined" color="primary" label={`Cobertura: ${coverage}`} />
        <Chip variant="outlined" label={`Filtros ativos: ${filterCount}`} />
      </Box>
      {!summary.isError && (
        <Typography variant="body2" sx={{ mt: 1 }}>
          {summary.isPending ? 'Carregando leitura executiva...' : criticalText}
        </Typography>
      )}
    </StatisticsPanel>
  );
}

/**
 * Read only during rendering, so it may stand below the component. DailyEvolution uses it too.
 */
export const CHIP_ROW = { display: 'flex', flexWrap: 'wrap', gap: 1 };
