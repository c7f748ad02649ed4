import { useMediaQuery } from '@mui/material';
import type { Theme } from '@mui/material/styles';
import { useDeferredValue, useState } from 'react';
import { GeolocationRequirementDialog } from '../core/location/requirement/GeolocationRequirementDialog';
import { usePortalWords } from '../core/vocabulary/usePortalWords';
import { PullToRefresh } from '../core/widgets/lists/PullToRefresh';
import { type RoutineAccount, useRoutineAccount } from './data/useRoutineAccount';
import { useRoutineLists } from './data/useRoutineLists';
import { useRoutineNews } from './data/useRoutineNews';
import { useRoutineWork } from './data/useRoutineWork';
import { RoutineHeader } from './list/header/RoutineHeader';
import { CopyBanner } from './list/notices/CopyBanner';
import { Notice } from './list/notices/Notice';
import { useOpening } from './list/opening/useOpening';
import { ExecutionsTab } from './list/tabs/ExecutionsTab';
import { ReviewsTab } from './list/tabs/ReviewsTab';
import { useReadAgain } from './list/useReadAgain';
import { useRoutineAddress } from './list/useRoutineAddress';
import { failureText, useRoutineRefresh } from './list/useRoutineRefresh';
import { useScopeInAddress } from './list/useScopeInAddress';

/** `/minha-rotina`. Resets its state when the user, Portal, session or permissions change. */
export function MyRoutinePage() {
  const account = useRoutineAccount();
  return <RoutineVisit key={JSON.stringify(account)} account={account} />;
}

function RoutineVisit({ account }: { account: RoutineAccount }) {
  const words = usePortalWords();
  const isPhone = useMediaQuery<Theme>((theme) => theme.breakpoints.down('md'));
  const [info, setInfo] = useState('');
  const [typed, setTyped] = useState('');
  // deferred, so that typing stays smooth in long lists; only phones have a search field
  const search = useDeferredValue(isPhone ? typed : '');

  const address = useRoutineAddress(account);
  const showsReviews = address.tab === 'revisoes';
  const lists = useRoutineLists(account, {
    scope: address.wantedScope,
    showsReviews,
    onDownloadFailure: (failure) => setInfo(failureText(failure, words)),
  });
  useScopeInAddress(address, lists);
  useRoutineNews(account, lists);
  const work = useRoutineWork(account, lists);
  const opening = useOpening(account, lists, { path: address.path, words });
  const readAgain = useReadAgain(account, lists);
  const { refresh, isRefreshing } = useRoutineRefresh(account, !showsReviews, words, setInfo);

  const visit = { account, address, lists, words, isPhone, search, readAgain };
  const rows = showsReviews ? (lists.reviews.data ?? []) : work.openRows;
  return (
    <PullToRefresh
      onRefresh={refresh}
      disabled={address.view === 'mapa'}
      // lets the user pull to refresh below a short list, too
      sx={{ minHeight: { xs: 'calc(100dvh - 140px)', md: 'auto' } }}
    >
      {info && (
        <Notice severity="info" onClose={() => setInfo('')}>
          {info}
        </Notice>
      )}
      {lists.status && !lists.isLocalMode && <CopyBanner status={lists.status} onRetry={readAgain.copy} />}
      <RoutineHeader
        visit={visit}
        rows={rows}
        search={typed}
        onSearch={setTyped}
        onRefresh={refresh}
        isRefreshing={isRefreshing}
      />
      {showsReviews ? (
        <ReviewsTab visit={visit} />
      ) : (
        <ExecutionsTab visit={visit} work={work} opening={opening} tell={setInfo} />
      )}
      <GeolocationRequirementDialog {...opening.requirement} />
    </PullToRefresh>
  );
}
