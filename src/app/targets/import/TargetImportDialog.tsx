import { Alert, Box, Stack } from '@mui/material';
import { useState } from 'react';
import type {
  TargetImportMode,
  TargetImportPreview,
  TargetImportResult,
} from '../../../client/records/targetImport';
import { contractionDoOf } from '../../../text/words/articles';
import { ImportDialog } from '../../core/grid/import/ImportDialog';
import { ImportTiles } from '../../core/grid/import/ImportTiles';
import { useSpreadsheetImport } from '../../core/grid/import/useSpreadsheetImport';
import { DataTable } from '../../core/grid/table/DataTable';
import { useAuth } from '../../core/session/authContext';
import { usePortalNomenclature } from '../../core/vocabulary/usePortalNomenclature';
import { targetQueryKeys } from '../targetQueries';
import { buildTargetLabelSet } from '../targetRecord';
import { ImportModeChoice } from './ImportModeChoice';
import { importOutcomeText } from './targetImport';
import { targetImportColumns } from './targetImportColumns';

/** Creates and updates many targets at once from a spreadsheet. */
export function TargetImportDialog({ onClose }: { onClose: () => void }) {
  const labels = buildTargetLabelSet(usePortalNomenclature().nomenclaturas);
  const { targetPlural, targetPluralLower, classificationPluralLower, responsiblePluralLower } = labels;
  const keys = targetQueryKeys(useAuth().session?.user);
  const [classificationMode, setClassificationMode] = useState<TargetImportMode>('ADICIONAR');
  const [responsibleMode, setResponsibleMode] = useState<TargetImportMode>('ADICIONAR');
  const exchange = useSpreadsheetImport<TargetImportPreview, TargetImportResult>({
    endpoint: '/alvos/importacao',
    templateName: 'modelo_importacao_alvos.xlsx',
    fields: { modo_classificacoes: classificationMode, modo_responsaveis: responsibleMode },
    refreshes: [keys.grid, keys.filterOptions],
  });
  const { preview, result } = exchange;

  return (
    <ImportDialog
      title={`Importar ${targetPlural} por planilha`}
      exchange={exchange}
      information={`O código de ${labels.responsibleSingularLower} para indicar o principal é opcional. Separe vários códigos de ${responsiblePluralLower} por ponto e vírgula; campos em branco preservam os vínculos. A visualização posterior depende das permissões do perfil.`}
      importableCount={preview?.summary.linhasValidas ?? 0}
      choices={
        <Stack direction={{ md: 'row' }} useFlexGap spacing={2}>
          <ImportModeChoice
            legend={`Tratamento ${contractionDoOf(labels.classificationSingular)}s ${classificationPluralLower} ao atualizar ${targetPlural}`}
            labels={{ ADICIONAR: 'Adicionar à lista atual', REDEFINIR: 'Redefinir a lista informada' }}
            value={classificationMode}
            onChange={setClassificationMode}
          />
          <ImportModeChoice
            legend={`Tratamento de ${responsiblePluralLower} ao atualizar ${targetPlural}`}
            labels={{
              ADICIONAR: `Adicionar à lista atual de ${responsiblePluralLower}`,
              REDEFINIR: `Redefinir a lista de ${responsiblePluralLower}`,
            }}
            value={responsibleMode}
            onChange={setResponsibleMode}
          />
        </Stack>
      }
      outcome={result && <ImportOutcome result={result} targetPluralLower={targetPluralLower} />}
      onClose={onClose}
    >
      {preview && (
        <>
          <ImportTiles
            tiles={[
              ['Linhas lidas', preview.summary.totalLinhas],
              ['Válidas', preview.summary.linhasValidas],
              ['Com erro', preview.summary.linhasComErro],
              ['Criar', preview.summary.criar],
              ['Atualizar', preview.summary.atualizar],
              ['Sem alteração', preview.summary.semAlteracao],
            ]}
          />
          {/* codes and names come as they were typed, without a place to break them */}
          <Box sx={{ overflowWrap: 'anywhere' }}>
            <DataTable
              label="Linhas da planilha"
              list={preview}
              columns={{ visible: targetImportColumns(labels) }}
              rowKey={(row) => String(row.linha)}
              maxHeight="50dvh"
              emptyText="Nenhuma linha de dados encontrada na planilha."
            />
          </Box>
        </>
      )}
    </ImportDialog>
  );
}

interface ImportOutcomeProps {
  result: TargetImportResult;
  targetPluralLower: string;
}

function ImportOutcome({ result, targetPluralLower }: ImportOutcomeProps) {
  const { criadas = 0, ignoradas = 0 } = result.summary;
  return (
    <Stack spacing={2}>
      <Alert severity={ignoradas > 0 ? 'warning' : 'success'}>{importOutcomeText(result)}</Alert>
      {criadas > 0 && (
        <Alert severity="info">
          A criação foi confirmada. A visualização posterior de {targetPluralLower} depende das permissões e
          do escopo operacional do seu perfil.
        </Alert>
      )}
    </Stack>
  );
}
