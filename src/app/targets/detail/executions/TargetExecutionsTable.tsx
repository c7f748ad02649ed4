import { Box, Chip, Paper, TablePagination, Typography } from '@mui/material';
import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { dataOf } from '../../../../client/answers';
import { ApiClient } from '../../../../client/apiClient';
import { articlesOf, demonstrativeOf } from '../../../../text/words/articles';
import { grammaticalGender } from '../../../../text/words/grammaticalGender';
import { DataTable } from '../../../core/grid/table/DataTable';
import { pageWindow } from '../../../core/widgets/pagination';
import { useTargetDetailKeys } from '../detailQueries';
import type { DetailWords } from '../detailWords';
import { SectionContent } from '../SectionContent';
import { executionColumns } from './executionColumns';
import { TargetExecutionDialog } from './TargetExecutionDialog';
import { newestExecutionsFirst, type TargetExecution } from './targetExecutions';
import { useOpenedExecution } from './useOpenedExecution';

const PAGE_SIZES = [5, 10, 25];

/** What was done at the target, and what is planned there. */
export function TargetExecutionsTable({ targetId, words }: { targetId: string; words: DetailWords }) {
  const { executions, executionsLower } = words;
  const { openedId, open, close } = useOpenedExecution();
  const query = useQuery({
    queryKey: useTargetDetailKeys(targetId).executions,
    queryFn: ({ signal }) =>
      dataOf<TargetExecution[]>(ApiClient.get('/execucoes', { params: { alvo_id: targetId }, signal })),
    select: newestExecutionsFirst,
  });
  return (
    <Paper component="section" variant="outlined" sx={{ p: 2 }}>
      <Box sx={{ display: 'flex', alignItems: 'center', gap: 1, mb: 1.5 }}>
        <Typography component="h2" variant="h6">
          {executions}
        </Typography>
        {query.data && <Chip size="small" label={query.data.length} />}
      </Box>
      <SectionContent
        query={query}
        loadingText={`Carregando ${executionsLower}...`}
        failureText={`Não foi possível carregar ${articlesOf(executionsLower)} ${executionsLower}.`}
      >
        {(rows) =>
          rows.length === 0 ? nothingFound(words) : <ExecutionPages rows={rows} words={words} onOpen={open} />
        }
      </SectionContent>
      <TargetExecutionDialog executionId={openedId} onClose={close} />
    </Paper>
  );
}

function nothingFound({ executionLower, targetLower }: DetailWords): string {
  const [none, found] =
    grammaticalGender(executionLower) === 'f' ? ['Nenhuma', 'encontrada'] : ['Nenhum', 'encontrado'];
  return `${none} ${executionLower} ${found} para ${demonstrativeOf(targetLower)} ${targetLower}.`;
}

interface ExecutionPagesProps {
  rows: TargetExecution[];
  words: DetailWords;
  onOpen: (executionId: string) => void;
}

function ExecutionPages({ rows, words, onOpen }: ExecutionPagesProps) {
  const [place, setPlace] = useState({ page: 0, pageSize: 5 });
  const { page, from, to } = pageWindow(place.page, place.pageSize, rows.length);
  return (
    <>
      <DataTable
        label={`Tabela de ${words.executionsLower}`}
        list={{ rows: rows.slice(from - 1, to), view: `${page} ${place.pageSize}` }}
        columns={{ visible: executionColumns(words.nomenclature.formulario.singular, onOpen) }}
        rowKey={({ id }) => id}
        maxHeight="none"
        emptyText=""
      />
      <TablePagination
        component="div"
        count={rows.length}
        page={page}
        rowsPerPage={place.pageSize}
        rowsPerPageOptions={PAGE_SIZES}
        onPageChange={(_event, chosen) => setPlace({ ...place, page: chosen })}
        onRowsPerPageChange={(event) => setPlace({ page: 0, pageSize: Number(event.target.value) })}
        sx={PAGER}
      />
    </>
  );
}

/** On a phone it takes two lines, or its buttons would lie beyond the edge. */
const PAGER = {
  '& .MuiTablePagination-toolbar': { flexWrap: 'wrap', justifyContent: 'flex-end', px: 0 },
  '& .MuiTablePagination-spacer': { display: 'none' },
};
