/*
 * Shows the daily series of the summary twice: condensed into chips and a trend sentence, and in
 * full as a table with a row per day. Both use the same list, so the sums always match the rows
 * passed to the table. The query itself goes to the table along with the rows.
 */
import { Box, Chip, Typography } from '@mui/material';
import { isoDateToBr } from '../../../../text/time/dates';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { formatNumber, formatScore } from '../figureTexts';
import { StatisticsPanel } from '../shown/StatisticsPanel';
import { createNumberColumn, StatisticsTable } from '../shown/StatisticsTable';
import { describeExecutionTrend } from './dailyTrend';
import { CHIP_ROW } from './ExecutiveOverview';
import { NO_ROWS_TEXTS } from './operationalFilters';
import type { OperationalStatistics } from './useOperationalStatistics';

interface DailyEvolutionProps {
  summary: OperationalStatistics['summary'];
  words: PortalWords;
}

export function DailyEvolution({ summary, words }: DailyEvolutionProps) {
  const { data } = summary;
  // The empty list hides whether data is absent or simply has no days, so the code below checks
  // data again where that matters.
  const days = data?.serie_diaria ?? [];
  // Without data the sum is skipped and formatNumber returns a dash; a loaded but empty series
  // gives 0. Days with 4 and 5 created give 9.
  const sumOf = (name: 'criadas' | 'finalizadas') =>
    formatNumber(data && days.reduce((sum, day) => sum + day[name], 0));
  // The last chip takes the final element as the latest day, so the series must run from oldest to
  // newest. In the date column, data is the date of the row and hides the query's data.
  return (
    <StatisticsPanel
      title={`Evolução de ${words.Executions}`}
      subtitle="Acompanhe diariamente o volume criado, finalizado e a nota média obtida."
    >
      <Box sx={CHIP_ROW}>
        <Chip variant="outlined" color="primary" label={`Criadas: ${sumOf('criadas')}`} />
        <Chip variant="outlined" color="success" label={`Finalizadas: ${sumOf('finalizadas')}`} />
        <Chip variant="outlined" label={`Última nota: ${formatScore(days.at(-1)?.nota_media)}`} />
      </Box>
      <Typography variant="body2" sx={{ my: 1 }}>
        {data && describeExecutionTrend(days)}
      </Typography>
      <StatisticsTable
        query={summary}
        loadingText="Carregando evolução da operação..."
        rows={days}
        empty={NO_ROWS_TEXTS}
        columns={[
          { label: 'Data', cell: ({ data }) => isoDateToBr(data) || '—' },
          createNumberColumn('Criadas', 'criadas', formatNumber),
          createNumberColumn('Finalizadas', 'finalizadas', formatNumber),
          createNumberColumn('Nota média', 'nota_media', formatScore),
        ]}
      />
    </StatisticsPanel>
  );
}
