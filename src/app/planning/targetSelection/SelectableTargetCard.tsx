/*
 * Shows one selectable target as a card, with the parts that match the visible columns. A press on
 * the card and its checkbox both act on the selection passed in, so the card holds no state of its
 * own. A target with a refusal text loses the press action and shows the reason as a warning.
 */
import { Alert, Box, Chip, Stack, Typography } from '@mui/material';
import { CardLine } from '../../core/grid/cards/CardLine';
import { RecordCard } from '../../core/grid/cards/RecordCard';
import { RowBox } from '../../core/grid/table/SelectionBoxes';
import type { RowSelection } from '../../core/grid/table/useRowSelection';
import type { PortalWords } from '../../core/vocabulary/portalWords';
import { ClassificationChips } from '../../core/widgets/chips/ClassificationChips';
import { TargetResponsiblesSummary } from '../../targets/TargetResponsiblesSummary';
import { cityStateText, codeAndNameOrDash } from '../../targets/targetRecord';
import { refusalText, resolvedExecutorText, type TargetChoice } from './targetChoice';

interface SelectableTargetCardProps {
  target: TargetChoice;
  words: PortalWords;
  /**
   * Owned by the parent and shared with the checkbox, so both ways of selecting agree.
   */
  selection: RowSelection<TargetChoice>;
  /** The columns that a table would show. */
  visible: { key: string; label: string; text: (target: TargetChoice) => string }[];
}

export function SelectableTargetCard({ target, words, selection, visible }: SelectableTargetCardProps) {
  // Looks for the column key, not its label, as labels are display text. With only 'nome' visible,
  // `shows('codigo')` is false and the title gets no code.
  const shows = (key: string) => visible.some((column) => column.key === key);
  // Read once for two effects that must agree: a refusal removes `onOpen`, and the same text fills
  // the warning below.
  const refusal = refusalText(target);
  // Becomes false if the column is hidden, and an empty result is falsy too. In both cases the
  // chip is left out.
  const executor = shows('executor') && resolvedExecutorText(target);
  return (
    <RecordCard
      isSelected={selection.has(target)}
      onOpen={refusal ? undefined : () => selection.toggle(target)}
    >
      <Stack direction="row" spacing={1} sx={{ alignItems: 'flex-start' }}>
        <Box sx={{ m: -1 }}>
          <RowBox row={target} selection={selection} />
        </Box>
        <Typography sx={{ fontWeight: 700, overflowWrap: 'anywhere', pt: 0.5 }}>
          {codeAndNameOrDash(shows('codigo') && target.codigo_externo, shows('nome') && target.nome)}
        </Typography>
      </Stack>
      {shows('classificacoes') && (
        <ClassificationChips
          classifications={target.classificacoes}
          emptyLabel={`Sem ${words.classification}`}
          adaptive
        />
      )}
      {shows('responsaveis') && (
        <CardLine label={words.Responsibles}>
          <TargetResponsiblesSummary target={target} words={words} mobile />
        </CardLine>
      )}
      {visible
        .filter(({ key }) => key === 'principal' || key === 'apoio')
        .map(({ key, label, text }) => (
          <CardLine key={key} label={label}>
            {text(target)}
          </CardLine>
        ))}
      {shows('cidade_estado') && <CardLine label="Cidade/UF">{cityStateText(target)}</CardLine>}
      {executor && (
        <Chip size="small" color="success" label={`Executor: ${executor}`} sx={{ alignSelf: 'start' }} />
      )}
      {refusal && <Alert severity="warning">{refusal}</Alert>}
    </RecordCard>
  );
}
