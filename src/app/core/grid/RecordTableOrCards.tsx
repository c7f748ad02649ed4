import { Alert, Typography } from '@mui/material';
import type { ReactNode } from 'react';
import { useIsNarrowScreen } from '../layout/useIsNarrowScreen';
import { CardField } from './cards/CardField';
import { CardList } from './cards/CardList';
import { CardListControls } from './cards/CardListControls';
import type { DayGrouping } from './cards/DayGroupedCards';
import { RecordCard } from './cards/RecordCard';
import type { GridColumn } from './columns/gridColumns';
import { DataTable, type DataTableProps, getRowPressHandler } from './table/DataTable';
import { RowActions } from './table/RowActions';
import { RowCheckbox } from './table/SelectionCheckboxes';

interface CardContent {
  title: ReactNode;
  body: ReactNode;
  /**
   * Keys of columns that the card shows in its own layout, or omits. All others are listed below it, so that a new
   * column is never missing.
   */
  tells: readonly string[];
}

export interface RecordTableOrCardsProps<Row> extends DataTableProps<Row> {
  /** Own layout for the cards. By default, a card lists the columns one below the other. */
  card?: (row: Row) => CardContent;
  /** Key of the column that is the card's title. Default: the first column. */
  titleKey?: string;
  byDay?: DayGrouping<Row>;
}

/** Shows the rows of a list as a table or, on narrow screens, as cards with the same columns. */
export function RecordTableOrCards<Row>({ card, titleKey, byDay, ...table }: RecordTableOrCardsProps<Row>) {
  const isNarrow = useIsNarrowScreen();
  if (!isNarrow) return <DataTable {...table} />;
  const { label, list, rowKey, emptyText, columns, fixedColumns = [], rowActions, selection } = table;
  const shown = [...fixedColumns, ...columns.visible].sort(
    (a, b) => Number(b.key === titleKey) - Number(a.key === titleKey),
  );
  const buildCard = card ?? ((row: Row) => buildDefaultCard(row, shown));
  return (
    <CardList
      {...{ label, list, rowKey, emptyText, byDay }}
      tools={<CardListControls list={list} columns={shown} selection={selection} />}
    >
      {(row) => {
        const { title, body, tells } = buildCard(row);
        const others = shown.filter(({ key }) => !tells.includes(key));
        const actions = rowActions?.(row).filter((action) => action !== false) ?? [];
        const refusal = selection?.refusalOf?.(row);
        const reasons = new Set(actions.map((action) => action.refusal));
        return (
          <RecordCard
            isSelected={selection?.has(row)}
            onOpen={getRowPressHandler(row, table)}
            actions={actions.length > 0 && <RowActions actions={actions} inWords />}
          >
            {selection ? (
              <RowCheckbox row={row} selection={selection}>
                {title}
              </RowCheckbox>
            ) : (
              title
            )}
            {body}
            {others.map(({ key, label, text, cell }) => (
              <CardField key={key} label={label}>
                {cell?.(row) ?? text(row)}
              </CardField>
            ))}
            {refusal && <Alert severity="warning">{refusal}</Alert>}
            {[...reasons].map(
              (reason) =>
                reason &&
                reason !== refusal && (
                  <Typography key={reason} variant="body2" color="textSecondary">
                    {reason}
                  </Typography>
                ),
            )}
          </RecordCard>
        );
      }}
    </CardList>
  );
}

/** Default card, with the first column as its title. */
function buildDefaultCard<Row>(row: Row, [first]: GridColumn<Row>[]): CardContent {
  return {
    title: (
      <Typography component="div" sx={{ fontWeight: 700, overflowWrap: 'anywhere' }}>
        {first?.cell?.(row) ?? first?.text(row)}
      </Typography>
    ),
    body: null,
    tells: first ? [first.key] : [],
  };
}
