/*
 * Shows the reviews as a table or cards, with search, filters, column choice and export.
 * `useReviewList` supplies the rows, the filter state and the address that describes it; the
 * visible filters and columns are worked out from that and passed to the toolbar, the drawer and
 * the list. The export uses the same columns and matching rows as the screen, so it follows what
 * the user has set. Opening a row carries the list's address along, so that the way back can
 * restore it.
 */
import RateReviewIcon from '@mui/icons-material/RateReview';
import VisibilityIcon from '@mui/icons-material/Visibility';
import { Stack, Typography } from '@mui/material';
import { useNavigate } from 'react-router';
import { apiPath } from '../../../../client/apiPath';
import type { ReviewListRow } from '../../../../form/records/reviewRecords';
import { formatCellValue } from '../../../../text/cells';
import { formatExecutionNumber } from '../../../../text/executionNumbers';
import { inflect, phrase } from '../../../../text/words/agreement';
import { ExecutionNumberField } from '../../../core/executions/ExecutionNumberField';
import { ColumnsButton } from '../../../core/grid/columns/ColumnsButton';
import { useGridColumns } from '../../../core/grid/columns/useGridColumns';
import { ExportButton } from '../../../core/grid/exports/ExportButton';
import { FilterDrawer } from '../../../core/grid/filters/FilterDrawer';
import type { FilterDefinitions } from '../../../core/grid/filters/filterDefinitions';
import { useVisibleFilters } from '../../../core/grid/filters/visibleFilters';
import { GridPage } from '../../../core/grid/GridPage';
import { GridToolbar } from '../../../core/grid/GridToolbar';
import { ListContent } from '../../../core/grid/ListContent';
import { useIsNarrowScreen } from '../../../core/layout/useIsNarrowScreen';
import { withReturnTo } from '../../../core/routes/addresses/internalPaths';
import { useAuth } from '../../../core/session/authContext';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { usePortalWords } from '../../../core/vocabulary/usePortalWords';
import { PageHeader } from '../../../core/widgets/PageHeader';
import { isOpenReview } from '../openReviews';
import {
  buildReviewColumns,
  DEFAULT_REVIEW_COLUMNS,
  EXECUTION_NUMBER_COLUMN,
  formatTarget,
  renderReviewStatusChip,
} from './reviewColumns';
import { LIST_SCREEN, useReviewList } from './useReviewList';

