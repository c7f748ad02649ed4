/*
 * Lists the review reasons of a Portal and lets users with the permission create, edit, delete and
 * reorder them. One query loads the full list, and the search filters it in the browser without
 * another request. Saving, deleting and moving go through the shared `records` object, which also
 * holds the reason being edited and the confirmation shown at the end of the page. Moves are
 * worked out on the full list, while the table shows the filtered one, so the two must not be
 * mixed up.
 */
import AddIcon from '@mui/icons-material/Add';
import ArrowDownwardIcon from '@mui/icons-material/ArrowDownward';
import ArrowUpwardIcon from '@mui/icons-material/ArrowUpward';
import DeleteIcon from '@mui/icons-material/Delete';
import EditIcon from '@mui/icons-material/Edit';
import { Button, Chip, Stack, TextField, Typography } from '@mui/material';
import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { ApiClient } from '../../../client/apiClient';
import { apiPath } from '../../../client/apiPath';
import { deleteRecord } from '../../../client/deleteRecord';
import { responseData } from '../../../client/responses';
import { type ReviewReason, reviewReason } from '../../../form/records/reviewRecords';
import { list } from '../../../text/data/schema';
import { createTextSearch } from '../../../text/textSearch';
import { cacheKeys } from '../../core/cacheKeys';
import type { GridColumn } from '../../core/grid/columns/gridColumns';
import { GridPage } from '../../core/grid/GridPage';
import { useClientSideList } from '../../core/grid/lists/useClientSideList';
import { DataTable } from '../../core/grid/table/DataTable';
import { RowActions } from '../../core/grid/table/RowActions';
import { useRecordActions } from '../../core/saving/useRecordActions';
import { useAuth } from '../../core/session/authContext';
import { activeStatusColumn } from '../../core/widgets/chips/activeStatus';
import { ChipRow } from '../../core/widgets/chips/ChipRow';
import { QueryContent } from '../../core/widgets/loading/QueryContent';
import { createSuccessMessageFormatter } from '../../core/widgets/notices/actionName';
import { showSuccessNotice } from '../../core/widgets/notices/notice';
import { PageHeader } from '../../core/widgets/PageHeader';
import { ReviewReasonDialog } from './ReviewReasonDialog';
import {
  moveReason,
  REASON_DECISIONS,
  type ReasonValues,
  toReasonFormValues,
  toReasonRequest,
} from './reviewReasons';

/**
 * Shared by loading, saving, deleting and reordering; the last two append to it.
 */
const ENDPOINT = '/revisao-motivos';

/**
 * Built out here because `list` means something else inside the component, where it names the rows
 * of the table.
 */
const REASONS = list(reviewReason);

/**
 * Covers the three fields that the search box names in its placeholder. Change both together.
 */
const reasonSearch = createTextSearch(({ codigo, nome, descricao }: ReviewReason) => [
  codigo,
  nome,
  descricao,
]);

