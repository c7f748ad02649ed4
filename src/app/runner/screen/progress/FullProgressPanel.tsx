/*
 * Draws the detailed progress panel from the values its parent hands down, and adds the form's
 * name, the validation issues, the distance and the saved share from hooks. The save chip shows
 * the given status as it is, while the readiness chip works out its label and colour from the
 * runner's state. Sticking to the window is left to the `StickyPanel` that `ProgressPanel` puts
 * around it.
 */
import { Box, Chip, LinearProgress, Stack, Typography } from '@mui/material';
import { isOpenExecutionStatus } from '../../../../form/access/executionAccess';
import type { RunnerProgress } from '../../../../form/filling/runnerProgress';
import { countText } from '../../../../text/numbers';
import { inflect } from '../../../../text/words/agreement';
import { saveStrategyOf } from '../../opened/openedExecution';
import {
  getPhoneCopySyncState,
  hasFillingEnded,
  isEditable,
  isLocalFirst,
  isWaitingForSync,
} from '../../state/runnerFacts';
import type { RunnerState } from '../../state/runnerState';
import { describeExecutionStatus } from '../describeExecutionStatus';
import { useRunnerContext, useRunnerState } from '../runnerContext';
import type { ProgressPanelProps } from './CompactProgressPanel';
import { SaveStatusIcon } from './SaveStatusIcon';
import { UploadQueueSummary } from './UploadQueueSummary';
import { useSavedProgress } from './useSavedProgress';
import { useTargetDistanceText } from './useTargetDistanceText';
import { useValidationIssueCount } from './useValidationIssueCount';

/**
 * Adds the number of questions on the current page, for which the compact panel has no room in its
 * props.
 */
export interface FullProgressProps extends ProgressPanelProps {
  questionCount: number;
}

/** Hides chips that don't fit on one line, as a second line would shift the questions below during a click. */
const ONE_LINE = { height: 24, flexWrap: 'wrap', alignItems: 'center', overflow: 'hidden' } as const;

/** Progress for wide windows, which also says what is still missing before the finish. */
export function FullProgressPanel(props: FullProgressProps) {
  const { pageTitle, progress, saveStatus, questionCount, page } = props;
  const { formulario_nome } = useRunnerState((state) => state.execution);
  const isPhoneCopy = useRunnerState(isLocalFirst);
  const issueCount = useValidationIssueCount();
  // Fills the bar and the line below it. The chip above counts `progress.answered` instead, so the
  // two can show different numbers.
  const share = useSavedProgress(progress);
  const distance = useTargetDistanceText();
  // Names the place both in the bar's accessible name and in the visible line, so a change of
  // wording reaches both.
  const place = isPhoneCopy ? 'Gravadas no aparelho' : 'Confirmadas no servidor';
  return (
    <Box sx={{ bgcolor: 'background.paper', borderRadius: 2, boxShadow: 1, p: 2 }}>
      <Stack direction={{ xs: 'column', lg: 'row' }} spacing={1} sx={{ alignItems: { lg: 'center' } }}>
        <Box sx={{ flex: 1, minWidth: 0 }}>
          <Typography noWrap sx={{ fontWeight: 700 }}>
            {formulario_nome}
          </Typography>
          <Typography variant="caption" component="div" noWrap title={pageTitle}>
            {pageTitle || 'Sem seção disponível'} · {questionCount} pergunta(s) nesta página
          </Typography>
        </Box>
        <Stack spacing={0.5} sx={{ alignItems: { lg: 'flex-end' } }}>
          <Stack direction="row" useFlexGap spacing={1} sx={ONE_LINE}>
            <SaveStatusChip
              saveStatus={saveStatus}
              isSafe={saveStatus?.tone === 'warning' && progress.unsaved === 0}
            />
            <Chip
              size="small"
              variant="outlined"
              label={`${progress.answered} de ${progress.total} gravadas`}
            />
            {distance && <Chip size="small" variant="outlined" label={distance} />}
            <FinishReadinessChip progress={progress} issueCount={issueCount} />
          </Stack>
          <Typography variant="caption" noWrap>
            {countText(progress.confirmed, 'confirmada', 'confirmadas')} · {progress.pending} no dispositivo
            {progress.conflicts > 0 && ` · ${progress.conflicts} em conflito`}
          </Typography>
        </Stack>
      </Stack>
      <LinearProgress
        variant="determinate"
        value={share.percent}
        aria-label={place}
        sx={{ height: 6, borderRadius: 3, mt: 1.5, mb: 0.5 }}
      />
      <Stack direction="row" spacing={2} sx={{ ...ONE_LINE, justifyContent: 'space-between' }}>
        <Typography variant="caption">
          {place}: {share.count}/{share.total} ({share.percent}%)
        </Typography>
        <Stack direction="row" spacing={1} sx={{ alignItems: 'center' }}>
          <UploadQueueSummary />
        </Stack>
        {page.count > 1 && (
          <Typography variant="caption">
            Página {page.index + 1} de {page.count}
          </Typography>
        )}
      </Stack>
    </Box>
  );
}

