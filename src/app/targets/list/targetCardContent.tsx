/*
 * Builds the title and the body of a target's card from one target and the keys of the selected
 * columns. Name and code stand in the title whatever is selected, while the status chip, the
 * classifications, the responsible users and the further lines depend on `visible`. Those further
 * lines come from `targetCardLines`, which has already dropped the empty ones.
 */
import { Box, Stack, Typography } from '@mui/material';
import type { TargetListColumnKey } from '../../../client/records/portal';
import type { TargetRecord } from '../../../client/records/target';
import { textOrDash } from '../../../text/cells';
import { CardField } from '../../core/grid/cards/CardField';
import type { PortalWords } from '../../core/vocabulary/portalWords';
import { activeStatusChip } from '../../core/widgets/chips/activeStatus';
import { ClassificationChips } from '../../core/widgets/chips/ClassificationChips';
import { TargetResponsiblesSummary } from '../TargetResponsiblesSummary';
import { CARD_LINE_COLUMNS, targetCardLines } from './targetCardLines';

/**
 * Columns that the markup below shows itself, without `targetCardLines`. A column added to that
 * markup belongs here too, as `tells` is built from this list.
 */
const CARD_TOP_COLUMNS: TargetListColumnKey[] = [
  'codigo_externo',
  'nome',
  'ativo',
  'classificacoes',
  'responsaveis',
];

/** Content of a target's card. `visible` holds the keys of the selected columns. */
export function targetCardContent(target: TargetRecord, words: PortalWords, visible: string[]) {
  const title = (
    <Stack direction="row" spacing={1} sx={{ justifyContent: 'space-between' }}>
      <Box sx={{ overflowWrap: 'anywhere' }}>
        <Typography sx={{ fontWeight: 700 }}>{textOrDash(target.nome)}</Typography>
        <Typography variant="body2" color="textSecondary">
          Código: {textOrDash(target.codigo_externo)}
        </Typography>
      </Box>
      {visible.includes('ativo') && activeStatusChip(target.ativo)}
    </Stack>
  );
  const body = (
    <>
      {visible.includes('classificacoes') && (
        <ClassificationChips
          classifications={target.classificacoes}
          emptyLabel={`Sem ${words.classification}`}
          adaptive
        />
      )}
      {visible.includes('responsaveis') && (
        <CardField label={words.Responsibles}>
          <TargetResponsiblesSummary target={target} words={words} mobile />
        </CardField>
      )}
      {targetCardLines(target, visible).map(({ label, value }) => (
        <CardField key={label} label={label}>
          {value}
        </CardField>
      ))}
    </>
  );
  // `tells` names what the card is able to show, not what is selected: with `visible` empty it is
  // just as long. `cep`, `latitude` and `longitude` are in neither list.
  return { title, body, tells: [...CARD_TOP_COLUMNS, ...CARD_LINE_COLUMNS] };
}