/** Manages the reasons that reviewers can choose for a decision, and their order. */
export function ReviewReasonsPage() {
  // Without the permission the page is still readable: the list and the search stay, while the
  // buttons to add, move, edit and delete are left out.
  const canManage = useAuth().hasPermission('REVISOES_MOTIVOS_GERENCIAR');
  const [search, setSearch] = useState('');
  const query = useQuery({
    queryKey: cacheKeys.reviewReasons,
    // Passing the signal lets the query cancel the request when its result is no longer needed,
    // such as after leaving the page.
    queryFn: ({ signal }) => responseData(ApiClient.get(ENDPOINT, { signal }), REASONS),
  });
  // Without pages, `rows` holds all matches. `moveAction` relies on this when it takes the first
  // and last row as the ends of the list; with pages, reasons could not be moved past a page's
  // edge.
  const list = useClientSideList({
    query,
    filters: { definitions: {}, values: {}, search },
    find: reasonSearch,
    isPaged: false,
  });
  const records = useRecordActions({
    endpoint: ENDPOINT,
    record: reviewReason,
    // Takes a stored reason through the same two steps as the dialog, so that both yield values of
    // the same shape.
    valuesOf: (reason) => toReasonRequest(toReasonFormValues(reason)),
    changes: 'reviewReason',
  });

  // The notice comes after the awaited save: if that rejects, no success is shown and the error
  // goes back to the dialog's form. An edited entry without a record is a new reason, which gives
  // “cadastrado” instead of “atualizado”.
  async function save(values: ReasonValues) {
    const named = createSuccessMessageFormatter();
    const isNew = !records.edited?.record;
    await records.save(values);
    showSuccessNotice(named(`Motivo ${isNew ? 'cadastrado' : 'atualizado'} com sucesso.`));
  }

  const remove = (reason: ReviewReason) =>
    records.runAction([reason], {
      // Wrapped in a function, so that building the action sends nothing; `runAction` decides when
      // to call it.
      send: () => deleteRecord(ENDPOINT + apiPath`/${reason.id}`),
      question: {
        title: 'Excluir motivo de revisão',
        message: (
          <>
            Deseja realmente excluir o motivo "<span data-subject>{reason.nome}</span>" ({reason.codigo})? Ele
            não estará mais disponível para novas decisões, mas o histórico existente será preservado.
          </>
        ),
      },
      doneText: () => 'Motivo removido com sucesso.',
    });

  /** Swaps a reason with its neighbour in the full list, even if the search hides that one. */
  function moveAction(reason: ReviewReason, step: 1 | -1) {
    // Uses the query's data and not `list.rows`, as the server gets the ids of the whole order.
    // With A, B and C stored and B hidden by the search, moving C up swaps it with B, so the
    // visible rows keep their order. Until the data has loaded, the list of ids is empty.
    const ids = moveReason(query.data?.map(({ id }) => id) ?? [], reason.id, step);
    // The row at the visible end in the direction of the move: the last one for down, the first
    // one for up. With a search, that row can't be moved further that way, even if hidden reasons
    // follow. Compares by identity, so `reason` must come from `list.rows`.
    const isLast = reason === list.rows.at(step === 1 ? -1 : 0);
    return {
      label: step === 1 ? 'Mover para baixo' : 'Mover para cima',
      icon: step === 1 ? ArrowDownwardIcon : ArrowUpwardIcon,
      disabled: !ids || isLast || records.isActionRunning,
      // The ids were worked out when the row was rendered. Disabling the buttons while an action
      // runs keeps a second click from sending an order based on the same old list.
      onClick: () =>
        records.runAction([reason], {
          send: () => ApiClient.post(`${ENDPOINT}/reordenar`, { ids }),
          doneText: () => 'Ordem dos motivos atualizada.',
        }),
    };
  }

  // Defined inside the component, unlike the other columns, because its buttons need the
  // permission and the current list.
  const orderColumn: GridColumn<ReviewReason> = {
    key: 'ordem',
    label: 'Ordem',
    // room for the two buttons that move a reason, on touch screens
    minWidth: 136,
    // Just the number, without the buttons that the cell adds.
    text: ({ ordem }) => String(ordem),
    cell: (reason) => (
      <>
        {canManage && <RowActions actions={[moveAction(reason, -1), moveAction(reason, 1)]} />} {reason.ordem}
      </>
    ),
  };

  return (
    <GridPage>
      <PageHeader
        title="Motivos de revisão"
        subtitle="Gerencie o catálogo padronizado de motivos usado na decisão final das revisões deste Portal."
        actions={
          canManage && (
            <Button variant="contained" startIcon={<AddIcon />} onClick={records.create}>
              Novo motivo
            </Button>
          )
        }
      />
      <Stack direction="row" spacing={2} useFlexGap sx={{ flexWrap: 'wrap', alignItems: 'center', mb: 1.5 }}>
        <TextField
          size="small"
          placeholder="Buscar por código, nome ou descrição..."
          value={search}
          onChange={(event) => setSearch(event.target.value)}
          slotProps={{ htmlInput: { 'aria-label': 'Buscar por código, nome ou descrição' } }}
          sx={{ flex: '1 1 280px', maxWidth: 420 }}
        />
        {query.data && (
          <Typography variant="caption" role="status">
            {list.total} {list.total === 1 ? 'motivo encontrado' : 'motivos encontrados'}
          </Typography>
        )}
      </Stack>
      <QueryContent
        query={query}
        loadingText="Carregando motivos de revisão..."
        failureText="Não foi possível carregar os motivos de revisão:"
      >
        {() => (
          <DataTable
            label="Motivos de revisão"
            list={list}
            columns={{ visible: [orderColumn, ...COLUMNS] }}
            rowKey={({ id }) => id}
            actionsLast
            actionsWidth={84}
            rowActions={
              canManage
                ? (reason) => [
                    { label: 'Editar motivo', icon: EditIcon, onClick: () => records.edit(reason) },
                    {
                      label: 'Excluir motivo',
                      icon: DeleteIcon,
                      color: 'error',
                      onClick: () => remove(reason),
                    },
                  ]
                : undefined
            }
            emptyText={
              search.trim()
                ? 'Nenhum motivo de revisão encontrado para esta busca.'
                : 'Nenhum motivo padronizado cadastrado neste Portal.'
            }
          />
        )}
      </QueryContent>
      {records.edited && (
        <ReviewReasonDialog reason={records.edited.record} onClose={records.close} onSave={save} />
      )}
      {records.confirmation}
    </GridPage>
  );
}

