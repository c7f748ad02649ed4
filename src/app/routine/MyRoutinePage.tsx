/*
 * Shows the worker's routine with a tab for executions and one for reviews. The account and the
 * address determine which lists are loaded; the lists then feed the hooks for open work, opening
 * an execution and retrying. Shared values go down to the header and tabs as one `pageState`.
 * Messages from downloads, manual refreshes and the executions tab end up in a single `info` text,
 * so a newer one replaces the one on display.
 */
import { useMediaQuery } from '@mui/material';
import type { Theme } from '@mui/material/styles';
import { useDeferredValue, useState } from 'react';
import { GeolocationRequirementDialog } from '../core/location/requirement/GeolocationRequirementDialog';
import { usePortalWords } from '../core/vocabulary/usePortalWords';
import { PullToRefresh } from '../core/widgets/lists/PullToRefresh';
import { useOpenAndQueuedExecutions } from './data/useOpenAndQueuedExecutions';
import { useRefetchRoutineOnChange } from './data/useRefetchRoutineOnChange';
import { type RoutineAccount, useRoutineAccount } from './data/useRoutineAccount';
import { useRoutineLists } from './data/useRoutineLists';
import { RoutineHeader } from './list/header/RoutineHeader';
import { OutdatedOfflineListsBanner } from './list/notices/OutdatedOfflineListsBanner';
import { StickyAlert } from './list/notices/StickyAlert';
import { useExecutionOpener } from './list/opening/useExecutionOpener';
import { ExecutionsTab } from './list/tabs/ExecutionsTab';
import { ReviewsTab } from './list/tabs/ReviewsTab';
import { useCorrectScopeInUrl } from './list/useCorrectScopeInUrl';
import { refreshFailureText, useManualRoutineRefresh } from './list/useManualRoutineRefresh';
import { useRoutineRetryActions } from './list/useRoutineRetryActions';
import { useRoutineUrlState } from './list/useRoutineUrlState';

/** Page `/minha-rotina`. Its state is reset when the user, Portal, session or permissions change. */
export function MyRoutinePage() {
  const account = useRoutineAccount();
  // The key compares the account by content: a new object with equal fields keeps the page's
  // state, while any changed field mounts the content anew and drops the typed search and the
  // message.
  return <RoutinePageContent key={JSON.stringify(account)} account={account} />;
}

function RoutinePageContent({ account }: { account: RoutineAccount }) {
  const words = usePortalWords();
  const isPhone = useMediaQuery<Theme>((theme) => theme.breakpoints.down('md'));
  const [info, setInfo] = useState('');
  // The header gets this text at once, the tabs get the deferred one. Above the `md` breakpoint
  // the tabs get an empty search, so text typed on a narrow screen stops filtering when the window
  // is widened, but is kept and applies again once it is narrow.
  const [typed, setTyped] = useState('');
  // filters long lists with a delay, so that typing stays smooth
  const search = useDeferredValue(isPhone ? typed : '');

  const urlState = useRoutineUrlState(account);
  const showsReviews = urlState.tab === 'revisoes';
  // Needs the address state first, as the tab and the requested scope decide what is loaded. The
  // hooks below take the resulting `lists`, so this call has to stay ahead of them.
  const lists = useRoutineLists(account, {
    scope: urlState.requestedScope,
    showsReviews,
    onDownloadFailure: (failure) => setInfo(refreshFailureText(failure, words)),
  });
  useCorrectScopeInUrl(urlState, lists);
  useRefetchRoutineOnChange(account, lists);
  const work = useOpenAndQueuedExecutions(account, lists);
  const opening = useExecutionOpener(account, lists, { path: urlState.path, words });
  const retryActions = useRoutineRetryActions(account, lists);
  // Shares `setInfo` with the download failures above. The same `refresh` serves both the pull
  // gesture and the header.
  const { refresh, isRefreshing } = useManualRoutineRefresh(account, !showsReviews, words, setInfo);

  const pageState = { account, urlState, lists, words, isPhone, search, retryActions };
  // Reviews that haven't loaded yet count as an empty list, so the header gets an array in either
  // tab.
  const rows = showsReviews ? (lists.reviews.data ?? []) : work.openRows;
  return (
    <PullToRefresh
      onRefresh={refresh}
      disabled={urlState.view === 'mapa'}
      // fills the screen, so that pull-to-refresh also works below a short list
      sx={{ minHeight: { xs: 'calc(100dvh - 140px)', md: 'auto' } }}
    >
      {info && (
        <StickyAlert severity="info" onClose={() => setInfo('')}>
          {info}
        </StickyAlert>
      )}
      {lists.status && !lists.isLocalMode && (
        <OutdatedOfflineListsBanner status={lists.status} onRetry={retryActions.storeCopy} />
      )}
      <RoutineHeader
        pageState={pageState}
        rows={rows}
        search={typed}
        onSearch={setTyped}
        onRefresh={refresh}
        isRefreshing={isRefreshing}
      />
      {showsReviews ? (
        <ReviewsTab pageState={pageState} />
      ) : (
        <ExecutionsTab pageState={pageState} work={work} opening={opening} showMessage={setInfo} />
      )}
      <GeolocationRequirementDialog {...opening.requirement} />
    </PullToRefresh>
  );
}
