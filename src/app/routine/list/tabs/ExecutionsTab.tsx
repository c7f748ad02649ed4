/*
 * Decides what the tab of open executions shows. A missing permission comes first, then a
 * placeholder while there is nothing to list, and only then the notices with the map, the phone
 * list or the desktop list below them. Rows come from `work`, pass through the filter hook and go
 * to one of these three views. The views share `opening`, so its notice and the progress of a
 * start appear here, above whichever one is visible.
 */
import { Alert } from '@mui/material';
import type { OpenExecutions } from '../../data/useOpenAndQueuedExecutions';
import { OutdatedListAlert } from '../notices/OutdatedListAlert';
import { StickyAlert } from '../notices/StickyAlert';
import { ListFailureAlert, TabLoadingOrFailure } from '../notices/TabLoadingOrFailure';
import { getExecutionsTabPlaceholder } from '../notices/tabPlaceholder';
import type { ExecutionOpening } from '../opening/useExecutionOpener';
import type { PageState } from '../PageState';
import { RoutineMap } from '../RoutineMap';
import { toExecutionMapItems } from '../routineMapItems';
import { useFilteredExecutions } from '../useFilteredExecutions';
import { DesktopExecutionList } from './DesktopExecutionList';
import { PhoneExecutionList } from './PhoneExecutionList';

/**
 * Both lists receive these props unchanged, together with the rows chosen for them.
 */
export interface ExecutionsTabProps {
  pageState: PageState;
  work: OpenExecutions;
  opening: ExecutionOpening;
  /** Shows a message above the page. */
  showMessage: (text: string) => void;
}

/** Tab with the open executions of the worker or their team. */
export function ExecutionsTab(props: ExecutionsTabProps) {
  const { pageState, work, opening } = props;
  const { account, urlState, lists, words, isPhone, retryActions } = pageState;
  const { executions } = lists;
  // Must stay above the early returns, because React needs hooks to run in the same order on each
  // render.
  const shown = useFilteredExecutions(pageState, work.openRows);

  if (!account.maySeeExecutions) {
    return (
      <Alert severity="info">
        Você não possui permissões operacionais para visualizar {words.executions} ou {words.reviews}.
      </Alert>
    );
  }
  const failureText = 'Não foi possível carregar sua rotina.';
  // The placeholder considers the server's list as well as the local work, which is why it gets a
  // separate retry for each.
  const placeholder = getExecutionsTabPlaceholder(executions, work);
  if (placeholder) {
    return (
      <TabLoadingOrFailure
        placeholder={placeholder}
        loadingLabel={`Carregando ${words.Routine}`}
        failureText={failureText}
        onRetryList={retryActions.reloadLists}
        onRetryPhone={retryActions.reloadLocalWork}
      />
    );
  }
  // A failed request doesn't hide the view: with earlier data the list is marked as outdated,
  // without it the failure is shown above the rows that `work` still provides. The map and the
  // desktop list get the filtered rows, but the phone list gets `ofAllStatuses`. A start is
  // announced here for the phone and the map.
  return (
    <>
      {executions.isError &&
        (executions.data ? (
          <OutdatedListAlert onRetry={retryActions.reloadLists} />
        ) : (
          <ListFailureAlert
            text={failureText}
            failure={executions.error}
            onRetry={retryActions.reloadLists}
          />
        ))}
      {opening.notice && (
        <StickyAlert severity={opening.notice.severity} onClose={opening.closeNotice}>
          {opening.notice.text}
        </StickyAlert>
      )}
      {/* in the desktop list, the card's button shows that the execution is being started */}
      {opening.start && (isPhone || urlState.view === 'mapa') && (
        <StickyAlert severity="info">{opening.start.progress}</StickyAlert>
      )}
      {urlState.view === 'mapa' ? (
        <RoutineMap
          pageState={pageState}
          items={toExecutionMapItems(shown.filtered, {
            words,
            isPhone,
            performAction: opening.performAction,
          })}
          isRefreshing={executions.isFetching}
        />
      ) : isPhone ? (
        <PhoneExecutionList {...props} rows={shown.ofAllStatuses} />
      ) : (
        <DesktopExecutionList {...props} rows={shown.filtered} />
      )}
    </>
  );
}
