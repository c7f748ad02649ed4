/*
 * Lays out the body of the conflict dialog for a view that has been read: the execution's heading
 * with a status chip, a banner, optional notices, and a card for each question whose answers
 * differ. It derives everything from its props and holds no state. Choices travel down to the
 * cards by question id, and a card's decision travels back up with that id added.
 */
import { Alert, AlertTitle, Box, Chip, Stack, Typography } from '@mui/material';
import type { ConflictResolutionView } from '../../../../offline/dormant/reconciliation/conflictView';
import type { ReconciliationDecision } from '../../../../offline/dormant/reconciliation/records/decisions';
import { formatExecutionNumber } from '../../../../text/executionNumbers';
import { AnswerConflictCard } from './AnswerConflictCard';
import { conflictBanner } from './conflictBanner';
import type { Choices } from './conflictControls';

interface ConflictDetailsProps {
  view: ConflictResolutionView;
  executionSingular: string;
  hasReconcilePermission: boolean;
  online: boolean;
  /**
   * Shown as a separate alert below the banner; nothing is shown while it is empty.
   */
  error: string;
  /**
   * A question without an entry counts as undecided.
   */
  choices: Choices;
  /** Missing if the user may not decide conflicts. */
  onChoose?: (questionId: string, decision: ReconciliationDecision['decision']) => void;
  /**
   * Passed to every card, so no radio can be changed while an action runs.
   */
  disabled: boolean;
}

export function ConflictDetails(props: ConflictDetailsProps) {
  const { view, hasReconcilePermission, online, error, choices, onChoose, disabled } = props;
  // The banner needs the permission as well as the view, because the same differing answers are
  // presented either as a task or as something the user may not decide.
  const { severity, title, description } = conflictBanner(view, hasReconcilePermission);
  // The hint to connect appears only where a connection could help. Without a baseline, or with a
  // terminal impediment, the dialog offers no action even online, so the hint would mislead.
  const isWaitingForConnection = !online && view.hasBaseline && !view.terminalImpediment;
  return (
    <>
      <ExecutionHeading {...props} />
      <Alert severity={severity} data-testid="reconciliation-status-banner">
        <AlertTitle>{title}</AlertTitle>
        {description}
      </Alert>
      {isWaitingForConnection && (
        <Alert severity="info">
          Conecte-se à internet para analisar ou aplicar a reconciliação com o servidor.
        </Alert>
      )}
      {error && <Alert severity="error">{error}</Alert>}
      {view.hasPlan && view.nonDivergentCount > 0 && (
        <Typography variant="body2">
          {view.nonDivergentCount} pergunta(s) sem divergência serão reconciliadas automaticamente.
        </Typography>
      )}
      {view.divergentQuestions.length > 0 && (
        <Stack spacing={2} data-testid="reconciliation-divergent-list">
          {view.divergentQuestions.map((question) => (
            <AnswerConflictCard
              key={question.questionId}
              question={question}
              choice={choices[question.questionId]}
              onChoose={onChoose && ((decision) => onChoose(question.questionId, decision))}
              disabled={disabled}
            />
          ))}
        </Stack>
      )}
    </>
  );
}

/**
 * Empty names are dropped before joining, so a missing form or target name leaves no stray
 * separator.
 */
function ExecutionHeading({
  view,
  executionSingular,
}: Pick<ConflictDetailsProps, 'view' | 'executionSingular'>) {
  return (
    <Box>
      <Stack direction="row" spacing={1} useFlexGap sx={{ alignItems: 'center', flexWrap: 'wrap' }}>
        <Typography variant="subtitle1" component="h3">
          {executionSingular} #{formatExecutionNumber(view.executionNumber)}
        </Typography>
        <ReconciliationStatusChip {...view} />
      </Stack>
      <Typography variant="body2" color="textSecondary">
        {[view.formName, view.targetName].filter(Boolean).join(' · ')}
      </Typography>
    </Box>
  );
}

function ReconciliationStatusChip({
  state,
  reconciliationStatus,
}: Pick<ConflictResolutionView, 'state' | 'reconciliationStatus'>) {
  // The confirmed state is checked first and so wins over any reconciliation status.
  if (state === 'CONFIRMADA_SERVIDOR') return <Chip size="small" color="success" label="Reconciliada" />;
  // Every status other than this one is shown as a preserved conflict, including statuses added
  // later.
  return reconciliationStatus === 'APPLIED_UNFINISHED' ? (
    <Chip size="small" color="info" label="Aplicada (em andamento)" />
  ) : (
    <Chip size="small" color="warning" label="Conflito preservado" />
  );
}
