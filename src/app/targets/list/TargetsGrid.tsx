/*
 * Assembles the page for managing targets: toolbar, table, editor and import dialog. The list
 * state comes from useTargetList and goes to both toolbar and table, so filters and columns act on
 * the same data. Table, toolbar and editor share one records object, through which a press on a
 * create or edit action reaches the editor. Each toolbar action that creates, imports or exports
 * depends on its own permission.
 */
import AddIcon from '@mui/icons-material/Add';
import UploadFileIcon from '@mui/icons-material/UploadFile';
import { useState } from 'react';
import { ColumnsButton } from '../../core/grid/columns/ColumnsButton';
import { ExportButton } from '../../core/grid/exports/ExportButton';
import { FilterDrawer } from '../../core/grid/filters/FilterDrawer';
import { GridPage } from '../../core/grid/GridPage';
import { GridToolbar } from '../../core/grid/GridToolbar';
import { useIsNarrowScreen } from '../../core/layout/useIsNarrowScreen';
import { useAuth } from '../../core/session/authContext';
import { ActionButton } from '../../core/widgets/ActionButton';
import { PageHeader } from '../../core/widgets/PageHeader';
import { TargetImportDialog } from '../import/TargetImportDialog';
import { TargetEditor } from './TargetEditor';
import { TargetsTable } from './TargetsTable';
import { useTargetActions } from './useTargetActions';
import { useTargetCreationFromExecution } from './useTargetCreationFromExecution';
import { useTargetList } from './useTargetList';

/** Administrators' list of targets, with filters, import, export and editing. */
export function TargetsGrid() {
  const { hasPermission } = useAuth();
  const { words, filters, options, list, columns, exported } = useTargetList();
  const { Targets, targets } = words;
  // On narrow screens the title moves from the toolbar to a page header, so it appears only once.
  const isNarrow = useIsNarrowScreen();
  const [isImporting, setIsImporting] = useState(false);
  const records = useTargetActions();
  const mayCreate = hasPermission('LOCAIS_CRIAR');
  // Gets the same create function as the toolbar button, so a creation requested from an execution
  // opens the same editor. The permission is passed in because this hook runs on every render,
  // whether or not the user may create.
  const creationRequest = useTargetCreationFromExecution(mayCreate, records.create);

  // The editor stays mounted and opens through records, while the import dialog is mounted only
  // during an import and so starts with fresh modes each time. Cancelling and completing a
  // creation both call returnToExecution. Closing or saving an existing target calls neither
  // callback.
  return (
    <GridPage>
      {isNarrow && <PageHeader title={Targets} subtitle={`Gerencie registros: ${targets}.`} />}
      <GridToolbar
        filters={filters}
        title={isNarrow ? undefined : Targets}
        placeholder={`Buscar por nome, código, ${words.responsible} ou cidade...`}
      >
        {mayCreate && (
          <ActionButton label={`Criar ${words.Target}`} onClick={records.create}>
            <AddIcon />
          </ActionButton>
        )}
        {hasPermission('LOCAIS_IMPORTAR') && (
          <ActionButton label="Importar" onClick={() => setIsImporting(true)}>
            <UploadFileIcon />
          </ActionButton>
        )}
        {hasPermission('LOCAIS_EXPORTAR') && <ExportButton label="Exportar" source={exported} />}
        <ColumnsButton
          label="Seleção de colunas"
          heading="Colunas da tabela"
          restoresAbove
          columns={columns}
        />
        <FilterDrawer title="Filtros" filters={filters} options={options} hidesIdleReset />
      </GridToolbar>
      <TargetsTable {...{ words, list, columns, records }} />
      <TargetEditor
        records={records}
        onCancel={creationRequest.returnToExecution}
        onCreated={creationRequest.returnToExecution}
      />
      {isImporting && <TargetImportDialog onClose={() => setIsImporting(false)} />}
      {records.confirmation}
    </GridPage>
  );
}
