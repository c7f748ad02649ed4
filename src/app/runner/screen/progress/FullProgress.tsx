/*
 * Draws the detailed progress panel: form name, page title, chips for saving and readiness,
 * counts, a bar and the upload queue. The panel passes `progress` on to both chips, which combine
 * it with what they select from the runner's state. Each chip gets its label and its colour from
 * separate conditions, so a case added to one must be matched in the other. In windows up to 640
 * pixels high the panel scrolls away with the page instead of sticking.
 */
import CheckCircleOutlineIcon from '@mui/icons-material/CheckCircleOutlineOutlined';
import WarningAmberIcon from '@mui/icons-material/WarningAmber';
import {
  Box,
  Chip,
  type ChipProps,
  CircularProgress,
  LinearProgress,
  Stack,
  Typography,
} from '@mui/material';
import type { RunnerProgress } from '../../../../form/filling/runnerProgress';
import { roadOf } from '../../session/openedExecution';
import {
  isEditable,
  isFrozen,
  isOnPhone,
  isWaitingForSync,
  saveProgress,
  shownLocalState,
  unconfirmedOperations,
} from '../../session/runnerFacts';
import type { RunnerState } from '../../session/runnerState';
import { describeState } from '../describeState';
import { useRunner, useRunnerState } from '../runnerContext';
import { type ProgressPanelProps, QueueSummary } from './CompactProgress';
import { saveStatusText } from './saveStatusText';
import { useDistanceText } from './useDistanceText';
import { useIssueCount } from './useIssueCount';
import { useStoredShare } from './useStoredShare';

export interface FullProgressProps extends ProgressPanelProps {
  questionCount: number;
  /**
   * `index` counts from zero. The page number is shown only if `count` is above 1.
   */
  page: { index: number; count: number };
}

/** Never higher, whatever it has to say: the answers below would move away from under a click. */
const ONE_LINE = { height: 24, flexWrap: 'wrap', alignItems: 'center', overflow: 'hidden' } as const;

