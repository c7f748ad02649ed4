/*
 * Words the counts of a finished import, for the alert here and for the notice shown if the dialog
 * was closed meanwhile.
 */
import { Alert } from '@mui/material';
import { formatNumberPtBr } from '../../../../text/numbers';

type Counted = [count: number, what: string];

export interface ImportFigures {
  done: Counted[];
  /** Rows that weren't imported. */
  leftOut: Counted;
}

export function ImportOutcomeAlert({ figures }: { figures: ImportFigures }) {
  return (
    <Alert severity={figures.leftOut[0] > 0 ? 'warning' : 'success'}>{formatImportOutcome(figures)}</Alert>
  );
}

export function formatImportOutcome({ done, leftOut }: ImportFigures): string {
  // The rows left out come last, even if there are none: "3 criada(s), 0 com erro".
  const counts = [...done, leftOut].map(([count, what]) => `${formatNumberPtBr(count)} ${what}`);
  return `Importação concluída: ${counts.join(', ')}.`;
}
