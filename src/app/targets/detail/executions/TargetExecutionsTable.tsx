/*
 * Loads a target's executions in one request and pages through them on the client. The sorted rows
 * pass through the section, which handles loading and failure, to the paginated table. A press on
 * a number puts the id into the URL, and the dialog opens because `openedId` is read from there.
 * Closing takes the same way back, so the dialog has no state of its own here.
 */
import { Box, Chip, Paper, TablePagination, Typography } from '@mui/material';
import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { ApiClient } from '../../../../client/apiClient';
import { responseData } from '../../../../client/responses';
import { list } from '../../../../text/data/schema';
import { inflect, phrase } from '../../../../text/words/agreement';
import { DataTable } from '../../../core/grid/table/DataTable';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { getPageRange } from '../../../core/widgets/lists/pagination';
import { useTargetDetailQueryKeys } from '../detailQueries';
import { TargetDetailSection } from '../TargetDetailSection';
import { executionColumns } from './executionColumns';
import { TargetExecutionDialog } from './TargetExecutionDialog';
import { sortExecutionsNewestFirst, type TargetExecution, targetExecution } from './targetExecutions';
import { useOpenedExecutionInUrl } from './useOpenedExecutionInUrl';

/**
 * Has to contain the initial page size of 5 set below, as the pager's select would lack a matching
 * option otherwise.
 */
const PAGE_SIZES = [5, 10, 25];

export function TargetExecutionsTable({ targetId, words }: { targetId: string; words: PortalWords }) {
  const { Executions, executions } = words;
  const { openedId, open, close } = useOpenedExecutionInUrl();
  // `select` sorts only what this component gets, while the cache keeps the server's order. As the
  // function is the same at each render, it runs again only when the data changes.
  const query = useQuery({
    queryKey: useTargetDetailQueryKeys(targetId).executions,
    queryFn: ({ signal }) =>
      responseData(
        ApiClient.get('/execucoes', { params: { alvo_id: targetId }, signal }),
        list(targetExecution),
      ),
    select: sortExecutionsNewestFirst,
  });
  // The dialog stands outside the section, so that a link can open an execution while the table is
  // still loading or has failed.
  return (
    <Paper component="section" variant="outlined" sx={{ p: 2 }}>
      <Box sx={{ display: 'flex', alignItems: 'center', gap: 1, mb: 1.5 }}>
        <Typography component="h2" variant="h6">
          {Executions}
        </Typography>
        {query.data && <Chip size="small" label={query.data.length} />}
      </Box>
      <TargetDetailSection
        query={query}
        loadingText={`Carregando ${executions}...`}
        failureText={`Não foi possível carregar ${phrase('as', executions)}.`}
      >
        {(rows) =>
          rows.length === 0 ? (
            noExecutionsText(words)
          ) : (
            <PaginatedExecutionsTable rows={rows} words={words} onOpen={open} />
          )
        }
      </TargetDetailSection>
      <TargetExecutionDialog executionId={openedId} onClose={close} />
    </Paper>
  );
}

/**
 * The feminine forms are adapted to the gender of the Portal's words. With "execução" and "loja"
 * this gives "Nenhuma execução encontrada para esta loja."
 */
function noExecutionsText({ execution, target }: PortalWords): string {
  const none = `${phrase('Nenhuma', execution)} ${inflect('encontrada', execution)}`;
  return `${none} para ${phrase('esta', target)}.`;
}

interface PaginatedExecutionsTableProps {
  rows: TargetExecution[];
  words: PortalWords;
  onOpen: (executionId: string) => void;
}

function PaginatedExecutionsTable({ rows, words, onOpen }: PaginatedExecutionsTableProps) {
  // Page and size share one state, so that choosing another size returns to the first page in the
  // same update.
  const [place, setPlace] = useState({ page: 0, pageSize: 5 });
  // Pages count from 0, but rows from 1 with `to` included: with 12 rows and size 5, page 1 covers
  // rows 6 to 10, which `slice(5, 10)` takes. Table and pager both use the returned `page`, so
  // they agree.
  const { page, from, to } = getPageRange(place.page, place.pageSize, rows.length);
  return (
    <>
      <DataTable
        label={`Tabela de ${words.executions}`}
        list={{ rows: rows.slice(from - 1, to), view: `${page} ${place.pageSize}` }}
        columns={{ visible: executionColumns(words.Form, onOpen) }}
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

/** Wraps on phones, which would cut off the buttons otherwise. */
const PAGER = {
  '& .MuiTablePagination-toolbar': { flexWrap: 'wrap', justifyContent: 'flex-end', px: 0 },
  '& .MuiTablePagination-spacer': { display: 'none' },
};
