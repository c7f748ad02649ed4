import { Alert, Box, Button, DialogActions, DialogContent, Stack } from '@mui/material';
import type { ReactNode } from 'react';
import { errorText } from '../../../../client/errors';
import { useProtectedExit } from '../../exit/useProtectedExit';
import { useIsPhone } from '../../layout/useIsPhone';
import { usePersistentOutcome } from '../../layout/usePersistentOutcome';
import { BaseDialog } from '../../widgets/dialogs/BaseDialog';
import { DialogTitleWithClose } from '../../widgets/dialogs/DialogTitleWithClose';
import { showWarningNotice } from '../../widgets/notices/notice';
import { ImportFileBar } from './ImportFileBar';
import { ImportProgressBar } from './ImportProgressBar';
import type { SpreadsheetImport } from './useSpreadsheetImport';

interface ImportDialogProps {
  title: string;
  exchange: SpreadsheetImport<unknown, unknown>;
  /** What people should know before they fill in the template. */
  information: string;
  /** How many rows of the preview would be taken over. */
  importableCount: number;
  /** Says that none would be. */
  nothingImportable?: string;
  /** The question before the import begins. Without one it begins at once. */
  question?: string;
  /** How the import is to treat what it finds. */
  choices?: ReactNode;
  /** What the import has done. It takes the place of everything else. */
  outcome?: ReactNode;
  /** Stands beside the way out. */
  action?: ReactNode;
  /** What the preview says. */
  children: ReactNode;
  onClose: () => void;
}

/** What the imports of all lists have in common: template, file, check, progress and how it ended. */
export function ImportDialog(props: ImportDialogProps) {
  const { title, exchange, information, importableCount, choices, outcome, children, onClose } = props;
  const { isImporting, checkFailure } = exchange;
  const isFullScreen = useIsPhone();
  const exit = useProtectedExit({
    enabled: exchange.file !== null && !outcome,
    // it can't be called back, and how it ended is told here only
    onRequest: isImporting
      ? () => showWarningNotice('Aguarde o fim da importação para ver o resultado.')
      : undefined,
  });
  const leave = () => exit.requestExit(onClose);
  usePersistentOutcome(title, outcome);

  return (
    <>
      <BaseDialog
        open
        fullWidth
        maxWidth="lg"
        fullScreen={isFullScreen}
        busy={isImporting}
        onClose={leave}
        onStopWaiting={() => exit.bypassAndRun(onClose)}
      >
        <DialogTitleWithClose onClose={leave} disabled={isImporting}>
          {title}
        </DialogTitleWithClose>
        <DialogContent>
          {outcome ?? (
            <Stack spacing={2}>
              <Alert
                severity="info"
                action={
                  <Button
                    color="inherit"
                    loading={exchange.isLoadingTemplate}
                    onClick={exchange.loadTemplate}
                    sx={{ whiteSpace: 'nowrap' }}
                  >
                    Baixar modelo
                  </Button>
                }
              >
                {information}
              </Alert>
              {/* open while the file is checked, or the keyboard would lose its place with every choice */}
              {choices && (
                <Box inert={isImporting} sx={{ opacity: isImporting ? 0.6 : undefined }}>
                  {choices}
                </Box>
              )}
              <ImportFileBar
                exchange={exchange}
                importableCount={importableCount}
                nothingImportable={props.nothingImportable}
                question={props.question}
              />
              {checkFailure && (
                <Alert
                  severity="error"
                  action={<Button onClick={exchange.checkAgain}>Tentar novamente</Button>}
                >
                  {errorText(checkFailure)}
                </Alert>
              )}
              {isImporting && (
                <ImportProgressBar progress={exchange.progress ?? { current: 0, total: importableCount }} />
              )}
              {children}
            </Stack>
          )}
        </DialogContent>
        <DialogActions>
          {props.action}
          <Button onClick={leave} disabled={isImporting}>
            {outcome ? 'Fechar' : 'Cancelar'}
          </Button>
        </DialogActions>
      </BaseDialog>
      {exit.dialog}
    </>
  );
}
