import { Alert, AlertTitle, Button, Typography } from '@mui/material';
import type { ReactElement } from 'react';
import { DB_FIRST_ENABLED, RECONCILIATION_ENABLED } from '../../../../boot/buildSettings';
import type { ReviewRecord } from '../../../../form/reviewRecords';
import { geolocationRequirementReason } from '../../../core/location/requirement';
import { ResolvableServerState } from '../../dormant/conflict/ResolvableServerState';
import { failureSentence } from '../../saving/failureSentence';
import { hasUnsavedWork, isCorrection, isStartSuspended, saveProgress } from '../../session/runnerFacts';
import { START_GEOLOCATION_MISSING_MESSAGE } from '../../start/StartGate';
import { useRunner, useRunnerState } from '../runnerContext';
import { readOnlyNotice } from './readOnlyNotice';
import { serverStateNotice } from './serverState';

interface Review {
  review: ReviewRecord | null | undefined;
  failure: unknown;
}

/** What the worker should know before going on, the most pressing first. */
export function RunnerNotices(props: Review) {
  return (
    <>
      <ServerStateBanner />
      <CorrectionGuidance {...props} />
      <ReadOnlyNotice />
      <StartSuspendedBanner />
    </>
  );
}

function ServerStateBanner() {
  const notice = serverStateNotice(useRunnerState((state) => state));
  if (RECONCILIATION_ENABLED && !DB_FIRST_ENABLED) return <ResolvableServerState notice={notice} />;
  if (!notice) return null;
  return (
    <Alert severity={notice.severity} data-testid={notice.testId}>
      {notice.text}
    </Alert>
  );
}

function CorrectionGuidance({ review, failure }: Review): ReactElement | null {
  if (!useRunnerState(isCorrection)) return null;
  if (failure) {
    return (
      <Alert severity="error">
        Não foi possível carregar as orientações da correção. {failureSentence(failure)}
      </Alert>
    );
  }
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

function ReadOnlyNotice() {
  const { runner, words } = useRunner();
  const text = useRunnerState((state) => readOnlyNotice(state, runner.world.rights, words));
  return text && <Alert severity="info">{text}</Alert>;
}

function StartSuspendedBanner() {
  const { store, gate, world } = useRunner().runner;
  const isSuspended = useRunnerState((state) => isStartSuspended(state, world.rights));
  const failure = useRunnerState((state) => state.positions.startFailure);
  if (!isSuspended || !failure) return null;
  if (!gate.canRetry()) {
    return (
      <Alert severity="warning" data-testid="start-geo-suspended-banner">
        {START_GEOLOCATION_MISSING_MESSAGE}
      </Alert>
    );
  }
  const explain = () =>
    store.tell({
      type: 'positionMissing',
      block: {
        phase: 'START',
        reason: geolocationRequirementReason(failure),
        preservesData: hasUnsavedWork(store.read()) || Object.keys(store.read().answers).length > 0,
        canRevalidate: true,
      },
      resumes: 'START',
    });
  return (
    <Alert
      severity="warning"
      data-testid="start-geo-suspended-banner"
      action={
        <Button color="inherit" onClick={explain}>
          Verificar localização
        </Button>
      }
    >
      Preenchimento suspenso porque a localização obrigatória de início foi desativada ou negada. Suas
      respostas e mídias estão preservadas; reative a localização para continuar.
    </Alert>
  );
}

/** Says what couldn't be saved, where the worker looks while writing. */
export function SaveFailure() {
  const isFailed = useRunnerState((state) => saveProgress(state) === 'error');
  const failure = useRunnerState((state) => [...state.saves.failures.values()].at(-1));
  if (!isFailed) return null;
  return <Alert severity="error">Não foi possível salvar a resposta: {failureSentence(failure)}</Alert>;
}
