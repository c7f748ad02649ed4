/*
 * Holds the applied filters and feeds them to useBiStatistics, whose six queries supply the cards,
 * the tables and the failure notice. BiFiltersPanel replaces the filters through setFilters, which
 * renders the screen again with new request parameters. The summary query goes to the cards, and
 * the other five are drawn by BiTables. The number of applied filters is derived on each render,
 * not stored.
 */
import AssignmentIcon from '@mui/icons-material/AssignmentOutlined';
import PendingActionsIcon from '@mui/icons-material/PendingActionsOutlined';
import PhotoCameraIcon from '@mui/icons-material/PhotoCameraOutlined';
import PieChartIcon from '@mui/icons-material/PieChartOutlined';
import StarIcon from '@mui/icons-material/StarBorderOutlined';
import TaskAltIcon from '@mui/icons-material/TaskAltOutlined';
import { Box, Chip, Typography } from '@mui/material';
import type { UseQueryResult } from '@tanstack/react-query';
import { useState } from 'react';
import type { ExecutiveSummary } from '../../../../client/records/figures/views';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { usePortalWords } from '../../../core/vocabulary/usePortalWords';
import { PageHeader } from '../../../core/widgets/PageHeader';
import { formatNumber, formatPercentage, formatScore } from '../figureTexts';
import { IntroPanel } from '../shown/IntroPanel';
import { SectionTitle } from '../shown/SectionTitle';
import { type StatisticCard, StatisticCards } from '../shown/StatisticCards';
import { StatisticsFailure } from '../shown/StatisticsFailure';
import { getActiveFilters } from '../useStatistics';
import { BiFiltersPanel } from './BiFiltersPanel';
import { BiTables } from './BiTables';
import { NO_FILTERS } from './biFilters';
import { useBiStatistics } from './useBiStatistics';

/** Dashboard of the server's BI views: the Portal's executions in total, and by team, target, form and user. */
export function NativeBiScreen() {
  const words = usePortalWords();
  const [filters, setFilters] = useState(NO_FILTERS);
  // Counts non-empty filters: a start date and a team give 2. The same number decides the chip
  // above the panel and whether the panel's clear button has something to undo.
  const count = Object.keys(getActiveFilters(filters)).length;
  // The parameters are part of each query key, so only views whose supported filters changed get a
  // new key. Applying just equipe_id changes the keys of teams and evidence, while the other four
  // keep theirs and their cached data.
  const views = useBiStatistics(filters);

  // The failure notice receives all six queries, the summary included. In the last grid, the rule
  // for the last child reaches the evidence table because BiTables returns a fragment; a wrapper
  // element around its tables would become the only child and take the full width itself. A table
  // added after the evidence table would take over the full row.
  return (
    <>
      <PageHeader
        title="Dashboard BI"
        subtitle={`Indicadores nativos do Tovalin para o Portal ativo, com visão executiva por equipe, Alvo, ${words.Form}, evidências e produtividade.`}
      />
      <Box sx={{ display: 'grid', gridTemplateColumns: 'minmax(0, 1fr)', gap: 2 }}>
        <IntroPanel
          overline="BI nativo"
          title="Leitura executiva do Portal ativo"
          text="Acompanhe os indicadores consolidados em views de negócio preparadas para o Tovalin e para análises futuras."
        >
          <Typography variant="caption">Filtros ativos</Typography>
          {count > 0 ? (
            <Chip color="primary" label={`${count} filtro(s) aplicado(s)`} />
          ) : (
            <Chip label="Sem filtros globais" />
          )}
          <Typography variant="caption">Resumo executivo também acompanha o período informado.</Typography>
        </IntroPanel>
        <BiFiltersPanel count={count} onApply={setFilters} words={words} />
        <StatisticsFailure
          queries={Object.values(views)}
          text="Não foi possível carregar todos os indicadores de BI. Verifique os filtros informados e tente novamente."
        />

        <SectionTitle>Cards executivos</SectionTitle>
        <StatisticCards cards={buildSummaryCards(views.summary, words)} />

        <SectionTitle>Seções analíticas</SectionTitle>
        <Box
          sx={{
            display: 'grid',
            gap: 2,
            gridTemplateColumns: { xs: 'minmax(0, 1fr)', xl: 'repeat(2, minmax(0, 1fr))' },
            '& > :last-child': { gridColumn: '1 / -1' },
          }}
        >
          <BiTables views={views} words={words} />
        </Box>
      </Box>
    </>
  );
}

/**
 * Builds the six cards from one query, so they all leave the loading state together. The
 * completion rate and average score are taken from the response as they are, not computed here
 * from the counts.
 */
function buildSummaryCards(
  { data, isPending }: UseQueryResult<ExecutiveSummary>,
  { Executions }: PortalWords,
): StatisticCard[] {
  // Undefined stands for a figure that is still loading. After a failed request data is undefined
  // but isPending is false, so the formatter runs with undefined and decides what the card shows.
  // Typing the name as a key of ExecutiveSummary makes a misspelled figure a compile error.
  const formatFigure = (
    format: (figure: number | null | undefined) => string,
    name: keyof ExecutiveSummary,
  ) => (isPending ? undefined : format(data?.[name]));
  return [
    {
      label: Executions,
      value: formatFigure(formatNumber, 'execucoes_total'),
      caption: 'Volume total do Portal ativo',
      icon: AssignmentIcon,
      color: 'primary',
    },
    {
      label: 'Concluídos',
      value: formatFigure(formatNumber, 'execucoes_finalizadas'),
      caption: 'Registros concluídos',
      icon: TaskAltIcon,
      color: 'success',
    },
    {
      label: 'A iniciar',
      value: formatFigure(formatNumber, 'execucoes_pendentes'),
      caption: `${Executions} aguardando início`,
      icon: PendingActionsIcon,
      color: 'warning',
    },
    {
      label: 'Taxa de conclusão',
      value: formatFigure(formatPercentage, 'taxa_conclusao'),
      caption: 'Registros concluídos sobre o total',
      icon: PieChartIcon,
      color: 'success',
    },
    {
      label: 'Nota média',
      value: formatFigure(formatScore, 'nota_media'),
      caption: 'Média dos registros pontuados',
      icon: StarIcon,
      color: 'primary',
    },
    {
      label: 'Evidências',
      value: formatFigure(formatNumber, 'evidencias_registradas'),
      caption: 'Fotos e mídias registradas',
      icon: PhotoCameraIcon,
      color: 'primary',
    },
  ];
}
