/*
 * Builds the title and body of a card for one target, following the columns that are visible in
 * the table. Each part appears only if its column key is in `visible`, so hiding a column also
 * removes its part from the card. The parts keep a fixed order here, whatever the order of the
 * columns.
 */
import { Chip, Typography } from '@mui/material';
import { codeAndNameOrDash } from '../../../text/cells';
import { CardLine } from '../../core/grid/cards/CardLine';
import type { GridColumn } from '../../core/grid/columns/gridColumns';
import type { PortalWords } from '../../core/vocabulary/portalWords';
import { ClassificationChips } from '../../core/widgets/chips/ClassificationChips';
import { TargetResponsiblesSummary } from '../../targets/TargetResponsiblesSummary';
import { cityStateText } from '../../targets/targetRecord';
import { resolvedExecutorText, type TargetChoice } from './targetChoice';

/** What a card tells of a target; `visible` are the columns that a table would show. */
export function selectableCardContent(
  target: TargetChoice,
  words: PortalWords,
  visible: GridColumn<TargetChoice>[],
) {
  const shows = (key: string) => visible.some((column) => column.key === key);
  // False if the column is hidden and possibly an empty text if there is no executor; either way
  // the chip below is left out.
  const executor = shows('executor') && resolvedExecutorText(target);
  // A hidden code or name is passed as `false`, so one of them can stand alone in the title.
  const title = (
    <Typography sx={{ fontWeight: 700, overflowWrap: 'anywhere' }}>
      {codeAndNameOrDash(shows('codigo') && target.codigo_externo, shows('nome') && target.nome)}
    </Typography>
  );
  // The main and support responsibles take label and text from their own columns, and between
  // themselves they follow the order of `visible`.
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
        <CardLine label={words.Responsibles}>
          <TargetResponsiblesSummary target={target} words={words} mobile detailed />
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
    </>
  );
  return { title, body };
}
