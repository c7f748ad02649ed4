import { Alert } from '@mui/material';
import type { RoutineWork } from '../../data/useRoutineWork';
import { KeptRowsNotice } from '../notices/KeptRowsNotice';
import { Notice } from '../notices/Notice';
import { ListFailure, ObstacleView } from '../notices/ObstacleView';
import { executionsObstacle } from '../notices/obstacle';
import type { RoutineOpening } from '../opening/useOpening';
import { RoutineMap } from '../RoutineMap';
import { executionMapItems } from '../routineMapItems';
import { useShownExecutions } from '../useShownExecutions';
import type { Visit } from '../Visit';
import { DesktopExecutions } from './DesktopExecutions';
import { PhoneExecutions } from './PhoneExecutions';

export interface ExecutionsTabProps {
  visit: Visit;
  work: RoutineWork;
  opening: RoutineOpening;
  /** Shows a message above the page. */
  tell: (text: string) => void;
}

/** Tab with the open executions of the worker or their team. */
export function ExecutionsTab(props: ExecutionsTabProps) {
  const { visit, work, opening } = props;
  const { account, address, lists, words, isPhone, readAgain } = visit;
  const { executions } = lists;
  const shown = useShownExecutions(visit, work.openRows);

  if (!account.maySeeExecutions) {
    return (
      <Alert severity="info">
        Você não possui permissões operacionais para visualizar {words.executions} ou {words.reviews}.
      </Alert>
    );
  }
  const failureText = 'Não foi possível carregar sua rotina.';
  const obstacle = executionsObstacle(executions, work);
  if (obstacle) {
    return (
      <ObstacleView
        obstacle={obstacle}
        loadingLabel={`Carregando ${words.Routine}`}
        failureText={failureText}
        onRetryList={readAgain.lists}
        onRetryPhone={readAgain.phone}
      />
    );
  }
  return (
    <>
      {executions.isError &&
        (executions.data ? (
          <KeptRowsNotice onRetry={readAgain.lists} />
        ) : (
          <ListFailure text={failureText} failure={executions.error} onRetry={readAgain.lists} />
        ))}
      {opening.notice && (
        <Notice severity={opening.notice.severity} onClose={opening.closeNotice}>
          {opening.notice.text}
        </Notice>
      )}
      {/* only the cards of the desktop list show the progress on their buttons */}
      {opening.start && (isPhone || address.view === 'mapa') && (
        <Notice severity="info">{opening.start.progress}</Notice>
      )}
      {address.view === 'mapa' ? (
        <RoutineMap
          visit={visit}
          items={executionMapItems(shown.filtered, { words, isPhone, act: opening.act })}
          isRefreshing={executions.isFetching}
        />
      ) : isPhone ? (
        <PhoneExecutions {...props} rows={shown.ofAllStatuses} />
      ) : (
        <DesktopExecutions {...props} rows={shown.filtered} />
      )}
    </>
  );
}
