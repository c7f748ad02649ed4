/*
 * Defines how a form appears in the list, as grid columns on wide layouts and as a card otherwise.
 * Both take the same row, words and `hasScoreInfo`, and share the helpers for score text,
 * description and execution chips, so a change in a helper shows in both. The chips get their
 * labels from `executionCountLabels`, which has no markup and can be tested alone.
 */
import { Chip, type ChipProps, Stack, Typography } from '@mui/material';
import type { FormListItem } from '../../../form/authoring/records';
import { textOrDash } from '../../../text/cells';
import { countText } from '../../../text/numbers';
import { inflect } from '../../../text/words/agreement';
import { createTextColumn, type GridColumn } from '../../core/grid/columns/gridColumns';
import type { PortalWords } from '../../core/vocabulary/portalWords';
import { activeStatusChip, activeStatusColumn } from '../../core/widgets/chips/activeStatus';
import { ChipRow } from '../../core/widgets/chips/ChipRow';

/**
 * `null` means that the score state is unknown, so it must be tested before the truth check, which
 * would report it as "Sem pontuação".
 */
function scoreText({ tem_pontuacao }: FormListItem): string {
  if (tem_pontuacao === null) return '—';
  return tem_pontuacao ? 'Com pontuação' : 'Sem pontuação';
}

/** `hasScoreInfo` is false if the server doesn't send which forms have scores. */
export function formColumns(words: PortalWords, hasScoreInfo: boolean): GridColumn<FormListItem>[] {
  // Without score information the column is left out altogether, instead of showing a dash in each
  // row.
  return [
    {
      ...createTextColumn('codigo', 'Código', 126),
      wraps: true,
      cell: ({ codigo }) => <strong>{textOrDash(codigo)}</strong>,
    },
    {
      key: 'nome',
      label: 'Modelo',
      minWidth: 380,
      sortKey: 'nome',
      // Sorting uses the name alone, while `text` below also contains the description.
      sortText: ({ nome }) => textOrDash(nome),
      sortNames: ['Nome (A–Z)', 'Nome (Z–A)'],
      wraps: true,
      // `filter(Boolean)` drops an empty name or description, so no stray line break remains:
      // "Visita" without a description gives just "Visita".
      text: ({ nome, descricao }) => [nome, descricao].filter(Boolean).join('\n'),
      cell: (row) => (
        <>
          <strong>{textOrDash(row.nome)}</strong>
          <FormDescription row={row} />
          <ExecutionCountChips row={row} words={words} />
        </>
      ),
    },
    { ...createTextColumn('categoria_nome', 'Categoria', 140), sortKey: 'categoria' },
    { ...activeStatusColumn(90), sortKey: 'ativo' },
    ...(hasScoreInfo ? [{ key: 'pontuacao', label: 'Pontuação', minWidth: 126, text: scoreText }] : []),
  ];
}

/**
 * Has the same content as the columns, but the category and score share one caption, such as
 * "Rotina · Com pontuação". The score part disappears with `hasScoreInfo`, just as the column
 * does.
 */
export function buildFormCard(row: FormListItem, words: PortalWords, hasScoreInfo: boolean) {
  return {
    title: (
      <Stack direction="row" spacing={1} sx={{ justifyContent: 'space-between', alignItems: 'flex-start' }}>
        <div>
          <Typography variant="caption">{textOrDash(row.codigo)}</Typography>
          <Typography sx={{ fontWeight: 700, overflowWrap: 'anywhere' }}>{textOrDash(row.nome)}</Typography>
        </div>
        {activeStatusChip(row.ativo)}
      </Stack>
    ),
    body: (
      <div>
        <FormDescription row={row} />
        <Typography variant="caption">
          {textOrDash(row.categoria_nome)}
          {hasScoreInfo && ` · ${scoreText(row)}`}
        </Typography>
        <ExecutionCountChips row={row} words={words} />
      </div>
    ),
    tells: ['codigo', 'nome', 'categoria_nome', 'ativo', 'pontuacao'],
  };
}

/**
 * An empty or missing description renders nothing, not an empty paragraph.
 */
function FormDescription({ row: { descricao } }: { row: FormListItem }) {
  return (
    descricao && (
      <Typography variant="body2" color="textSecondary" sx={{ overflowWrap: 'anywhere' }}>
        {descricao}
      </Typography>
    )
  );
}

function ExecutionCountChips({ row, words }: { row: FormListItem; words: PortalWords }) {
  const counts = executionCountLabels(row, words);
  // The comparison matters: `counts.length &&` would print a "0" for forms without executions. The
  // labels serve as keys, which works because each count has its own wording.
  return (
    counts.length > 0 && (
      <ChipRow sx={{ my: 0.5 }}>
        {counts.map(([label, color]) => (
          <Chip key={label} size="small" variant="outlined" {...{ label, color }} />
        ))}
      </ChipRow>
    )
  );
}

/**
 * Returns an empty list if the form has no executions. Otherwise, total and finished executions are always included,
 * other counts only if they aren't 0.
 */
export function executionCountLabels(row: FormListItem, words: PortalWords): [string, ChipProps['color']?][] {
  const { execution, executions } = words;
  const {
    execucoes_pendentes: pending,
    execucoes_em_andamento: running,
    execucoes_canceladas: cancelled,
  } = row;
  if (row.execucoes_total <= 0) return [];
  // A count to leave out becomes `false` and is removed at the end, which keeps the order fixed.
  // With 5 in total, 2 pending, 3 finished and the rest 0, the labels are the total, "2
  // pendente(s)" and "Total concluído: 3".
  const counts: ([string, ChipProps['color']?] | false)[] = [
    [countText(row.execucoes_total, execution, executions)],
    pending > 0 && [`${pending} pendente(s)`, 'warning'],
    running > 0 && [`${running} em andamento`, 'info'],
    [`Total concluído: ${row.execucoes_finalizadas}`, 'success'],
    cancelled > 0 && [`${cancelled} ${inflect('cancelada', execution)}(s)`],
  ];
  // The explicit comparison with `false` lets TypeScript narrow the entries to tuples.
  return counts.filter((count) => count !== false);
}
