/*
 * Builds a target's card from the columns chosen for the table, so both views show the same data.
 * Some columns have their own markup, and the others become labelled lines in the order of the
 * columns. The result also lists the column keys that the card accounts for.
 */
import { Chip, Typography } from '@mui/material';
import type { TargetChoice } from '../../../client/records/targetChoice';
import { codeAndNameOrDash } from '../../../text/cells';
import { CardField } from '../../core/grid/cards/CardField';
import type { GridColumn } from '../../core/grid/columns/gridColumns';
import type { PortalWords } from '../../core/vocabulary/portalWords';
import { ClassificationChips } from '../../core/widgets/chips/ClassificationChips';
import { TargetResponsiblesSummary } from '../../targets/TargetResponsiblesSummary';
import { formatExecutorOfTarget } from './targetChoice';

/** Columns that the card shows in a special way. All others are lines of text on it. */
const CUSTOM_COLUMNS = ['codigo', 'nome', 'classificacoes', 'responsaveis', 'executor', 'disponibilidade'];

/** Title and body of a target's card. `visible` are the columns that the user has chosen for the table. */
export function buildTargetCardContent(
  target: TargetChoice,
  words: PortalWords,
  visible: GridColumn<TargetChoice>[],
) {
  const shows = (key: string) => visible.some((column) => column.key === key);
  // False if the column is hidden, so the chip at the end of the body is left out.
  const executor = shows('executor') && formatExecutorOfTarget(target);
  const title = (
    <Typography sx={{ fontWeight: 700, overflowWrap: 'anywhere' }}>
      {codeAndNameOrDash(shows('codigo') ? target.codigo_externo : null, shows('nome') ? target.nome : null)}
    </Typography>
  );
  // The generic loop skips the custom keys, as otherwise the classifications, for example, would
  // appear twice. A key added to that list therefore needs its own markup.
  const body = (
    <>
      {shows('classificacoes') && (
        <ClassificationChips
          classifications={target.classificacoes}
          emptyLabel={`Sem ${words.classification}`}
          adaptive
        />
      )}
      {shows('responsaveis') && (
        <CardField label={`${words.Responsibles}:`}>
          <TargetResponsiblesSummary target={target} words={words} mobile detailed />
        </CardField>
      )}
      {visible.map(
        ({ key, label, text }) =>
          !CUSTOM_COLUMNS.includes(key) && (
            <CardField key={key} label={`${label}:`}>
              {text(target)}
            </CardField>
          ),
      )}
      {executor && (
        <Chip size="small" color="success" label={`Executor: ${executor}`} sx={{ alignSelf: 'start' }} />
      )}
    </>
  );
  // Custom keys are listed even if their columns are hidden. A visible custom column such as
  // 'nome' occurs twice, so don't count the entries.
  return { title, body, tells: [...CUSTOM_COLUMNS, ...visible.map(({ key }) => key)] };
}