/**
 * `isSafe` affects the icon alone; colour and text follow the status. The panel sets it for a
 * warning without unsaved answers: a warning with `unsaved` at 0 gets it, one with `unsaved` at 2
 * doesn't.
 */
function SaveStatusChip({
  saveStatus,
  isSafe,
}: Pick<ProgressPanelProps, 'saveStatus'> & { isSafe: boolean }) {
  const { rights } = useRunnerContext().runner.deps;
  const canEdit = useRunnerState((state) => isEditable(state, rights));
  // Comes after the hooks, which React must see in the same order on each render. If the execution
  // can't be edited, even an error gets no chip here.
  if (!canEdit || !saveStatus) return null;
  const { tone, text } = saveStatus;
  const icon = <SaveStatusIcon {...{ tone, isSafe }} />;
  // The tone is used directly as the chip's colour, so each tone must also be a colour name that
  // `Chip` accepts.
  return <Chip size="small" variant="outlined" icon={icon} color={tone} label={text} />;
}

/**
 * Shows the first thing that blocks the finish, or the ready text if nothing does.
 */
function FinishReadinessChip({ progress, issueCount }: { progress: RunnerProgress; issueCount: number }) {
  const { execution } = useRunnerContext().words;
  // Built here because the adjective is inflected for the word in `words`, which
  // `getFinishBlockedLabel` doesn't receive.
  const ready = `${inflect('Pronta', execution)} para finalizar`;
  const label = useRunnerState((state) => getFinishBlockedLabel(state, progress, issueCount) ?? ready);
  // Once filling has ended and the server has confirmed it, the chip is green whatever the counts
  // say. Otherwise it takes no issues, no awaited sync and nothing unsaved; 1 unsaved answer is
  // enough for 'warning'.
  const isReady = useRunnerState(
    (state) =>
      (hasFillingEnded(state) && getPhoneCopySyncState(state) === 'CONFIRMADA_SERVIDOR') ||
      (issueCount === 0 && !isWaitingForSync(state) && progress.unsaved === 0),
  );
  // Covers a status that is no longer open although filling hasn't ended by the state's own
  // measure. Neither a ready text nor an obstacle would fit then, so the chip is dropped. After
  // filling has ended it stays, as it may have to say "Aguardando envio".
  const isOver = useRunnerState((state) => !hasFillingEnded(state) && !isOpenExecutionStatus(state.status));
  return isOver ? null : <Chip size="small" color={isReady ? 'success' : 'warning'} label={label} />;
}

/**
 * Returns the label of the first obstacle, or null if there is none. The order is the priority: 3
 * issues and 5 unsaved answers give "3 pendência(s)", and the unsaved ones show only without
 * issues or an awaited sync.
 */
function getFinishBlockedLabel(
  state: RunnerState,
  { unsaved }: RunnerProgress,
  issueCount: number,
): string | null {
  // Ended filling is tested first, which keeps issue counts off an execution that is past being
  // filled in. With the strategy 'phone' its status description is the label; with others, the
  // fixed text below.
  if (hasFillingEnded(state) && saveStrategyOf(state.execution) === 'phone')
    return describeExecutionStatus(state).label;
  if (hasFillingEnded(state)) return 'Aguardando envio';
  if (issueCount > 0) return `${issueCount} pendência(s)`;
  if (isWaitingForSync(state)) return 'Aguardando sincronização';
  // Null lets the caller put in its ready text. It is reached under the same three conditions that
  // make the chip green before filling has ended.
  return unsaved > 0 ? 'Há alterações não gravadas' : null;
}
