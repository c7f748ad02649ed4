/*
 * Frames the resolution of one conflict: it gets the view, the choices and the running action from
 * `useConflictResolution`, works out which actions are allowed, and renders the details and the
 * matching buttons. The body has three states: the details once a view exists, an error if there
 * is none, and otherwise a progress message. Choices are dispatched to the hook's state, whereas
 * buttons start actions through `run`. While an action runs, closing, choosing and starting
 * another action are all disabled.
 */
import {
  Alert,
  Button,
  CircularProgress,
  DialogActions,
  DialogContent,
  Stack,
  Typography,
} from '@mui/material';
import type { ReactNode } from 'react';
import type { OfflineIdentity } from '../../../../offline/vault/offlineAvailability';
import { BaseDialog } from '../../../core/widgets/dialogs/BaseDialog';
import { DialogTitleWithClose } from '../../../core/widgets/dialogs/DialogTitleWithClose';
import { ConflictDetails } from './ConflictDetails';
import { type ConflictControls, conflictDialogControls } from './conflictControls';
import type { ConflictAction } from './conflictReducer';
import { useConflictResolution } from './useConflictResolution';

interface ConflictDialogProps {
  identity: OfflineIdentity;
  executionId: string;
  /** The Portal's word for an execution. */
  executionSingular: string;
  hasReconcilePermission: boolean;
  /**
   * Affects only which actions are offered; the conflict can still be viewed offline.
   */
  online: boolean;
  onClose: () => void;
  /** Called once the server has applied the reconciliation and finished the execution. */
  onResolved: () => void;
}

/** Mount the dialog only while it is open, as the conflict is read once, on mount. */
export function LocalFirstConflictResolutionDialog(props: ConflictDialogProps) {
  const { executionSingular, hasReconcilePermission, online, onClose } = props;
  // The hook gets all the props, including the identity, the execution id and `onResolved`, which
  // this component doesn't use itself.
  const { state, dispatch, run } = useConflictResolution(props);
  const { view, choices, running, error } = state;
  // `running` names the action in progress, or is null if there is none.
  const isBusy = running !== null;
  // Computed on each render rather than stored, so a new choice or a change of connection updates
  // the buttons at once. There are no controls until the view has been read.
  const controls = view && conflictDialogControls(view, { hasReconcilePermission, choices, online });
  return (
    <BaseDialog
      open
      fullWidth
      maxWidth="sm"
      busy={isBusy}
      onClose={onClose}
      data-testid="localfirst-conflict-resolution-dialog"
    >
      <DialogTitleWithClose onClose={onClose} disabled={isBusy}>
        Resolver conflito de sincronização
      </DialogTitleWithClose>
      <DialogContent>
        <Stack spacing={2} sx={{ pt: 1 }}>
          {view && controls && (
            <ConflictDetails
              view={view}
              executionSingular={executionSingular}
              hasReconcilePermission={hasReconcilePermission}
              online={online}
              error={error}
              choices={choices}
              disabled={isBusy}
              onChoose={
                controls.decide
                  ? (questionId, decision) => dispatch({ type: 'chosen', questionId, decision })
                  : undefined
              }
            />
          )}
          {!view && error && <Alert severity="error">{error}</Alert>}
          {!view && !error && (
            <Stack direction="row" spacing={2} role="status" sx={{ alignItems: 'center' }}>
              <CircularProgress size={24} aria-hidden />
              <Typography>Verificando dados locais...</Typography>
            </Stack>
          )}
        </Stack>
      </DialogContent>
      <DialogActions sx={{ flexWrap: 'wrap', gap: 1 }}>
        <Button onClick={onClose} disabled={isBusy}>
          Fechar
        </Button>
        {view && controls && (
          <ConflictDialogButtons controls={controls} hasPlan={view.hasPlan} running={running} onRun={run} />
        )}
      </DialogActions>
    </BaseDialog>
  );
}

interface ConflictButtonsProps {
  controls: ConflictControls;
  /**
   * Changes only the label of the analysis button: a first analysis or a repeated one.
   */
  hasPlan: boolean;
  /**
   * One value is enough, as only one action can be started at a time.
   */
  running: ConflictAction | null;
  onRun: (action: ConflictAction) => void;
}

function ConflictDialogButtons({ controls, hasPlan, running, onRun }: ConflictButtonsProps) {
  const { analyse, replay, conclude, decide, apply, stage } = controls;
  // The button of the running action shows the loading indicator, and all buttons are disabled
  // until it ends, so a second action can't be started alongside it.
  const renderButton = (
    action: ConflictAction,
    testId: string,
    text: ReactNode,
    { isSecond = false, disabled = false } = {},
  ) => (
    <Button
      variant={isSecond ? 'outlined' : 'contained'}
      data-testid={testId}
      loading={running === action}
      disabled={running !== null || disabled}
      onClick={() => onRun(action)}
    >
      {text}
    </Button>
  );
  // Analysing is the outlined, secondary button when the dialog also offers concluding or
  // deciding. Storing takes the place of applying, so the two never appear together. The apply
  // button is visible as soon as the user may decide, but stays disabled until `apply` holds: with
  // one of two questions decided it is shown greyed out.
  return (
    <>
      {replay && renderButton('replay', 'reconciliation-replay-button', 'Reenviar confirmação')}
      {analyse &&
        renderButton(
          'analyse',
          'reconciliation-analyze-button',
          hasPlan ? 'Atualizar análise' : 'Analisar conflito',
          { isSecond: conclude || decide },
        )}
      {conclude && renderButton('conclude', 'reconciliation-auto-apply-button', 'Concluir reconciliação')}
      {stage && renderButton('stage', 'reconciliation-stage-decisions-button', 'Salvar decisões para a fila')}
      {decide &&
        !stage &&
        renderButton('apply', 'reconciliation-apply-decisions-button', 'Aplicar decisões e concluir', {
          disabled: !apply,
        })}
    </>
  );
}