/** For a desk: also tells what is still missing before the finish. */
export function FullProgress(props: FullProgressProps) {
  const { pageTitle, progress, evidence, questionCount, page } = props;
  const { formulario_nome } = useRunnerState((state) => state.execution);
  const isPhoneCopy = useRunnerState(isOnPhone);
  const issueCount = useIssueCount();
  // Feeds the bar and the line below it, while the chip above them shows `progress.answered`; the
  // two can differ.
  const share = useStoredShare(progress);
  const distance = useDistanceText();
  // Serves as the bar's accessible name and as the text in front of the count, so that both name
  // the same place.
  const place = isPhoneCopy ? 'Gravadas no aparelho' : 'Confirmadas no servidor';
  return (
    <Box
      sx={{
        position: 'sticky',
        top: 80,
        zIndex: 'appBar',
        bgcolor: 'background.paper',
        borderRadius: 2,
        boxShadow: 1,
        p: 2,
        '@media (max-height: 640px)': { position: 'static' },
      }}
    >
      <Stack direction={{ xs: 'column', lg: 'row' }} spacing={1} sx={{ alignItems: { lg: 'center' } }}>
        <Box sx={{ flex: 1, minWidth: 0 }}>
          <Typography noWrap sx={{ fontWeight: 700 }}>
            {formulario_nome}
          </Typography>
          <Typography variant="caption" component="div" noWrap title={pageTitle}>
            {pageTitle} · {questionCount} pergunta(s) nesta página
          </Typography>
        </Box>
        <Stack spacing={0.5} sx={{ alignItems: { lg: 'flex-end' } }}>
          <Stack direction="row" useFlexGap spacing={1} sx={ONE_LINE}>
            <SaveChip progress={progress} />
            <Chip
              size="small"
              variant="outlined"
              label={`${progress.answered} de ${progress.total} gravadas`}
            />
            {distance && <Chip size="small" variant="outlined" label={distance} />}
            <ReadinessChip progress={progress} issueCount={issueCount} />
          </Stack>
          <Typography variant="caption" noWrap>
            {progress.confirmed} confirmadas · {progress.pending} no dispositivo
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
          <QueueSummary evidence={evidence} />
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
 * Shows how the last save went. The text decides whether there is a chip at all; colour and icon
 * only matter once there is one.
 */
function SaveChip({ progress }: { progress: RunnerProgress }) {
  const { world } = useRunner().runner;
  const look = useRunnerState((state) => saveLook(state, progress, world.identity !== null));
  const canEdit = useRunnerState((state) => isEditable(state, world.rights));
  const color = useRunnerState((state) => saveColor(state, progress));
  const isSaving = useRunnerState((state) => saveProgress(state) === 'saving');
  // Must stay below the selectors, as React needs the same hooks in the same order on each render.
  if (!canEdit || !look) return null;
  // Saving is checked before the colour: `saveColor` returns 'default' then, which would end in
  // the warning icon.
  const icon = isSaving ? (
    <CircularProgress size={14} />
  ) : color === 'success' ? (
    <CheckCircleOutlineIcon />
  ) : (
    <WarningAmberIcon />
  );
  return <Chip size="small" variant="outlined" icon={icon} color={color} label={look} />;
}

/**
 * Returns the chip's text, or null for no chip. After a save, operations without confirmation take
 * precedence: 3 of them give "3 salva(s) no dispositivo", and `saveStatusText` is asked only if
 * there are none.
 */
function saveLook(state: RunnerState, progress: RunnerProgress, keepsAnswers: boolean): string | null {
  switch (saveProgress(state)) {
    case 'saving':
      return 'Salvando...';
    case 'error':
      return 'Erro ao salvar';
    case 'saved': {
      const waiting = unconfirmedOperations(state).length;
      return waiting > 0
        ? `${waiting} salva(s) no dispositivo`
        : saveStatusText(state, progress, keepsAnswers);
    }
    // For other values of `saveProgress` the chip is left out, although `saveColor` still returns
    // a colour for them.
    default:
      return null;
  }
}

/**
 * Looks at the save itself first and compares the counts only if it is neither running nor failed.
 * With 12 answers, 12 confirmed give 'success' and 10 confirmed give 'warning'.
 */
function saveColor(state: RunnerState, { answered, confirmed }: RunnerProgress): ChipProps['color'] {
  const save = saveProgress(state);
  if (save === 'saving') return 'default';
  if (save === 'error') return 'error';
  // Nothing answered and nothing confirmed are equal as well, so 0 and 0 give 'success'.
  return answered === confirmed ? 'success' : 'warning';
}

/**
 * Tells whether the execution can be finished or what it still waits for.
 */
function ReadinessChip({ progress, issueCount }: { progress: RunnerProgress; issueCount: number }) {
  const label = useRunnerState((state) => readinessLabel(state, progress, issueCount));
  // A frozen execution that the server has confirmed is green whatever the counts say. Otherwise
  // all three conditions must hold: a single issue, a pending sync or one unsaved answer turns the
  // chip to 'warning'.
  const isReady = useRunnerState(
    (state) =>
      (isFrozen(state) && shownLocalState(state) === 'CONFIRMADA_SERVIDOR') ||
      (issueCount === 0 && !isWaitingForSync(state) && progress.unsaved === 0),
  );
  return <Chip size="small" color={isReady ? 'success' : 'warning'} label={label} />;
}

/**
 * The first match wins, so the order of the lines is the order of importance. With 2 issues and 4
 * unsaved answers the label is "2 pendência(s)", and the unsaved ones are mentioned once the
 * issues are gone and no sync is awaited.
 */
function readinessLabel(state: RunnerState, { unsaved }: RunnerProgress, issueCount: number): string {
  // Being frozen is tested before the issues, so a frozen execution never shows their number. On
  // the 'phone' road the wording is left to `describeState`; on others it is the fixed text below.
  if (isFrozen(state) && roadOf(state.execution) === 'phone') return describeState(state).label;
  if (isFrozen(state)) return 'Aguardando envio';
  if (issueCount > 0) return `${issueCount} pendência(s)`;
  if (isWaitingForSync(state)) return 'Aguardando sincronização';
  // The ready text needs no issue, no awaited sync and nothing unsaved, the same three conditions
  // that make the chip green.
  return unsaved > 0 ? 'Há alterações não gravadas' : 'Pronta para finalizar';
}
