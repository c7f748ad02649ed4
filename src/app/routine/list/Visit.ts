import type { PortalWords } from '../../core/vocabulary/portalWords';
import type { RoutineAccount } from '../data/useRoutineAccount';
import type { RoutineLists } from '../data/useRoutineLists';
import type { useReadAgain } from './useReadAgain';
import type { RoutineAddress } from './useRoutineAddress';

/** State of the page that the tabs for executions and reviews share. */
export interface Visit {
  account: RoutineAccount;
  address: RoutineAddress;
  lists: RoutineLists;
  words: PortalWords;
  isPhone: boolean;
  /** Text in the phone's search field. */
  search: string;
  readAgain: ReturnType<typeof useReadAgain>;
}

/** Key under which scroll position, expanded sections and map position of the list are remembered. */
export const listName = ({ account, address }: Visit) => `${account.reader.sessionKey} ${address.path}`;
