/** Columns that the previews of all imports share. */
import { Chip, type ChipProps } from '@mui/material';
import { textOrDash } from '../../../../text/cells';
import type { GridColumn } from '../columns/gridColumns';
import { ImportedCell } from './ImportedCell';

export interface SheetRow {
  linha: number;
  acao: string;
}

export const SHEET_LINE_COLUMN: GridColumn<SheetRow> = {
  key: 'linha',
  label: 'Linha',
  minWidth: 76,
  align: 'right',
  text: ({ linha }) => String(linha),
};

const ACTIONS: Record<string, Pick<ChipProps, 'label' | 'color' | 'variant'>> = {
  CRIAR: { label: 'Criar', color: 'success' },
  ATUALIZAR: { label: 'Atualizar', color: 'info' },
  SEM_ALTERACAO: { label: 'Sem alteração', variant: 'outlined' },
  ERRO: { label: 'Com erro', color: 'error' },
};

/**
 * Column for what the server will do with a row. Unknown actions are labelled `otherText` or, without it, by their
 * code.
 */
export function createImportActionColumn(label: string, otherText?: string): GridColumn<SheetRow> {
  return {
    key: 'acao',
    label,
    minWidth: 124,
    text: ({ acao }) => acao,
    cell: ({ acao }) => <Chip size="small" {...(ACTIONS[acao] ?? { label: otherText ?? acao })} />,
  };
}

/** Column that shows a cell of the sheet as it was read. */
export function createImportPreviewColumn<Key extends string>(
  key: Key,
  label: string,
  minWidth: number,
): GridColumn<Record<Key, string | null>> {
  return {
    key,
    label,
    minWidth,
    wraps: true,
    text: (row) => textOrDash(row[key]),
    cell: (row) => <ImportedCell value={row[key]} />,
  };
}
