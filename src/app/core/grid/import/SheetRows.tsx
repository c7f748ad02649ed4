import { Box } from '@mui/material';
import type { GridColumn } from '../columns/gridColumns';
import { DataTable } from '../table/DataTable';

interface SheetRowsProps<Row> {
  label?: string;
  rows: Row[];
  columns: GridColumn<Row>[];
}

/** The rows of a sheet that is to be imported, or was. */
export function SheetRows<Row extends { linha: number }>(props: SheetRowsProps<Row>) {
  const { label = 'Linhas da planilha', rows, columns } = props;
  return (
    // codes and names come as they were typed, without a place to break them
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
