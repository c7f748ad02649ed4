import { Alert, Box, Stack } from '@mui/material';
import { type ReactNode, useState } from 'react';
import type {
  TargetImportMode,
  TargetImportPreview,
  TargetImportResult,
  TargetImportRow,
} from '../../../client/records/targetImport';
import { phrase } from '../../../text/words/agreement';
import { lowerFirst } from '../../../text/words/casing';
import { ImportDialog } from '../../core/grid/import/ImportDialog';
import { ImportTiles } from '../../core/grid/import/ImportTiles';
import { useSpreadsheetImport } from '../../core/grid/import/useSpreadsheetImport';
import { DataTable } from '../../core/grid/table/DataTable';
import type { PortalWords } from '../../core/vocabulary/portalWords';
import { usePortalWords } from '../../core/vocabulary/usePortalNomenclature';
import { ImportModeChoice } from './ImportModeChoice';
import { importOutcomeText } from './targetImport';
import { targetImportColumns } from './targetImportColumns';

/** Creates and updates many targets at once from a spreadsheet. */
export function TargetImportDialog({ onClose }: { onClose: () => void }) {
  const words = usePortalWords(lowerFirst);
  const { Targets, targets, classifications, responsibles } = words;
  const [classificationMode, setClassificationMode] = useState<TargetImportMode>('ADICIONAR');
  const [responsibleMode, setResponsibleMode] = useState<TargetImportMode>('ADICIONAR');
  const exchange = useSpreadsheetImport<TargetImportPreview, TargetImportResult>({
    endpoint: '/alvos/importacao',
    templateName: 'modelo_importacao_alvos.xlsx',
    fields: { modo_classificacoes: classificationMode, modo_responsaveis: responsibleMode },
    changes: 'target',
  });
  const { preview, result } = exchange;
  const refused = preview?.rows.filter(({ acao }) => acao === 'ERRO') ?? [];

  return (
    <ImportDialog
      title={`Importar ${Targets} por planilha`}
      exchange={exchange}
      information={`O código de ${words.responsible} para indicar o principal é opcional. Separe vários códigos de ${responsibles} por ponto e vírgula; campos em branco preservam os vínculos. A visualização posterior depende das permissões do perfil.`}
      importableCount={preview?.summary.linhasValidas ?? 0}
      choices={
        <Stack direction={{ md: 'row' }} useFlexGap spacing={2}>
          <ImportModeChoice
            legend={`Tratamento ${phrase('das', classifications)} ao atualizar ${Targets}`}
            labels={{ ADICIONAR: 'Adicionar à lista atual', REDEFINIR: 'Redefinir a lista informada' }}
            value={classificationMode}
            onChange={setClassificationMode}
          />
          <ImportModeChoice
            legend={`Tratamento de ${responsibles} ao atualizar ${Targets}`}
            labels={{
              ADICIONAR: `Adicionar à lista atual de ${responsibles}`,
              REDEFINIR: `Redefinir a lista de ${responsibles}`,
            }}
            value={responsibleMode}
            onChange={setResponsibleMode}
          />
        </Stack>
      }
      outcome={
        result && (
          <ImportOutcome result={result} targets={targets}>
            {refused.length > 0 && <SheetRows label="Linhas com erro" rows={refused} words={words} />}
          </ImportOutcome>
        )
      }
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
          <SheetRows label="Linhas da planilha" rows={preview.rows} words={words} />
        </>
      )}
    </ImportDialog>
  );
}

interface SheetRowsProps {
  label: string;
  rows: TargetImportRow[];
  words: PortalWords;
}

function SheetRows({ label, rows, words }: SheetRowsProps) {
  return (
    // codes and names come as they were typed, without a place to break them
    <Box sx={{ overflowWrap: 'anywhere' }}>
      <DataTable
        label={label}
        list={{ rows }}
        columns={{ visible: targetImportColumns(words) }}
        rowKey={(row) => String(row.linha)}
        maxHeight="50dvh"
        emptyText="Nenhuma linha de dados encontrada na planilha."
      />
    </Box>
  );
}

interface ImportOutcomeProps {
  result: TargetImportResult;
  targets: string;
  /** The rows that weren't taken over: whoever corrects them needs to see why. */
  children: ReactNode;
}

function ImportOutcome({ result, targets, children }: ImportOutcomeProps) {
  const { criadas = 0, ignoradas = 0 } = result.summary;
  return (
    <Stack spacing={2}>
      <Alert severity={ignoradas > 0 ? 'warning' : 'success'}>{importOutcomeText(result)}</Alert>
      {criadas > 0 && (
        <Alert severity="info">
          A criação foi confirmada. A visualização posterior de {targets} depende das permissões e do escopo
          operacional do seu perfil.
        </Alert>
      )}
      {children}
    </Stack>
  );
}
