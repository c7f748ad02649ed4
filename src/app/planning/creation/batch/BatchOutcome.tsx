import { Alert, Chip, Stack, Typography } from '@mui/material';
import type { BatchFailure, BatchResult } from '../../../../form/records/planningRecords';
import { CardLine } from '../../../core/grid/cards/CardLine';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { LongList } from '../../../core/widgets/lists/LongList';
import { outcomeParts } from './batchTexts';
import type { StepProps } from './useBatchCreation';

/** What was created and what couldn't be; before that, what the server would refuse. */
export function BatchOutcome({ creation, words }: StepProps) {
  const { result, preview, problems } = creation;
  const isUnnamed = result !== null && problems.length < result.total_falhas;
  return (
    <Stack spacing={2} sx={{ pb: 2 }}>
      {result && <BatchResultSummary result={result} words={words} />}
      {problems.length > 0 && (
        <BatchFailureList
          failures={problems}
          isShortened={result ? isUnnamed : preview.data?.falhas_truncadas === true}
        />
      )}
      {/* what isn't named is no longer chosen, as it may have been created */}
      {isUnnamed && result.total_criados > 0 && (
        <Alert severity="info">
          Não foi possível listar todas as falhas. Confira em {words.Executions} o que ainda falta criar.
        </Alert>
      )}
    </Stack>
  );
}

function BatchResultSummary({ result, words }: { result: BatchResult; words: PortalWords }) {
  const { total_falhas, status, reutilizado } = result;
  return (
    <Stack spacing={1}>
      <Alert severity={total_falhas > 0 ? 'warning' : 'success'}>
        Resultado do lote: {outcomeParts(result, words).join(', ')}.
      </Alert>
      <CardLine label="Status">{status.replaceAll('_', ' ')}</CardLine>
      {reutilizado && <Chip label="Resultado reutilizado por idempotência" sx={{ alignSelf: 'start' }} />}
    </Stack>
  );
}

function BatchFailureList({ failures, isShortened }: { failures: BatchFailure[]; isShortened: boolean }) {
  return (
    <div>
      <Typography component="h2" variant="subtitle1" sx={{ fontWeight: 700, mb: 1 }}>
        Problemas encontrados
      </Typography>
      <LongList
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
      </LongList>
      {isShortened && <Typography variant="caption">A lista foi resumida.</Typography>}
    </div>
  );
}
