/*
 * Cuts a loaded list to its first ten rows for StatisticsTable and states the full length below
 * when rows are left out. There is no paging: the query holds the whole list. With 10 rows there
 * is no note; with 11 it says 10 of 11.
 */
import { Typography } from '@mui/material';
import type { UseQueryResult } from '@tanstack/react-query';
import { formatNumber } from '../figureTexts';
import { StatisticsPanel } from '../shown/StatisticsPanel';
import { type StatisticsColumn, StatisticsTable } from '../shown/StatisticsTable';

const MAX_ROWS = 10;

interface BiTableProps<Row> {
  title: string;
  subtitle: string;
  query: UseQueryResult<Row[]>;
  columns: StatisticsColumn<Row>[];
  emptyText: string;
}

/** Shows the first rows of a long list, and how many there are in total. */
export function BiTable<Row>({ title, subtitle, query, columns, emptyText }: BiTableProps<Row>) {
  // Missing data becomes an empty list, so StatisticsTable also gets the query to tell loading and
  // failure from a truly empty result.
  const rows = query.data ?? [];
  return (
    <StatisticsPanel title={title} subtitle={subtitle}>
      <StatisticsTable
        stacks
        loadingText={`Carregando ${title}...`}
        rows={rows.slice(0, MAX_ROWS)}
        empty={[emptyText, 'Ajuste os filtros ou confira se há dados disponíveis para o Portal ativo.']}
        {...{ query, columns }}
      />
      {rows.length > MAX_ROWS && (
        <Typography variant="caption" color="textSecondary" component="p" sx={{ mt: 1 }}>
          Exibindo {MAX_ROWS} de {formatNumber(rows.length)} registros retornados.
        </Typography>
      )}
    </StatisticsPanel>
  );
}
