import { Alert, Box, Button, DialogActions, DialogContent, Stack } from '@mui/material';
import type { ReactNode } from 'react';
import { errorText } from '../../../../client/errors';
import { useProtectedExit } from '../../exit/useProtectedExit';
import { useIsPhoneWidth } from '../../layout/useIsPhoneWidth';
import { useKeepResultAfterPortalSwitch } from '../../layout/useKeepResultAfterPortalSwitch';
import { BaseDialog } from '../../widgets/dialogs/BaseDialog';
import { DialogTitleWithClose } from '../../widgets/dialogs/DialogTitleWithClose';
import { showWarningNotice } from '../../widgets/notices/notice';
import { ImportFileBar } from './ImportFileBar';
import { ImportProgressBar } from './ImportProgressBar';
import type { SpreadsheetImport } from './useSpreadsheetImport';

interface ImportDialogProps {
  title: string;
  exchange: SpreadsheetImport<unknown, unknown>;
  /** Instructions to read before filling in the template. */
  information: string;
  /** Number of rows in the preview that can be imported. */
  importableCount: number;
  /** Shown if no row can be imported. */
  nothingImportable?: string;
  /** Confirmation text. Without it, the import starts at once. */
  question?: string;
  /** Fields for further options of the import. */
  choices?: ReactNode;
  /** Result of the import. Replaces the rest of the content. */
  outcome?: ReactNode;
  /** Further button beside the one that closes the dialog. */
  action?: ReactNode;
  /** The preview. */
  children: ReactNode;
  onClose: () => void;
}

/** Dialog shared by all imports: template, file, validation, progress and result. */
export function ImportDialog(props: ImportDialogProps) {
  const { title, exchange, information, importableCount, choices, outcome, children, onClose } = props;
  const { isImporting, checkFailure } = exchange;
  const isFullScreen = useIsPhoneWidth();
  const exit = useProtectedExit({
    enabled: exchange.file !== null && !outcome,
    // an import can't be cancelled, and only this dialog shows its full result
    onRequest: isImporting
      ? () => showWarningNotice('Aguarde o fim da importação para ver o resultado.')
      : undefined,
  });
  const leave = () => exit.requestExit(onClose);
  useKeepResultAfterPortalSwitch(title, outcome);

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
              {/* not `inert` during validation, as the keyboard focus would be lost after each change */}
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
