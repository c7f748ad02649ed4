/*
 * Lets the user give each selected target its own executor, card by card or with a shortcut that
 * takes the principal responsibles. Without targets it shows only a hint. The choices live in the
 * shared `creation` state: cards and shortcut send actions through `change`, and the plan that
 * comes back fills the cards. The same options go to each card, together with the server's failure
 * for its target, looked up by the id in lower case.
 */
import { Alert, Box, Button, FormHelperText, Typography } from '@mui/material';
import { countText } from '../../../../../text/numbers';
import { phrase } from '../../../../../text/words/agreement';
import { VirtualList } from '../../../../core/widgets/lists/VirtualList';
import { QueryFailure } from '../../../../core/widgets/loading/QueryFailure';
import { showSuccessNotice } from '../../../../core/widgets/notices/notice';
import { toExecutorOption } from '../../choiceLabels';
import { StepHeader } from '../../StepHeader';
import { mapTargetsToMainResponsibles } from '../batchPlan';
import type { StepProps } from '../useBatchCreation';
import { TargetExecutorCard } from './TargetExecutorCard';

export function TargetExecutorsStep({ creation, words }: StepProps) {
  const hasTargets = creation.plan.targets.length > 0;
  return (
    <StepHeader
      step="5"
      title={`Definir executor por ${words.Target}`}
      tooltip={`Escolha uma pessoa autorizada para cada ${words.Target}. O principal pode ser usado como atalho quando elegível.`}
      active={hasTargets}
    >
      {hasTargets ? (
        <TargetExecutors creation={creation} words={words} />
      ) : (
        <Alert severity="info">
          Selecione explicitamente {phrase('as', words.Targets)} para definir cada executor.
        </Alert>
      )}
    </StepHeader>
  );
}

function TargetExecutors({ creation, words }: StepProps) {
  const { plan, errors, missing, change, executors, offered, failures, isValid } = creation;
  // The default lets the cards render without options until the data arrives. The warning about an
  // empty list reads `executors.data` itself, since there 0 entries mean that the query answered
  // with nobody, while undefined means that there is no answer yet.
  const { data: people = [] } = executors;
  const options = people.map(toExecutorOption);
  // This one map decides whether the button is enabled, is what the click dispatches and gives the
  // number in the notice. With entries for 3 targets, the button is enabled and the notice reports
  // 3.
  const principals = mapTargetsToMainResponsibles(plan, offered.executors);
  const found = Object.keys(principals).length;
  // `errors` holds what the last submit found, `missing` follows the plan as it is now. The first
  // wins and is shown in red; the second alone appears as a neutral hint, so the user isn't
  // scolded before trying to submit.
  const error = errors.executorByTarget || missing.executorByTarget;

  return (
    <>
      <Typography variant="body2" color="textSecondary">
        Escolha um executor autorizado para cada {words.Target}. As escolhas manuais são preservadas pelo
        atalho do principal.
      </Typography>
      <Button
        variant="outlined"
        disabled={found === 0}
        onClick={() => {
          // The handler keeps the map and count of the render it was made in, so the notice below
          // still tells how many were filled, although this action changes the plan.
          change({ type: 'principalsChosen', executors: principals });
          showSuccessNotice(
            `Responsável principal preenchido para ${countText(found, words.target, words.targets)} sem executor escolhido.`,
          );
        }}
        sx={{ my: 1 }}
      >
        Usar o principal de cada {words.Target}
      </Button>
      {executors.isLoading && <Typography role="status">Carregando executores autorizados...</Typography>}
      <QueryFailure
        query={executors}
        text={`Não foi possível consultar os executores autorizados para ${phrase('esta', words.Form)}.`}
      />
      {executors.data?.length === 0 && (
        <Alert severity="warning">
          Não há executores autorizados disponíveis para {phrase('esta', words.Form)}.
        </Alert>
      )}
      {/* an error focuses the whole list, as the card that lacks an executor may not be rendered */}
      <Box
        tabIndex={-1}
        data-form-field="executorByTarget"
        sx={{ maxHeight: { xs: '50dvh', sm: 420 }, overflowY: 'auto' }}
      >
        <VirtualList
          label={`Executor por ${words.Target}`}
          rows={plan.targets}
          rowKey={({ id }) => id}
          rowHeight={110}
        >
          {(target) => (
            <TargetExecutorCard
              target={target}
              words={words}
              options={options}
              isLoading={executors.isLoading}
              executorId={plan.executorByTarget[target.id] ?? ''}
              failure={failures.get(target.id.toLowerCase())}
              isValid={isValid}
              onChoose={(executorId) => change({ type: 'targetExecutorChosen', id: target.id, executorId })}
            />
          )}
        </VirtualList>
      </Box>
      {error && <FormHelperText error={Boolean(errors.executorByTarget)}>{error}</FormHelperText>}
    </>
  );
}
