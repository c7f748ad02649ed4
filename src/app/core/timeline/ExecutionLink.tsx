import { Link } from '@mui/material';
import { Link as RouterLink } from 'react-router';
import { apiPath } from '../../../client/apiPath';
import type { ExecutionRef } from '../../../client/records/automation';
import { formatExecutionNumber } from '../../../text/executionNumbers';

/** Names an execution, and leads to it those who may read it. */
export function ExecutionLink({ execution }: { execution: ExecutionRef }) {
  const { id, numero, formulario_nome, pode_acessar } = execution;
  const number = formatExecutionNumber(numero);
  return (
    <>
      {pode_acessar && id ? (
        <Link component={RouterLink} to={apiPath`/execucoes/${id}`}>
          {number}
        </Link>
      ) : (
        number
      )}
      {formulario_nome && ` — ${formulario_nome}`}
    </>
  );
}
