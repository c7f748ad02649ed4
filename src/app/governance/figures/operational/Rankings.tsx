/*
 * Presents the rankings of the summary twice: as chips that name the leader of each ranking, and
 * as one table panel per ranking. Neither component sorts, so the leader is simply the first row
 * received, and tables keep the received order. Titles are put together from `words`, with
 * `inflect` given both the adjective and the noun it belongs to. Until there is data, the chips
 * show a dash, while the panels pass the query on to `StatisticsTable`.
 */
import { Box, Chip } from '@mui/material';
import type { OperationalSummary, RankedRow } from '../../../../client/records/figures/operational';
import type { StatusColor } from '../../../../form/statuses';
import { inflect } from '../../../../text/words/agreement';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { formatNumber, formatScore } from '../figureTexts';
import { StatisticsPanel } from '../shown/StatisticsPanel';
import { createNumberColumn, type StatisticsColumn, StatisticsTable } from '../shown/StatisticsTable';
import { CHIP_ROW } from './ExecutiveOverview';
import { NO_ROWS_TEXTS } from './operationalFilters';
import type { OperationalStatistics } from './useOperationalStatistics';

interface RankingHighlightsProps {
  /**
   * Undefined as long as there is no summary; every chip then ends in a dash.
   */
  rankings: OperationalSummary['rankings'] | undefined;
  words: PortalWords;
}

/** Shows the first entry of each ranking. */
export function RankingHighlights({ rankings, words }: RankingHighlightsProps) {
  // The labels are also the React keys of the chips, so no two may be equal. An entry without a
  // colour leaves the choice to the default of `Chip`.
  const leaders: [label: string, ranking: RankedRow[] | undefined, color?: StatusColor][] = [
    [`${words.Target} mais ${inflect('ativa', words.Target)}`, rankings?.alvos_maior_volume, 'primary'],
    ['Menor nota', rankings?.alvos_menor_nota, 'warning'],
    ['Equipe mais ativa', rankings?.equipes_maior_volume],
    ['Executor mais ativo', rankings?.usuarios_maior_volume],
    [`${words.Form} mais ${inflect('usada', words.Form)}`, rankings?.formularios_maior_volume],
  ];
  return (
    <StatisticsPanel
      title="Gargalos e destaques dos rankings"
      subtitle="Resumo dos principais sinais operacionais para leitura executiva antes dos rankings detalhados."
    >
      <Box sx={CHIP_ROW}>
        {leaders.map(([label, ranking, color]) => (
          <Chip
            key={label}
            variant="outlined"
            color={color}
            label={`${label}: ${ranking?.[0]?.label ?? '-'}`}
            sx={{ height: 'auto', minHeight: 32, '& .MuiChip-label': { whiteSpace: 'normal', py: 0.5 } }}
          />
        ))}
      </Box>
    </StatisticsPanel>
  );
}

const COLUMNS: StatisticsColumn<RankedRow>[] = [
  { label: 'Nome', cell: ({ label }) => label },
  createNumberColumn('Total', 'total', formatNumber),
];

/**
 * Extends the common columns instead of repeating them, so a change to name or total reaches both
 * kinds of table. Only the ranking by lowest score uses it.
 */
const SCORED_COLUMNS: StatisticsColumn<RankedRow>[] = [
  ...COLUMNS,
  createNumberColumn('Nota média', 'nota_media', formatScore),
];

interface RankingPanelsProps {
  /**
   * The whole query rather than its data, because the table also needs to know whether it is still
   * loading.
   */
  summary: OperationalStatistics['summary'];
  words: PortalWords;
}

export function RankingPanels({ summary, words }: RankingPanelsProps) {
  const { Executions, Forms, Targets } = words;
  // The empty object lets both names be undefined before data arrives, instead of failing on the
  // destructuring.
  const { por_status, rankings } = summary.data ?? {};
  // The order here is the order on the page. The fourth element is needed only where a panel
  // differs from the common columns.
  const panels: [title: string, subtitle: string, rows: RankedRow[] | undefined, columns?: typeof COLUMNS][] =
    [
      [`${Executions} por status`, `Distribuição atual de ${Executions} no período`, por_status],
      [
        `${Forms} mais ${inflect('executadas', Forms)}`,
        `${Forms} com maior volume operacional`,
        rankings?.formularios_maior_volume,
      ],
      ['Desempenho por equipe', `Equipes com maior volume de ${Executions}`, rankings?.equipes_maior_volume],
      [
        'Executores com maior atividade',
        `Usuários com maior volume de ${Executions}`,
        rankings?.usuarios_maior_volume,
      ],
      [
        `${Targets} com maior atividade`,
        `${Targets} com maior volume de ${Executions}`,
        rankings?.alvos_maior_volume,
      ],
      [
        'Pontos de atenção por nota',
        `${Targets} com as menores notas médias`,
        rankings?.alvos_menor_nota,
        SCORED_COLUMNS,
      ],
    ];
  // The defaults fill in what a tuple lacks: "Desempenho por equipe" has three elements, so it
  // gets `COLUMNS`, and its rows become an empty list while `rankings` is undefined. The result is
  // a bare array, so the parent element lays out the panels.
  return panels.map(([title, subtitle, rows = [], columns = COLUMNS]) => (
    <StatisticsPanel key={title} title={title} subtitle={subtitle}>
      <StatisticsTable
        query={summary}
        loadingText="Carregando ranking..."
        empty={NO_ROWS_TEXTS}
        {...{ rows, columns }}
      />
    </StatisticsPanel>
  ));
}
