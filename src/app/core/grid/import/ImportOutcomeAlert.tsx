import { Alert } from '@mui/material';
import { formatNumberPtBr } from '../../../../text/numbers';

type Counted = [count: number | undefined, what: string];

interface ImportOutcomeAlertProps {
  done: Counted[];
  /** Rows that the server didn't take. */
  leftOut: Counted;
}

/** How an import has ended. */
export function ImportOutcomeAlert({ done, leftOut }: ImportOutcomeAlertProps) {
  const [leftCount = 0] = leftOut;
  const counts = [...done, leftOut].map(([count = 0, what]) => `${formatNumberPtBr(count)} ${what}`);
  return (
    <Alert severity={leftCount > 0 ? 'warning' : 'success'}>Importação concluída: {counts.join(', ')}.</Alert>
  );
}
