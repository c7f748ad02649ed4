/*
 * Renders the row of buttons for a result: close or back, full screen, the next step and the PDF
 * export, with alerts for failed attempts underneath. `ExecutionResultActions` keeps one failure
 * text for each of the two actions and passes the setters down as `FailureListener`. A button
 * empties its own text when an attempt begins and fills it if the attempt fails. As the texts are
 * separate, a new PDF export doesn't wipe out the error of a failed start.
 */
import ArrowBackIcon from '@mui/icons-material/ArrowBack';
import CloseIcon from '@mui/icons-material/Close';
import OpenInFullIcon from '@mui/icons-material/OpenInFull';
import PictureAsPdfIcon from '@mui/icons-material/PictureAsPdf';
import PlayArrowIcon from '@mui/icons-material/PlayArrow';
import { Alert, Box, Button, Stack, Tooltip } from '@mui/material';
import { isCancel } from 'axios';
import { useState } from 'react';
import { Link, useLocation } from 'react-router';
import { apiPath } from '../../../../client/apiPath';
import type { ExecutionRecord } from '../../../../form/records/executionRecords';
import { formatExecutionNumber } from '../../../../text/executionNumbers';
import { phrase } from '../../../../text/words/agreement';
import { GeolocationRequirementDialog } from '../../../core/location/requirement/GeolocationRequirementDialog';
import { downloadFile } from '../../../core/media/mediaDownloads';
import { withReturnTo } from '../../../core/routes/addresses/internalPaths';
import { useBusyAction } from '../../../core/saving/useBusyAction';
import { usePortalWords } from '../../../core/vocabulary/usePortalWords';
import { useIsMounted } from '../../../core/widgets/useIsMounted';
import type { LoadedResult } from '../useExecutionResult';
import type { NextStep } from './nextStep';
import { useOpenExecutionForm } from './useOpenExecutionForm';

interface ExecutionResultActionsProps {
  result: LoadedResult;
  /**
   * Null hides the button for the next step; the other buttons don't depend on it.
   */
  step: NextStep | null;
  back: { path: string; label: string };
  /** Closes the dialog, if the result is shown in one. */
  onClose?: () => void;
}

export function ExecutionResultActions({ result, step, back, onClose }: ExecutionResultActionsProps) {
  const { execution } = result.structure;
  // True only while there is no media yet and the query is still loading. A query that ends
  // without media therefore doesn't block the export for good, and a reload with media already
  // present doesn't disable it.
  const isLoadingMedia = !result.media && result.mediaQuery.isLoading;
  // Path and query together become the return address of the full page, so that coming back from
  // there restores this page with its filters or open dialog, as far as the address holds them.
  const { pathname, search } = useLocation();
  // errors stay until the next attempt, as the user may be looking away when one appears
  const [startFailure, setStartFailure] = useState('');
  const [pdfFailure, setPdfFailure] = useState('');
  return (
    <>
      <Stack direction="row" useFlexGap spacing={1} sx={{ flexWrap: 'wrap', mb: 2 }}>
        {onClose ? (
          <Button startIcon={<CloseIcon />} onClick={onClose}>
            Fechar
          </Button>
        ) : (
          <Button component={Link} to={back.path} startIcon={<ArrowBackIcon />}>
            {back.label}
          </Button>
        )}
        <Box sx={{ flex: 1 }} />
        {onClose && (
          <Button
            component={Link}
            to={withReturnTo(apiPath`/execucoes/${execution.id}`, pathname + search)}
            startIcon={<OpenInFullIcon />}
          >
            Abrir em tela completa
          </Button>
        )}
        {step && <NextStepButton result={result} step={step} onFailure={setStartFailure} />}
        {canExportExecutionPdf(execution) && (
          // disabled while photos load: users should see first what the PDF will contain
          <ExportPdfButton execution={execution} disabled={isLoadingMedia} onFailure={setPdfFailure} />
        )}
      </Stack>
      <FailureAlert text={pdfFailure} />
      <FailureAlert text={startFailure} onClose={() => setStartFailure('')} />
    </>
  );
}

/**
 * An empty text renders nothing. Without `onClose` the alert has no close button, so the PDF error
 * goes away only when the next export begins, while the start error can also be dismissed.
 */
function FailureAlert({ text, onClose }: { text: string; onClose?: () => void }) {
  return (
    text && (
      <Alert severity="error" onClose={onClose} sx={{ mb: 2 }}>
        {text}
      </Alert>
    )
  );
}

/** Called with the error of a failed attempt, and with an empty text when the next one begins. */
type FailureListener = (text: string) => void;

interface NextStepButtonProps {
  result: LoadedResult;
  step: NextStep;
  onFailure: FailureListener;
}

function NextStepButton({ result, step, onFailure }: NextStepButtonProps) {
  // `start` is null while nothing is being started. Otherwise the button shows as loading, and its
  // label changes to the progress text if there is one.
  const { startExecution, openRunner, start, requirement } = useOpenExecutionForm(result, onFailure);
  return (
    <>
      <Button
        variant="contained"
        color={step.isCorrection ? 'warning' : 'primary'}
        startIcon={<PlayArrowIcon />}
        loading={start !== null}
        loadingPosition="start"
        onClick={step.kind === 'start' ? startExecution : openRunner}
      >
        {start?.progress ?? step.label}
      </Button>
      <GeolocationRequirementDialog {...requirement} />
    </>
  );
}

/**
 * Offers the PDF once the execution is past filling and has a form snapshot. A cancelled execution
 * with a snapshot passes; one in progress fails, and so does a finished one without a snapshot.
 */
const canExportExecutionPdf = ({ status, formulario_snapshot }: ExecutionRecord) =>
  status !== 'PENDENTE' && status !== 'EM_ANDAMENTO' && Boolean(formulario_snapshot);

interface ExportPdfButtonProps {
  execution: ExecutionRecord;
  disabled: boolean;
  onFailure: FailureListener;
}

function ExportPdfButton({ execution, disabled, onFailure }: ExportPdfButtonProps) {
  const words = usePortalWords();
  const { busy, run } = useBusyAction();
  const isShown = useIsMounted();

  // Runs inside `run`, which supplies `busy` for the button and receives the errors that are
  // thrown again here.
  async function save() {
    // Must come before the download, or the old error would stay visible during the new attempt
    // and after it succeeds.
    onFailure('');
    const number = formatExecutionNumber(execution.numero_execucao);
    try {
      await downloadFile(apiPath`/execucoes/${execution.id}/pdf`, `${words.execution}_${number}.pdf`);
    } catch (failure) {
      // if the user has left the page, `useBusyAction` shows the error as a notice
      if (!isShown()) throw failure;
      // A cancelled download is not a failure to report, so the alert stays empty.
      if (isCancel(failure)) return;
      onFailure(`Não foi possível gerar o PDF ${phrase('da', words.Execution)}. Tente novamente.`);
    }
  }

  return (
    <Tooltip title={`Exportar PDF ${phrase('da', words.Execution)}`} describeChild>
      {/* a disabled button emits no pointer events, which the tooltip needs */}
      <span>
        <Button
          variant="outlined"
          data-testid="execution-export-pdf-button"
          startIcon={<PictureAsPdfIcon />}
          disabled={disabled}
          loading={busy}
          loadingPosition="start"
          onClick={() => run(save)}
        >
          {busy ? 'Exportando...' : 'Exportar PDF'}
        </Button>
      </span>
    </Tooltip>
  );
}
