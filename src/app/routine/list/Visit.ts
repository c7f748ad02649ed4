import type { PortalWords } from '../../core/vocabulary/portalWords';
import type { RoutineAccount } from '../data/useRoutineAccount';
import type { RoutineLists } from '../data/useRoutineLists';
import type { useReadAgain } from './useReadAgain';
import type { RoutineAddress } from './useRoutineAddress';

/** What both tabs need of the page around them. */
export interface Visit {
  account: RoutineAccount;
  address: RoutineAddress;
  lists: RoutineLists;
  words: PortalWords;
  isPhone: boolean;
  /** What is typed into the phone's search field. */
  search: string;
  readAgain: ReturnType<typeof useReadAgain>;
}

/** Of this person's list as it is chosen now, for what is remembered of it while they are elsewhere. */
export const listName = ({ account, address }: Visit) => `${account.reader.sessionKey} ${address.path}`;
