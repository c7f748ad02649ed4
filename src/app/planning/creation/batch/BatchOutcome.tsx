/*
 * Reports what came of a batch: a summary with counts and status, the failures, and a hint if
 * their list is incomplete. BatchOutcome is drawn inside the page and, through showBatchOutcome,
 * in a dialog. BatchFailureList can also stand alone, as the page uses it for problems found
 * before there is a result.
 */
import { Alert, Chip, Stack, Typography } from '@mui/material';
import type { BatchFailure, BatchResult } from '../../../../form/records/planningRecords';
import { CardField } from '../../../core/grid/cards/CardField';
import { openResultDialog } from '../../../core/layout/useKeepResultAfterPortalSwitch';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { VirtualList } from '../../../core/widgets/lists/VirtualList';
import { formatCreatedAndFailedCounts, getBatchCreationTitle } from './batchTexts';

interface BatchOutcomeProps {
  result: BatchResult;
  words: PortalWords;
}

/** Shows the result in a dialog after the planner has left the page, as only the result lists what wasn't created. */
export function showBatchOutcome(outcome: BatchOutcomeProps): void {
  openResultDialog(getBatchCreationTitle(outcome.words), <BatchOutcome {...outcome} />);
}

export function BatchOutcome({ result, words }: BatchOutcomeProps) {
  const { falhas, total_falhas, total_criados } = result;
  // True if the server counts more failures than it lists, such as 80 with 50 listed. The list is
  // then marked as shortened, and the hint to look for missing executions follows if at least one
  // was created.
  const isUnnamed = falhas.length < total_falhas;
  return (
    <Stack spacing={2}>
      <BatchResultSummary result={result} words={words} />
      <BatchFailureList failures={falhas} isShortened={isUnnamed} />
      {/* the server hasn't listed all failures, so the planner must look for missing executions */}
      {isUnnamed && total_criados > 0 && (
        <Alert severity="info">
          Não foi possível listar todas as falhas. Confira em {words.Executions} o que ainda falta criar.
        </Alert>
      )}
    </Stack>
  );
}

/**
 * A single failure turns the alert into a warning, even if other executions were created.
 * Underscores in the status become spaces, so 'A_B' reads 'A B'.
 */
function BatchResultSummary({ result, words }: BatchOutcomeProps) {
  const { total_falhas, status, reutilizado } = result;
  return (
    <Stack spacing={1}>
      <Alert severity={total_falhas > 0 ? 'warning' : 'success'}>
        Resultado do lote: {formatCreatedAndFailedCounts(result, words).join(', ')}.
      </Alert>
      <CardField label="Status">{status.replaceAll('_', ' ')}</CardField>
      {reutilizado && <Chip label="Resultado reutilizado por idempotência" sx={{ alignSelf: 'start' }} />}
    </Stack>
  );
}

interface BatchFailureListProps {
  failures: BatchFailure[];
  /**
   * Adds a note below the list that it doesn't hold everything. Left undefined, for instance
   * before a preview has arrived, it adds none.
   */
  isShortened?: boolean;
}

/**
 * The key of a row is made of all its values joined by commas, so it doesn't rest on any single
 * field to tell failures apart.
 */
export function BatchFailureList({ failures, isShortened }: BatchFailureListProps) {
  // Drops the heading as well, so callers can pass an empty list without checking first.
  if (failures.length === 0) return null;
  return (
    <div>
      <Typography component="h2" variant="subtitle1" sx={{ fontWeight: 700, mb: 1 }}>
        Problemas encontrados
      </Typography>
      <VirtualList
        label="Problemas encontrados"
        rows={failures}
        rowKey={(failure) => Object.values(failure).join()}
        rowHeight={50}
      >
        {({ alvo_codigo, alvo_nome, erro_mensagem }) => (
          <Alert severity="warning" role="none">
            {alvo_codigo} {alvo_nome}: {erro_mensagem}
          </Alert>
        )}
      </VirtualList>
      {isShortened && <Typography variant="caption">A lista foi resumida.</Typography>}
    </div>
  );
}
