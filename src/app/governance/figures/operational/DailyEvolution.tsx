import { Box, Chip, Typography } from '@mui/material';
import { isoDateToBr } from '../../../../text/time/dates';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { scoreText, wholeText } from '../figureTexts';
import { FiguresPanel } from '../shown/FiguresPanel';
import { FiguresTable, figureColumn } from '../shown/FiguresTable';
import { trendText } from './dailyTrend';
import { CHIPS } from './ExecutiveReading';
import { NOTHING_FOUND } from './operationalFilters';
import type { OperationalFigures } from './useOperationalFigures';

interface DailyEvolutionProps {
  summary: OperationalFigures['summary'];
  words: PortalWords;
}

export function DailyEvolution({ summary, words }: DailyEvolutionProps) {
  const { data } = summary;
  const days = data?.serie_diaria ?? [];
  const sumOf = (name: 'criadas' | 'finalizadas') =>
    wholeText(data && days.reduce((sum, day) => sum + day[name], 0));
  return (
    <FiguresPanel
      title={`Evolução de ${words.Executions}`}
      subtitle="Acompanhe diariamente o volume criado, finalizado e a nota média obtida."
    >
      <Box sx={CHIPS}>
        <Chip variant="outlined" color="primary" label={`Criadas: ${sumOf('criadas')}`} />
        <Chip variant="outlined" color="success" label={`Finalizadas: ${sumOf('finalizadas')}`} />
        <Chip variant="outlined" label={`Última nota: ${scoreText(days.at(-1)?.nota_media)}`} />
      </Box>
      <Typography variant="body2" sx={{ my: 1 }}>
        {data && trendText(days)}
      </Typography>
      <FiguresTable
        query={summary}
        loadingText="Carregando evolução da operação..."
        rows={days}
        empty={NOTHING_FOUND}
        columns={[
          { label: 'Data', cell: ({ data }) => isoDateToBr(data) || '—' },
          figureColumn('Criadas', 'criadas', wholeText),
          figureColumn('Finalizadas', 'finalizadas', wholeText),
          figureColumn('Nota média', 'nota_media', scoreText),
        ]}
      />
    </FiguresPanel>
  );
}
