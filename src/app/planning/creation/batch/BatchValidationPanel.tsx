/*
 * Draws the last section of the batch page: the counts, the chosen targets and the buttons to
 * leave or submit. The numbers of valid and refused executions come from the server's preview,
 * whereas the targets come from the plan, so failures are matched to targets by id. ChosenTargets
 * shows a note for a captured filter or an empty selection, and otherwise cards on a phone or a
 * table. Removing a target sends an event through change, back to the plan that the list is drawn
 * from.
 */
import DeleteIcon from '@mui/icons-material/DeleteOutlined';
import { Alert, Box, Button, Chip, Divider, LinearProgress, Stack, Typography } from '@mui/material';
import type { TargetChoice } from '../../../../client/records/targetChoice';
import { countText } from '../../../../text/numbers';
import { inflect, phrase } from '../../../../text/words/agreement';
import { DataTable } from '../../../core/grid/table/DataTable';
import { useIsPhoneWidth } from '../../../core/layout/useIsPhoneWidth';
import { ignoreSecondClick } from '../../../core/presses/secondClicks';
import { ActionButton } from '../../../core/widgets/ActionButton';
import { VirtualList } from '../../../core/widgets/lists/VirtualList';
import { QueryFailure } from '../../../core/widgets/loading/QueryFailure';
import { cityStateText } from '../../../targets/targetRecord';
import { codeAndName, formatExecutorLabel } from '../choiceLabels';
import { moveTargetsToTop } from './batchPlan';
import type { StepProps } from './useBatchCreation';

/** Shows how many executions the server would create, and for which targets. */
export function BatchValidationPanel({ creation, words }: StepProps) {
  // The confirm button is the submit button of the form around this panel, so a click runs that
  // form's onSubmit. It is disabled once a result exists, so the same batch isn't submitted again
  // from here. The progress bar sits in a box of fixed height, as the targets below would
  // otherwise jump whenever a preview starts or ends.
  const { plan, count, preview, result, isCreating, leave } = creation;
  // Both counts are 0 until a preview has arrived. With total_validos 8 and total_falhas 2, the
  // chips show 8 ready and 2 to be adjusted; with no refusals, the second of these chips is left
  // out.
  const { total_validos: valid = 0, total_falhas: refused = 0 } = preview.data ?? {};
  return (
    <Box component="section" aria-labelledby="batch-validation" sx={{ py: 2 }}>
      <Stack direction="row" useFlexGap spacing={1} sx={{ flexWrap: 'wrap', alignItems: 'center' }}>
        <Typography id="batch-validation" component="h2" variant="subtitle1" sx={{ fontWeight: 700 }}>
          Validação do lote
        </Typography>
        <Chip size="small" label={countText(count, 'selecionado', 'selecionados')} />
        {plan.capture && <Chip size="small" color="primary" label="Seleção global filtrada" />}
        <Chip
          size="small"
          color={valid > 0 ? 'success' : 'default'}
          label={countText(valid, 'pronto para criar', 'prontos para criar')}
        />
        {refused > 0 && (
          <Chip
            size="small"
            color="warning"
            label={countText(refused, 'precisa de ajuste', 'precisam de ajuste')}
          />
        )}
      </Stack>
      <Box sx={{ height: 4, my: 1 }}>
        {preview.isFetching && <LinearProgress aria-label="Validação do lote" />}
      </Box>
      <QueryFailure query={preview} sx={{ mb: 1 }} />
      <ChosenTargets creation={creation} words={words} />
      <Divider sx={{ my: 2 }} />
      <Stack direction="row" spacing={1} sx={{ justifyContent: 'flex-end' }}>
        <Button onClick={leave}>Cancelar</Button>
        <Button type="submit" variant="contained" disabled={isCreating || result !== null}>
          {isCreating ? 'Criando...' : 'Confirmar criação'}
        </Button>
      </Stack>
    </Box>
  );
}

function ChosenTargets({ creation, words }: StepProps) {
  const { plan, change, executor, executors, failures } = creation;
  const isPhone = useIsPhoneWidth();
  // A captured selection consists of filters that the server resolves, so there are no single
  // targets to list. This check must precede the one for an empty selection, whose note would ask
  // the planner to choose targets although the filters already do.
  if (plan.capture) {
    return (
      <Alert severity="info">
        A seleção global será resolvida e revalidada pelo backend a partir dos filtros capturados.
      </Alert>
    );
  }
  if (plan.targets.length === 0) {
    return (
      <Alert severity="info">
        {phrase('Nenhuma', words.target)} {inflect('selecionada', words.target)}. Defina {words.targets} para
        continuar.
      </Alert>
    );
  }

  function executorText({ id }: TargetChoice) {
    // An executor for the whole batch takes precedence. Otherwise the target's entry in
    // executorByTarget is looked up among the loaded executors. If there is no entry, or the
    // executors aren't loaded yet, nothing is found and the fallback text is shown.
    const chosen = executor ?? executors.data?.find((person) => person.id === plan.executorByTarget[id]);
    return chosen ? formatExecutorLabel(chosen) : 'Definido na próxima etapa';
  }
  // Shared by the cards and the table, so both remove a target in the same way. The capture
  // handler runs before onClick: after a removal the next row moves up, and the second click of a
  // double click would otherwise remove that one too.
  const removal = (target: TargetChoice) => ({
    label: `Remover ${target.nome}`,
    onClickCapture: ignoreSecondClick,
    onClick: () => change({ type: 'targetRemoved', id: target.id }),
  });
  // Label, rows and keys are the same for both layouts, so a phone shows the targets in the same
  // order as the table.
  const shown = {
    label: words.Targets,
    rows: moveTargetsToTop(plan.targets, ({ id }) => failures.has(id.toLowerCase())),
    rowKey: ({ id }: TargetChoice) => id,
  };

  if (isPhone) {
    return (
      <Box sx={{ maxHeight: '50dvh', overflowY: 'auto' }}>
        <VirtualList {...shown} rowHeight={90}>
          {(target) => (
            <Stack direction="row" spacing={1} sx={{ alignItems: 'center' }}>
              <Box sx={{ flex: 1, minWidth: 0, overflowWrap: 'anywhere' }}>
                <Typography sx={{ fontWeight: 700 }}>
                  {codeAndName(target.codigo_externo, target.nome || '-')}
                </Typography>
                <Typography variant="body2">Executor: {executorText(target)}</Typography>
                <Typography variant="body2">Cidade/UF: {cityStateText(target)}</Typography>
              </Box>
              <ActionButton {...removal(target)}>
                <DeleteIcon />
              </ActionButton>
            </Stack>
          )}
        </VirtualList>
      </Box>
    );
  }
  // There is at least one row here, as an empty selection has already returned its own note; hence
  // the blank emptyText.
  return (
    <DataTable
      {...shown}
      list={shown}
      maxHeight="360px"
      emptyText=""
      rowActions={(target) => [{ ...removal(target), icon: DeleteIcon }]}
      columns={{
        visible: [
          { key: 'codigo', label: 'Código', minWidth: 110, text: (target) => target.codigo_externo || '-' },
          {
            key: 'nome',
            label: 'Nome',
            minWidth: 240,
            // Unlike ??, the || also catches an empty name, which would leave the cell blank.
            text: ({ nome }) => nome || '-',
            cell: ({ nome }) => <b>{nome || '-'}</b>,
          },
          { key: 'executor', label: 'Executor efetivo', minWidth: 240, text: executorText },
          { key: 'cidade', label: 'Cidade/UF', minWidth: 160, text: cityStateText },
        ],
      }}
    />
  );
}