/**
 * The order comes from REASON_DECISIONS, so chips and text list the decisions alike in each row.
 */
const listAllowedDecisions = (reason: ReviewReason) => REASON_DECISIONS.filter(({ key }) => reason[key]);

/**
 * Declared below the component, which works because it is read only when the page renders. `text`
 * gives a cell's content as plain text and `cell` its look, so a change to one usually needs the
 * other.
 */
const COLUMNS: GridColumn<ReviewReason>[] = [
  {
    key: 'codigo',
    label: 'Código',
    minWidth: 180,
    text: ({ codigo }) => codigo,
    cell: ({ codigo }) => (
      <Typography component="code" variant="body2" sx={{ fontFamily: 'monospace' }}>
        {codigo}
      </Typography>
    ),
  },
  {
    key: 'nome',
    label: 'Nome / Descrição',
    minWidth: 174,
    wraps: true,
    // Filtering drops a missing description, so a reason with just a name yields one line without
    // a trailing line break.
    text: ({ nome, descricao }) => [nome, descricao].filter(Boolean).join('\n'),
    cell: ({ nome, descricao }) => (
      <>
        <strong>{nome}</strong>
        {descricao && (
          <Typography variant="body2" color="textSecondary">
            {descricao}
          </Typography>
        )}
      </>
    ),
  },
  {
    key: 'decisoes',
    label: 'Decisões aplicáveis',
    minWidth: 190,
    wraps: true,
    // A reason without decisions gives an empty text, and an empty row of chips below.
    text: (reason) =>
      listAllowedDecisions(reason)
        .map(({ label }) => label)
        .join(', '),
    cell: (reason) => (
      <ChipRow>
        {listAllowedDecisions(reason).map(({ key, label, color }) => (
          <Chip key={key} size="small" variant="outlined" color={color} label={label} />
        ))}
      </ChipRow>
    ),
  },
  {
    key: 'exige_comentario',
    label: 'Comentário complementar',
    minWidth: 120,
    wraps: true,
    // Uses the same two words as the cell, so that text and display agree.
    text: ({ exige_comentario }) => (exige_comentario ? 'Obrigatório' : 'Opcional'),
    cell: ({ exige_comentario }) =>
      exige_comentario ? (
        <Chip size="small" label="Obrigatório" />
      ) : (
        <Typography variant="caption">Opcional</Typography>
      ),
  },
  activeStatusColumn(90),
];
