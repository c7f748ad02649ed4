import { useEffect } from 'react';
import { FeedbackSnackbar } from './FeedbackSnackbar';
import { showNotice, useNotice } from './notice';

/** Shows what `showNotice` is told. It stands once on the page. */
export function NoticeSnackbar() {
  const notice = useNotice();
  // whoever comes back later must not find an old message
  useEffect(() => () => showNotice(null), []);
  return <FeedbackSnackbar message={notice} onClose={() => showNotice(null)} />;
}
