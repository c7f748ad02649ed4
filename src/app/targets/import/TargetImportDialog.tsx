/*
 * Sets up the spreadsheet import for targets and displays it in the general import dialog. The two
 * modes chosen here go into the import's fields, while useSpreadsheetImport gets the endpoint, the
 * schemas and the callback for changes. Its result is passed to the dialog as one object, together
 * with the columns, the texts and the mode choices.
 */
import { Stack } from '@mui/material';
import { useState } from 'react';
import { recordImportResult } from '../../../client/records/recordImport';
import { type TargetImportMode, targetImportPreview } from '../../../client/records/targetImport';
import { phrase } from '../../../text/words/agreement';
import { lowerFirst } from '../../../text/words/casing';
import { RecordImportDialog, toImportCounts } from '../../core/grid/import/RecordImportDialog';
import { useSpreadsheetImport } from '../../core/grid/import/useSpreadsheetImport';
import { usePortalWords } from '../../core/vocabulary/usePortalWords';
import { useOfflineTargetsUpdate } from '../phone/useOfflineTargetsUpdate';
import { ImportModeChoice } from './ImportModeChoice';
import { targetImportColumns } from './targetImportColumns';

/** Creates and updates many targets at once from a spreadsheet. */
export function TargetImportDialog({ onClose }: { onClose: () => void }) {
  const words = usePortalWords(lowerFirst);
  const { Targets, targets, classifications, responsibles } = words;
  // Both modes start as ADICIONAR, so replacing existing lists takes a deliberate choice. They are
  // independent: choosing REDEFINIR only here gives modo_classificacoes = REDEFINIR and
  // modo_responsaveis = ADICIONAR.
  const [classificationMode, setClassificationMode] = useState<TargetImportMode>('ADICIONAR');
  const [responsibleMode, setResponsibleMode] = useState<TargetImportMode>('ADICIONAR');
  const { updateAfterChange } = useOfflineTargetsUpdate();
  // The fields object is built anew on each render, so it carries the modes as currently selected.
  // Its keys are the names of the import's fields and must not be renamed along with the state
  // variables.
  const exchange = useSpreadsheetImport({
    endpoint: '/alvos/importacao',
    templateName: 'modelo_importacao_alvos.xlsx',
    preview: targetImportPreview,
    result: recordImportResult,
    figures: toImportCounts,
    fields: { modo_classificacoes: classificationMode, modo_responsaveis: responsibleMode },
    changes: 'target',
    onChanged: updateAfterChange,
  });

  // The legends limit both choices to updates of targets, and the information text tells users
  // that blank cells keep the existing links.
  return (
    <RecordImportDialog
      title={`Importar ${Targets} por planilha`}
      exchange={exchange}
      information={`O código de ${words.responsible} para indicar o principal é opcional. Separe vários códigos de ${responsibles} por ponto e vírgula; campos em branco preservam os vínculos. A visualização posterior depende das permissões do perfil.`}
      columns={targetImportColumns(words)}
      createdNote={`A criação foi confirmada. A visualização posterior de ${targets} depende das permissões e do escopo operacional do seu perfil.`}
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
      onClose={onClose}
    />
  );
}
