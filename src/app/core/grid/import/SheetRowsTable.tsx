/*
 * Shows rows of a sheet in a table of limited height, both for the preview and for the refused
 * rows beside a result.
 */
import { Box } from '@mui/material';
import type { GridColumn } from '../columns/gridColumns';
import { DataTable } from '../table/DataTable';

interface SheetRowsTableProps<Row> {
  label?: string;
  rows: Row[];
  columns: GridColumn<Row>[];
}

/**
 * `linha` identifies a row in the table, so it must be unique within `rows`.
 */
export function SheetRowsTable<Row extends { linha: number }>(props: SheetRowsTableProps<Row>) {
  const { label = 'Linhas da planilha', rows, columns } = props;
  return (
    // long codes and names may have no spaces to break at
    <Box sx={{ overflowWrap: 'anywhere' }}>
      <DataTable
        label={label}
        list={{ rows }}
        columns={{ visible: columns }}
        rowKey={(row) => String(row.linha)}
        maxHeight="50dvh"
        emptyText="Nenhuma linha de dados encontrada na planilha."
      />
    </Box>
  );
}
