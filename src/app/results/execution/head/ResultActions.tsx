/*
 * Renders the row of buttons for a result: close or back, full screen, the next step and the PDF
 * export. The row itself keeps no state: `StepButton` takes its handlers and progress from
 * `useFilling`, and `PdfButton` takes its busy state from `useBusyAction`. A failed export is
 * reported as a notice, so nothing has to be passed back up to `ResultActions`.
 */
import ArrowBackIcon from '@mui/icons-material/ArrowBack';
import CloseIcon from '@mui/icons-material/Close';
import OpenInFullIcon from '@mui/icons-material/OpenInFull';
import PictureAsPdfIcon from '@mui/icons-material/PictureAsPdf';
import PlayArrowIcon from '@mui/icons-material/PlayArrow';
import { Box, Button, Stack } from '@mui/material';
import { isCancel } from 'axios';
import { Link, useLocation } from 'react-router';
import { apiPath } from '../../../../client/apiPath';
import type { ExecutionRecord } from '../../../../form/records/executionRecords';
import { formatExecutionNumber } from '../../../../text/executionNumbers';
import { phrase } from '../../../../text/words/agreement';
import { GeolocationRequirementDialog } from '../../../core/location/requirement/GeolocationRequirementDialog';
import { downloadFile } from '../../../core/media/mediaDownloads';
import { withReturnTo } from '../../../core/routes/addresses/internalPaths';
import { usePortalWords } from '../../../core/vocabulary/usePortalNomenclature';
import { showErrorNotice } from '../../../core/widgets/notices/notice';
import { useBusyAction } from '../../../core/widgets/useBusyAction';
import type { LoadedResult } from '../useExecutionResult';
import type { NextStep } from './nextStep';
import { useFilling } from './useFilling';

interface ResultActionsProps {
  result: LoadedResult;
  step: NextStep | null;
  /**
   * Its presence also switches the layout: a dialog gets a close button and a link to the full
   * page, while a page of its own gets the link from `back`.
   */
  back: { path: string; label: string };
  /** Of the dialog that shows the result over another page. */
  onClose?: () => void;
}

export function ResultActions({ result, step, back, onClose }: ResultActionsProps) {
  const { execution } = result.structure;
  // Both parts are needed for the return address of the full page, as the path alone would lose
  // the query.
  const { pathname, search } = useLocation();
  return (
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
      {step && <StepButton result={result} step={step} />}
      {hasPdf(execution) && <PdfButton execution={execution} />}
    </Stack>
  );
}

function StepButton({ result, step }: { result: LoadedResult; step: NextStep }) {
  // A `start` other than null puts the button into its loading state, and its progress text, if
  // there is one, replaces the label of the step. `requirement` holds the props of the geolocation
  // dialog, which therefore has to be rendered beside the button.
  const { begin, openRunner, start, requirement } = useFilling(result);
  return (
    <>
      <Button
        variant="contained"
        color={step.isCorrection ? 'warning' : 'primary'}
        startIcon={<PlayArrowIcon />}
        loading={start !== null}
        loadingPosition="start"
        onClick={step.kind === 'start' ? begin : openRunner}
      >
        {start?.progress ?? step.label}
      </Button>
      <GeolocationRequirementDialog {...requirement} />
    </>
  );
}

/**
 * Both conditions must hold: the status is past pending and in progress, and there is a form
 * snapshot. For example, REPROVADA with a snapshot shows the button, and EM_ANDAMENTO with one
 * doesn't.
 */
const hasPdf = ({ status, formulario_snapshot }: ExecutionRecord) =>
  status !== 'PENDENTE' && status !== 'EM_ANDAMENTO' && Boolean(formulario_snapshot);

function PdfButton({ execution }: { execution: ExecutionRecord }) {
  const words = usePortalWords();
  const { busy, run } = useBusyAction();

  // Handles its own failures, so `run` sees a normal end even if the download fails, and the
  // button can be used for another try.
  async function save() {
    const number = formatExecutionNumber(execution.numero_execucao);
    try {
      await downloadFile(apiPath`/execucoes/${execution.id}/pdf`, `${words.execution}_${number}.pdf`);
    } catch (failure) {
      // Has to precede the notice, as a cancelled request also arrives here as an error.
      if (isCancel(failure)) return;
      showErrorNotice(`Não foi possível gerar o PDF ${phrase('da', words.execution)}. Tente novamente.`);
    }
  }

  return (
    <Button
      variant="outlined"
      data-testid="execution-export-pdf-button"
      startIcon={<PictureAsPdfIcon />}
      loading={busy}
      loadingPosition="start"
      onClick={() => run(save)}
    >
      {busy ? 'Exportando...' : 'Exportar PDF'}
    </Button>
  );
}
