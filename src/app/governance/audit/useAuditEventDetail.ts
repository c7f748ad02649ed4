import { useEffect, useRef, useState } from 'react';
import { ApiClient } from '../../../client/apiClient';
import { apiPath } from '../../../client/apiPath';
import { type AuditEvent, auditEvent } from '../../../client/records/audit';
import { responseData } from '../../../client/responses';
import { rejectIfSessionReplaced } from '../../../client/session/requestSession';
import { showFailure } from '../../core/widgets/notices/notice';

/**
 * Loads the full event when the user opens it, as the list contains only a part. If several are opened quickly, the
 * last one is shown.
 */
export function useAuditEventDetail() {
  const [loadingId, setLoadingId] = useState<string | null>(null);
  const [shown, setShown] = useState<{ event: AuditEvent; open: boolean } | null>(null);
  const reading = useRef(new AbortController());
  // aborts on unmount, as the error message would appear on the next screen
  useEffect(() => () => reading.current.abort(), []);

  async function open({ id }: AuditEvent) {
    if (id === loadingId) return;
    reading.current.abort();
    reading.current = new AbortController();
    const { signal } = reading.current;
    setLoadingId(id);
    try {
      const request = responseData(ApiClient.get(apiPath`/auditoria/eventos/${id}`, { signal }), auditEvent);
      setShown({ event: await rejectIfSessionReplaced(request), open: true });
    } catch (failure) {
      showFailure(failure);
    }
    if (!signal.aborted) setLoadingId(null);
  }

  return { loadingId, open, shown, close: () => setShown((last) => last && { ...last, open: false }) };
}
