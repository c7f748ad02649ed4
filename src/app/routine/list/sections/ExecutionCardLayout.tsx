/*
 * Gives executions and reviews the same card: number and chips on top, then the note, form and
 * target, the caller's children and a button at the bottom. The caller supplies what differs
 * between the two through slots and callbacks.
 */
import { Box, Card, CardActionArea, Stack, Typography } from '@mui/material';
import type { ReactNode } from 'react';
import type { ListedExecution } from '../../../../form/records/executionRecords';
import { formatExecutionNumber } from '../../../../text/executionNumbers';
import type { PortalWords } from '../../../core/vocabulary/portalWords';

interface ExecutionCardLayoutProps {
  row: ListedExecution;
  words: PortalWords;
  chips: ReactNode;
  /** Shown below the number. */
  note?: ReactNode;
  /** Shown below form and target. */
  children: ReactNode;
  onOpen: () => void;
  /** The button at the bottom of the card. */
  action?: ReactNode;
}

export function ExecutionCardLayout({
  row,
  words,
  chips,
  note,
  children,
  onOpen,
  action,
}: ExecutionCardLayoutProps) {
  // The action stays outside the `CardActionArea`, since a click on a button inside it would
  // bubble up and call `onOpen` as well. The area is a `div` because it holds block content that a
  // `button` element may not contain. The target line skips empty parts: code `A1` and name `Pump`
  // give `A1 · Pump`, and without a code just `Pump`.
  return (
    // as high as the other cards in its row
    <Card variant="outlined" sx={{ height: '100%', display: 'flex', flexDirection: 'column' }}>
      <CardActionArea component="div" onClick={onOpen} sx={{ flex: 1, p: 1.5 }}>
        <Stack
          direction="row"
          useFlexGap
          spacing={1}
          sx={{ flexWrap: 'wrap', justifyContent: 'space-between', alignItems: 'center' }}
        >
          <Typography sx={{ fontWeight: 700 }}>
            {words.Execution} {formatExecutionNumber(row.numero_execucao)}
          </Typography>
          <Stack direction="row" spacing={0.5}>
            {chips}
          </Stack>
        </Stack>
        {note}
        <Box sx={FACTS}>
          <Typography variant="caption">{words.Form}</Typography>
          <Typography variant="body2">{row.formulario_nome}</Typography>
          <Typography variant="caption">{words.Target}</Typography>
          <Typography variant="body2">
            {[row.alvo_codigo_externo, row.alvo_nome].filter(Boolean).join(' · ')}
          </Typography>
        </Box>
        {children}
      </CardActionArea>
      {action && <Box sx={{ px: 1.5, pb: 1.5 }}>{action}</Box>}
    </Card>
  );
}

/**
 * Long names without spaces may break at any character, so they can't widen the card beyond its
 * column.
 */
const FACTS = {
  my: 1,
  overflowWrap: 'anywhere',
  '& .MuiTypography-caption': { display: 'block', color: 'text.secondary' },
};
