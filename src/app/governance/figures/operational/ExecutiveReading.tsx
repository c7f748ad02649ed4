/*
 * Presents the main indicators as chips, followed by a sentence on the weakest target. The
 * indicators come in as finished texts, and only the sentence is derived here from the summary's
 * ranking.
 */
import { Box, Chip, Typography } from '@mui/material';
import { FiguresPanel } from '../shown/FiguresPanel';
import type { OperationalIndicators } from './indicators';
import type { OperationalFigures } from './useOperationalFigures';

interface ExecutiveReadingProps {
  indicators: OperationalIndicators;
  summary: OperationalFigures['summary'];
  filterCount: number;
}

/** Summary of the most important indicators in one row. */
export function ExecutiveReading({ indicators, summary, filterCount }: ExecutiveReadingProps) {
  // An indicator that is still undefined would otherwise appear as the word "undefined" in its
  // chip.
  const { completion = '—', open = '—', coverage = '—' } = indicators;
  const worst = summary.data?.rankings.alvos_menor_nota[0]?.label;
  // Also claims that there is no critical point when the summary is absent, so the markup below
  // shows it only if the query is neither pending nor failed.
  const criticalText = `Ponto crítico atual: ${worst ?? 'nenhum ponto crítico identificado no recorte atual'}.`;
  return (
    <FiguresPanel
      title="Leitura executiva do recorte"
      subtitle="Resumo comercial dos indicadores filtrados para apoiar apresentação, diagnóstico e tomada de decisão."
    >
      <Box sx={CHIPS}>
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
    </FiguresPanel>
  );
}

/**
 * Wraps the chips onto further lines on narrow screens. As a const, it must not be read while the
 * module is still loading above this line.
 */
export const CHIPS = { display: 'flex', flexWrap: 'wrap', gap: 1 };
