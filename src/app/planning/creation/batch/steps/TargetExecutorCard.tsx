/*
 * Shows one target of the batch beside the select that assigns its executor, with a chip that sums
 * up where the choice stands. The card keeps no state: the chosen id comes in as a prop and a
 * change goes out through `onChoose`, so the parent has to feed the new id back. One flag, worked
 * out from the server's refusal and the offered options, drives the border, the select's error and
 * the chip, so that they agree.
 */
import { Box, Chip, type ChipProps, Paper, Typography } from '@mui/material';
import type { TargetChoice } from '../../../../../client/records/targetChoice';
import type { BatchFailure } from '../../../../../form/records/planningRecords';
import { codeAndNameOrDash } from '../../../../../text/cells';
import { phrase } from '../../../../../text/words/agreement';
import type { PortalWords } from '../../../../core/vocabulary/portalWords';
import { ChipRow } from '../../../../core/widgets/chips/ChipRow';
import type { FieldOption } from '../../../../core/widgets/forms/described/formFields';
import { SearchableSelect } from '../../../../core/widgets/forms/fields/SearchableSelect';
import { activeTargetResponsibles, isPrincipal } from '../../../../targets/targetResponsibles';
import { codeAndName } from '../../choiceLabels';

interface TargetExecutorCardProps {
  target: TargetChoice;
  words: PortalWords;
  options: FieldOption[];
  isLoading: boolean;
  executorId: string;
  /** Why the server refuses the target. */
  failure?: BatchFailure;
  /** Whether the server would create the whole batch. */
  isValid: boolean;
  onChoose: (executorId: string) => void;
}

export function TargetExecutorCard(props: TargetExecutorCardProps) {
  const { target, words, options, isLoading, executorId, failure, isValid, onChoose } = props;
  const isOffered = options.some(({ value }) => value === executorId);
  // An empty id isn't among the options either, so it is tested apart: a target that still awaits
  // its choice must not look refused.
  const isRefused = failure !== undefined || (executorId !== '' && !isOffered);
  // The server's message wins. The local text covers an executor that isn't offered, and a failure
  // that comes without a message.
  const refusal =
    failure?.erro_mensagem ??
    `Este executor não está disponível para ${phrase('a', words.Form)} ou escopo atual.`;
  return (
    <Paper variant="outlined" sx={isRefused ? { ...CARD, borderColor: 'warning.main' } : CARD}>
      <Box sx={{ minWidth: 0 }}>
        <Typography sx={{ fontWeight: 700, overflowWrap: 'anywhere' }}>
          {codeAndNameOrDash(target.codigo_externo, target.nome)}
        </Typography>
        <TargetResponsibles target={target} words={words} />
      </Box>
      <SearchableSelect
        required
        clearsWhenLeft
        size="small"
        label="Executor"
        emptyText="Nenhum executor autorizado disponível."
        loading={isLoading}
        options={options}
        value={executorId}
        error={isRefused}
        helperText={isRefused && refusal}
        onChange={onChoose}
      />
      <Chip
        size="small"
        {...getStatusChipProps(isRefused, executorId !== '', isValid)}
        sx={{ justifySelf: 'start' }}
      />
    </Paper>
  );
}

/**
 * Each card is a grid of its own, so the fixed last column is what lines the columns up from card
 * to card, whatever the chip says. Below `md` no columns are set and the parts stack.
 */
const CARD = {
  display: 'grid',
  gridTemplateColumns: { md: 'minmax(0, 1fr) minmax(0, 1fr) 170px' },
  alignItems: 'center',
  gap: 1.5,
  p: 1.5,
};

/**
 * The order of the checks matters: a refusal outranks a missing choice, which outranks the
 * validity of the batch. As `isValid` speaks for the whole batch, a card with a good executor
 * stays at "Aguardando validação" while another target holds the batch back.
 */
function getStatusChipProps(isRefused: boolean, isChosen: boolean, isValid: boolean): ChipProps {
  if (isRefused) return { label: 'Inelegível', color: 'error' };
  if (!isChosen) return { label: 'Aguardando escolha', variant: 'outlined' };
  if (!isValid) return { label: 'Aguardando validação', variant: 'outlined' };
  return { label: 'Válido', color: 'success' };
}

function TargetResponsibles({ target, words }: Pick<TargetExecutorCardProps, 'target' | 'words'>) {
  const responsibles = activeTargetResponsibles(target);
  if (responsibles.length === 0) {
    return (
      <Typography variant="body2" color="textSecondary">
        Sem {words.responsibles}
      </Typography>
    );
  }
  return (
    <ChipRow sx={{ mt: 0.5 }}>
      {responsibles.map((person) => {
        // `||` and not `??`, as two blank parts give an empty string, which would leave the chip
        // without text.
        const label = codeAndName(person.codigo_identificacao, person.nome) || 'Responsável';
        return isPrincipal(person) ? (
          <Chip
            key={person.usuario_id}
            size="small"
            variant="outlined"
            color="primary"
            label={`${label} · Principal`}
          />
        ) : (
          <Chip key={person.usuario_id} size="small" label={label} />
        );
      })}
    </ChipRow>
  );
}
