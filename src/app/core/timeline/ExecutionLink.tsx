/*
 * Shows an execution as its formatted number, followed by its form's name if it has one. The
 * number is a link only if the record grants access and has an id. A click doesn't navigate
 * directly: the navigation goes as a callback to the exit coordinator.
 */
import { Link } from '@mui/material';
import { useNavigate } from 'react-router';
import { apiPath } from '../../../client/apiPath';
import type { ExecutionRef } from '../../../client/records/automation';
import { formatExecutionNumber } from '../../../text/executionNumbers';
import { navigateOnLinkClick } from '../exit/navigateOnLinkClick';
import { useProtectedExitCoordinator } from '../exit/ProtectedExit';

/** Shows an execution's number, as a link if the user may open the execution. */
export function ExecutionLink({ execution }: { execution: ExecutionRef }) {
  const { id, numero, formulario_nome, pode_acessar } = execution;
  const { requestProtectedExit } = useProtectedExitCoordinator();
  const navigate = useNavigate();
  const number = formatExecutionNumber(numero);
  // One value decides both cases: null leaves the number as plain text, otherwise the path is the
  // `href` as well as the target of `navigate`.
  const path = pode_acessar && id ? apiPath`/execucoes/${id}` : null;
  return (
    <>
      {path ? (
        <Link
          href={path}
          onClick={(event) => navigateOnLinkClick(event, () => requestProtectedExit(() => navigate(path)))}
        >
          {number}
        </Link>
      ) : (
        number
      )}
      {formulario_nome && ` — ${formulario_nome}`}
    </>
  );
}
