/*
 * Stacks the messages above the form. Each one reads the runner context or state itself and
 * renders nothing while it has nothing to say, so several can show at once and their order in the
 * markup is their order on the screen. The review and the failure to load it come in as props and
 * matter only to the two correction notices. Apart from the recheck of the location, which
 * dispatches to the store, the code here only displays.
 */
import { Alert, AlertTitle, Button, Typography } from '@mui/material';
import { type ReactElement, useMemo } from 'react';
import type { ReviewRecord } from '../../../../form/records/reviewRecords';
import { findCauseOfMissingPosition } from '../../../core/location/requirement/requirement';
import { RefusedFiles } from '../../media/RefusedFiles';
import { formatFailure } from '../../saving/formatFailure';
import { START_GEOLOCATION_MISSING_MESSAGE } from '../../start/StartGate';
import {
  hasUnsavedWork,
  isBlockedByMissingStartLocation,
  isCorrectionRequested,
} from '../../state/runnerFacts';
import { questionsIn } from '../../state/runnerState';
import { useRunnerContext, useRunnerState } from '../runnerContext';
import { useVisibleForm } from '../useVisibleForm';
import { CreatedOnPhoneNotice } from './CreatedOnPhoneNotice';
import { explainReadOnlyForm } from './explainReadOnlyForm';
import { buildServerConflictNotice } from './serverConflictNotice';

/**
 * Both `null` and `undefined` stand for a review without details; the correction notice then shows
 * its title and closing instruction alone.
 */
interface Review {
  review: ReviewRecord | null | undefined;
  failure: unknown;
}

/** Notices above the form, the most urgent first. */
export function RunnerNotices(props: Review) {
  return (
    <>
      <ExecutionEndedOnServerBanner />
      <CreatedOnPhoneNotice />
      <CorrectionGuidance {...props} />
      <CorrectionGuidanceFailure {...props} />
      <ReadOnlyNotice />
      <RefusedFilesNotice />
      <MissingStartPositionBanner />
    </>
  );
}

function ExecutionEndedOnServerBanner() {
  // The context may supply a component of its own for server conflicts. It is rendered even when
  // the notice is `null`, so it has to cope with that; returning early before it would unmount it
  // and drop any state it holds.
  const { ResolvableServerState } = useRunnerContext().runner.deps;
  // The builder makes a new object on each call, so it runs outside the selector, which returns
  // the state object itself.
  const notice = buildServerConflictNotice(useRunnerState((state) => state));
  if (ResolvableServerState) return <ResolvableServerState notice={notice} />;
  if (!notice) return null;
  return (
    <Alert severity={notice.severity} data-testid={notice.testId}>
      {notice.text}
    </Alert>
  );
}

function CorrectionGuidance({ review }: Review): ReactElement | null {
  if (!useRunnerState(isCorrectionRequested)) return null;
  // The empty object lets the fields be read before a review is there. The code appears only along
  // with a reason: code `R2` and reason `Foto escura` give “[R2] Foto escura”, while a code alone
  // shows nothing.
  const { motivo_codigo_snapshot: code, motivo_nome_snapshot: reason, comentario } = review ?? {};
  return (
    <Alert severity="warning">
      <AlertTitle>Correção solicitada pelo revisor</AlertTitle>
      {reason && (
        <Typography variant="body2">
          <strong>Motivo:</strong> {code && `[${code}] `}
          {reason}
        </Typography>
      )}
      {comentario && (
        <Typography variant="body2" sx={{ whiteSpace: 'pre-line' }}>
          <strong>Comentário complementar:</strong> {comentario}
        </Typography>
      )}
      <Typography variant="caption">
        Corrija as respostas necessárias orientando-se pelas anotações do revisor e clique em Finalizar para
        ressubmeter.
      </Typography>
    </Alert>
  );
}

function CorrectionGuidanceFailure({ failure }: Review) {
  // The hook has to run on every render, so its result is stored before the condition. `failure`
  // is `unknown`, hence `Boolean`, which keeps an odd falsy value such as `0` from being rendered
  // as text.
  const isSentBack = useRunnerState(isCorrectionRequested);
  return (
    isSentBack &&
    Boolean(failure) && (
      <Alert severity="error">
        Não foi possível carregar as orientações da correção. {formatFailure(failure)}
      </Alert>
    )
  );
}

function ReadOnlyNotice() {
  const { runner, words } = useRunnerContext();
  // The selector returns a string or `null`, not an object, so equal explanations compare as
  // equal.
  const text = useRunnerState((state) => explainReadOnlyForm(state, runner.deps.rights, words));
  return text && <Alert severity="info">{text}</Alert>;
}

/** Lists refused files that no question shows, as their question was removed from the form or is hidden by a rule. */
function RefusedFilesNotice() {
  const { executionId } = useRunnerContext().runner.deps;
  const { sections } = useVisibleForm();
  // Holds the ids of the questions that are visible now. The memo keeps the same `Set` until the
  // sections change; hiding a question by a rule takes its id out, and its refused files can then
  // be listed here.
  const shownQuestions = useMemo(() => new Set(questionsIn(sections).map(({ id }) => id)), [sections]);
  // Compared with `true` because the mark may be absent from the execution.
  const isLateCopy = useRunnerState(({ execution }) => execution._late_answers === true);
  return <RefusedFiles executionId={executionId} shownQuestions={shownQuestions} isEndTold={isLateCopy} />;
}

function MissingStartPositionBanner() {
  const { store, gate, deps, revalidatePosition } = useRunnerContext().runner;
  // The banner needs both the block and a recorded failure. The failure is also what the cause is
  // derived from further down, so the early return has to stay before that.
  const isSuspended = useRunnerState((state) => isBlockedByMissingStartLocation(state, deps.rights));
  const failure = useRunnerState((state) => state.positions.startFailure);
  const isKept = useRunnerState((state) => state.canRecover);
  if (!isSuspended || !failure) return null;
  // Where the gate can't capture a start position, checking again would be pointless, so the
  // message comes without a button.
  if (!gate.canCaptureStartPosition()) {
    return (
      <Alert severity="warning" data-testid="start-geo-suspended-banner">
        {START_GEOLOCATION_MISSING_MESSAGE}
      </Alert>
    );
  }
  const reason = findCauseOfMissingPosition(failure);
  function checkLocationAgain() {
    // The block is dispatched before the position is revalidated, so that the dialog is already
    // there when the result arrives. `preservesData` reads the store at the time of the click, not
    // of the last render: with recovery possible, nothing unsaved and one answer, `1 > 0` makes it
    // true; without recovery it is false however many answers there are.
    store.dispatch({
      type: 'positionMissing',
      block: {
        phase: 'START',
        reason,
        preservesData:
          isKept && (hasUnsavedWork(store.getState()) || Object.keys(store.getState().answers).length > 0),
        canRevalidate: true,
      },
      resumes: 'START',
    });
    // closes the dialog at once if the worker has enabled the location meanwhile
    void revalidatePosition({ requestPermission: true });
  }
  // The text promises that answers and media are preserved only if the state can be recovered.
  return (
    <Alert severity="warning" data-testid="start-geo-suspended-banner">
      Preenchimento suspenso porque a localização obrigatória de início foi desativada ou negada.{' '}
      {isKept ? 'Suas respostas e mídias estão preservadas; reative' : 'Reative'} a localização para
      continuar.
      <Button color="inherit" variant="outlined" onClick={checkLocationAgain} sx={{ display: 'flex', mt: 1 }}>
        Verificar localização
      </Button>
    </Alert>
  );
}
