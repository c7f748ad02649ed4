import type { PortalWords } from '../../core/vocabulary/portalWords';
import type { RoutineAccount } from '../data/useRoutineAccount';
import type { RoutineLists } from '../data/useRoutineLists';
import type { useRoutineRetryActions } from './useRoutineRetryActions';
import type { RoutineUrlState } from './useRoutineUrlState';

/** State of the page that the tabs for executions and reviews share. */
export interface PageState {
  account: RoutineAccount;
  urlState: RoutineUrlState;
  lists: RoutineLists;
  words: PortalWords;
  isPhone: boolean;
  /** Text in the phone's search field. */
  search: string;
  retryActions: ReturnType<typeof useRoutineRetryActions>;
}

/** Key under which scroll position, expanded sections and map position of the list are remembered. */
export const getListViewStateKey = ({ account, urlState }: PageState) =>
  `${account.session.sessionKey} ${urlState.path}`;
