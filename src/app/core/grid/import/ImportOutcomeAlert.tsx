import { Alert } from '@mui/material';
import { formatNumberPtBr } from '../../../../text/numbers';

type Counted = [count: number, what: string];

interface ImportOutcomeAlertProps {
  done: Counted[];
  /** Rows that the server didn't take. */
  leftOut: Counted;
}

/** How an import has ended. */
export function ImportOutcomeAlert({ done, leftOut }: ImportOutcomeAlertProps) {
  const counts = [...done, leftOut].map(([count, what]) => `${formatNumberPtBr(count)} ${what}`);
  return (
    <Alert severity={leftOut[0] > 0 ? 'warning' : 'success'}>
      Importação concluída: {counts.join(', ')}.
    </Alert>
  );
}
