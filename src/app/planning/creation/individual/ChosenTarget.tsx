/*
 * Draws a read-only card from the target it is given: label, classifications, city and the people
 * responsible for it. It keeps no state and offers no action. Where the label, the classifications
 * or the responsibles are empty, a text or dash takes their place, so that the user can tell an
 * empty value from one that failed to show.
 */
import { Box, Chip, Paper, Typography } from '@mui/material';
import type { TargetChoice } from '../../../../client/records/targetChoice';
import { inflect, phrase } from '../../../../text/words/agreement';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { ClassificationChips } from '../../../core/widgets/chips/ClassificationChips';
import { cityStateText } from '../../../targets/targetRecord';
import { activeTargetResponsibles, isPrincipal } from '../../../targets/targetResponsibles';
import { codeAndName } from '../choiceLabels';

/** Details of the chosen target, so that the user can check that it is the right one. */
export function ChosenTarget({ target, words }: { target: TargetChoice; words: PortalWords }) {
  // Filtered once, so that the heading's number, the empty text and the list speak of the same
  // people: one active responsible gives "(1 vínculo)", none gives "(0 vínculos)".
  const responsibles = activeTargetResponsibles(target);
  const count = responsibles.length;
  return (
    <Paper variant="outlined" sx={{ p: 2, mt: 2, display: 'grid', gap: 1 }}>
      <Typography sx={{ fontWeight: 700, overflowWrap: 'anywhere' }}>{formatTargetLabel(target)}</Typography>
      <ClassificationChips
        classifications={target.classificacoes}
        emptyLabel={`Sem ${words.classification}`}
        compact
        adaptive
      />
      <Typography variant="body2">Cidade/UF: {cityStateText(target)}</Typography>
      <Box>
        <Typography variant="subtitle2" component="h3">
          {words.Responsibles} {phrase('da', words.target)} ({count} {count === 1 ? 'vínculo' : 'vínculos'})
        </Typography>
        {count === 0 && (
          <Typography variant="body2">
            Sem {words.responsibles} {inflect('vinculadas', words.responsibles)}
          </Typography>
        )}
        {responsibles.map((person) => (
          <Typography key={person.usuario_id} variant="body2" component="div">
            {codeAndName(person.codigo_identificacao, person.nome) || 'Usuário'}
            {isPrincipal(person) && <Chip size="small" label={words.MainResponsible} sx={{ ml: 1 }} />}
          </Typography>
        ))}
      </Box>
    </Paper>
  );
}

/**
 * The code may be null, but the name has to be a string, as `codeAndName` trims it unchecked. Two
 * blank parts end as "-".
 */
export const formatTargetLabel = ({ codigo_externo, nome }: TargetChoice) =>
  codeAndName(codigo_externo, nome) || '-';