/** List of all reviews that the user may see, open or decided. */
export function ReviewsGridPage() {
  const words = usePortalWords();
  // The nouns come from the portal's vocabulary, so the texts below use `inflect` and `phrase` to
  // make participles and articles agree with them.
  const { Reviews, reviews, review, execution, executions } = words;
  const { hasPermission } = useAuth();
  const isNarrow = useIsNarrowScreen();
  const navigate = useNavigate();
  // Must come before the visible filters, which are picked from the definitions it returns.
  const reviewing = useReviewList(words);
  const { list, filters, executionSearch } = reviewing;
  // The execution number is split off because it has its own field with a search state, while
  // `kept` goes to the drawer's ordinary filters. `number` is undefined if that filter isn't
  // visible, and the field is then left out.
  const { numero_execucao: number, ...kept }: FilterDefinitions = useVisibleFilters(filters.definitions, {
    screen: LIST_SCREEN,
    later: ['numero_execucao'],
    legacyKeys: ['tovalin-execution-reviews-visible-filters'],
  });
  // The execution number column isn't taken from this choice: the list fixes it in place, and the
  // export puts it before `columns.visible`.
  const columns = useGridColumns({
    screen: LIST_SCREEN,
    columns: buildReviewColumns(words),
    defaultKeys: DEFAULT_REVIEW_COLUMNS,
    lastColumn: 'brings-default',
    legacyKeys: {
      columns: ['tovalin.revisoes.grid.columns.v1', 'tovalin-execution-reviews-visible-columns'],
      widths: ['tovalin.revisoes.grid.widths.v1'],
    },
  });
  const open = ({ id }: ReviewListRow) => {
    // An empty address is filtered out, so no bare "?" is left: `a=1` gives
    // `/execucoes/revisoes?a=1`, and an empty one gives `/execucoes/revisoes`.
    const returnTo = ['/execucoes/revisoes', reviewing.address].filter(Boolean).join('?');
    // The way back is put both in the address and in the router's state, as the state doesn't
    // travel with a copied link.
    navigate(withReturnTo(apiPath`/execucoes/revisoes/${id}`, returnTo), { state: { returnTo } });
  };

  // Two counts must be kept apart: `list.total` is what the filters leave, `list.query.data`
  // everything loaded. With 12 of 40 left, the drawer says "12 de 40". If rows were loaded but
  // none is left, the empty text points to the filters; if none were loaded, it says that there
  // are no records.
  return (
    <GridPage>
      {isNarrow && (
        <PageHeader
          title={Reviews}
          subtitle={`Acompanhe o histórico de ${reviews} ${inflect('efetuadas', reviews)} em ${executions}.`}
        />
      )}
      <GridToolbar
        filters={filters}
        title={isNarrow ? undefined : Reviews}
        placeholder={`Buscar por ID ${phrase('da', execution)}, ${words.target}, executor, revisor, ${words.form}...`}
        searchError={executionSearch.words.generalError}
      >
        {hasPermission('REVISOES_EXPORTAR') && (
          <ExportButton
            source={{
              title: `${Reviews} de ${executions}`,
              names: { sheet: 'Revisões', spreadsheetFile: 'revisoes-execucoes', pdfFile: Reviews },
              columns: [EXECUTION_NUMBER_COLUMN, ...columns.visible],
              recordCount: list.query.data && !list.isWaiting ? list.total : undefined,
              // Hands over the rows that the list has already matched. The count above stays
              // undefined until data is there and the list has stopped waiting, so the export
              // isn't given an outdated number.
              loadRows: () => list.matching,
              filters: reviewing.summary,
            }}
          />
        )}
        <ColumnsButton columns={columns} />
        <FilterDrawer
          filters={{ ...filters, definitions: kept }}
          description={`${list.total} de ${list.query.data?.length ?? 0} ${reviews} ${inflect('exibidas', reviews)}`}
        >
          {number && (
            <ExecutionNumberField
              label={number.label}
              value={filters.values.numero_execucao}
              onChange={(typed) => filters.change({ numero_execucao: typed })}
              search={executionSearch}
            />
          )}
        </FilterDrawer>
      </GridToolbar>
      <ListContent
        loadingText={`Carregando ${reviews}...`}
        label={Reviews}
        list={list}
        columns={columns}
        fixedColumns={[EXECUTION_NUMBER_COLUMN]}
        minWidth={1100}
        rowKey={({ id }) => id}
        onOpen={open}
        rowActions={(row) => [
          isOpenReview(row.status)
            ? {
                label: `Revisar ${execution}`,
                word: 'Revisar',
                isMain: true,
                icon: RateReviewIcon,
                // Leads to the same page as the action for decided reviews; the status changes
                // only the wording, the icon and the emphasis.
                onClick: () => open(row),
              }
            : {
                label: `Visualizar ${review}`,
                word: 'Visualizar',
                icon: VisibilityIcon,
                onClick: () => open(row),
              },
        ]}
        emptyText={
          list.query.data?.length
            ? 'Nenhum resultado para os filtros selecionados.'
            : 'Não há registros para exibir.'
        }
        byDay={{ dateOf: (row) => row.created_at, noun: [review, reviews] }}
        card={(row) => buildReviewCardContent(row, words)}
      />
    </GridPage>
  );
}

/** Columns that the card shows in a special way, or not at all; others become lines of text. */
const CARD_COLUMNS = [
  'numero_execucao',
  'status',
  'formulario',
  'alvo',
  'criadaEm',
  'revisadaEm',
  'finalizadaEm',
  'executor',
  'executorReal',
  'revisor',
];

/**
 * Builds a card's title and body from the row, with a replacement text for a missing form or
 * target. The date line has two forms: with `revisado_em` set it reads "Revisada em" and that
 * time, otherwise "Entrou em revisão" and `created_at`. Label and value test the same field, so
 * change them together. A column that the body starts to show belongs in `CARD_COLUMNS` too, or
 * its value would also appear as a line of text.
 */
function buildReviewCardContent(row: ReviewListRow, { Form, Target }: PortalWords) {
  // `||` rather than `??`, so an empty name gets the replacement text as well.
  const form = row.formulario_nome || `${Form} não ${inflect('informada', Form)}`;
  return {
    title: (
      <Stack direction="row" spacing={1} sx={{ alignItems: 'center', justifyContent: 'space-between' }}>
        <Typography variant="body2" sx={{ fontWeight: 700 }}>
          ID {formatExecutionNumber(row.numero_execucao)}
        </Typography>
        {renderReviewStatusChip(row)}
      </Stack>
    ),
    body: (
      <div>
        <Typography noWrap title={form} sx={{ fontWeight: 700 }}>
          {form}
        </Typography>
        <Typography variant="body2">
          {row.alvo_nome ? formatTarget(row) : `${Target} não ${inflect('informada', Target)}`}
        </Typography>
        <Typography variant="body2">
          {row.revisado_em ? 'Revisada em: ' : 'Entrou em revisão: '}
          {formatCellValue(row.revisado_em ?? row.created_at, 'datetime')}
        </Typography>
      </div>
    ),
    tells: CARD_COLUMNS,
  };
}
