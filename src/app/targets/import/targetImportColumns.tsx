/*
 * Defines the columns of the import preview, in the order in which they appear. Plain values use
 * the shared column builders, while responsible users and errors need their own definitions,
 * because several values of a row are combined in one cell.
 */
import { Typography } from '@mui/material';
import type { TargetImportRow } from '../../../client/records/targetImport';
import { textOrDash } from '../../../text/cells';
import type { GridColumn } from '../../core/grid/columns/gridColumns';
import { ImportedCell } from '../../core/grid/import/ImportedCell';
import {
  createImportActionColumn,
  createImportPreviewColumn,
  SHEET_LINE_COLUMN,
} from '../../core/grid/import/importColumns';
import type { PortalWords } from '../../core/vocabulary/portalWords';
import { describeImportedResponsibles } from './describeImportedResponsibles';

export function targetImportColumns(words: PortalWords): GridColumn<TargetImportRow>[] {
  return [
    SHEET_LINE_COLUMN,
    createImportActionColumn('Ação'),
    createImportPreviewColumn('codigo', 'Código', 100),
    createImportPreviewColumn('alvo', words.Target, 144),
    {
      key: 'responsaveis',
      label: words.Responsibles,
      minWidth: 266,
      wraps: true,
      // The column's text holds only the principal, while the cell below also displays the other
      // users and the changed links.
      text: (row) => textOrDash(describeImportedResponsibles(row).principal),
      cell: (row) => <ImportedResponsibles row={row} words={words} />,
    },
    createImportPreviewColumn('classificacoes', words.Classifications, 122),
    createImportPreviewColumn('status', 'Status', 106),
    {
      key: 'erros',
      label: 'Erros',
      minWidth: 194,
      wraps: true,
      // Two errors A and B become "A | B". An empty list joins to an empty string, which the dash
      // replaces.
      text: (row) => row.erros.join(' | ') || '—',
    },
  ];
}

/**
 * Shows up to three lines. The last appears only for updates that add or remove links: with 10
 * added and nothing removed, it reads "Vínculos: + 10 · − —".
 */
function ImportedResponsibles({ row, words }: { row: TargetImportRow; words: PortalWords }) {
  const { prefix, principal, others, change } = describeImportedResponsibles(row);
  return (
    <>
      <Typography variant="body2">
        {prefix} — {words.responsible} principal: <ImportedCell value={principal} />
      </Typography>
      <Typography variant="caption" component="p">
        Demais {words.responsibles}: <ImportedCell value={others} />
      </Typography>
      {change && (
        <Typography variant="caption" component="p">
          {change}
        </Typography>
      )}
    </>
  );
}
