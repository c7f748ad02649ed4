/*
 * Lists targets as cards in a virtual list, which also gets the remembered scroll position. A tap
 * on a card opens the page of its target, and the icon's color tells active targets from inactive
 * ones.
 */
import { useLocation } from 'react-router';
import type { OfflineTarget } from '../../../offline/targets/offlineTarget';
import { useAuth } from '../../core/session/authContext';
import type { PortalWords } from '../../core/vocabulary/portalWords';
import { useScrollRestoration } from '../../core/widgets/lists/useScrollRestoration';
import { VirtualList } from '../../core/widgets/lists/VirtualList';
import { PhoneTargetCard } from './PhoneTargetCard';
import { useOpenTargetPage } from './useOpenTargetPage';

export function TargetCards({ targets, words }: { targets: OfflineTarget[]; words: PortalWords }) {
  const open = useOpenTargetPage();
  const { pathname, search } = useLocation();
  // The key contains session, path and query: 's1', '/a' and '?b=1' give 's1 /a?b=1'. So another
  // session or other filters don't take over this scroll position.
  const seen = useScrollRestoration(`${useAuth().session?.session_id} ${pathname}${search}`);
  return (
    <VirtualList
      label={words.Targets}
      rows={targets}
      rowKey={({ id }) => id}
      rowHeight={110}
      seen={seen}
      testId="mobile-targets-grid"
    >
      {(target) => (
        <PhoneTargetCard
          target={target}
          words={words}
          iconColor={target.ativo ? 'success' : 'disabled'}
          responsiblesTestId={`mobile-target-responsibles-${target.id}`}
          onOpen={() => open(target)}
        />
      )}
    </VirtualList>
  );
}
