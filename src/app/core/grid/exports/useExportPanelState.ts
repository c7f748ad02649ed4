import { isCancel } from 'axios';
import { useRef, useState } from 'react';
import { errorText } from '../../../../client/errors';
import { ChunkLoadError } from '../../lazyLoading/loadChunk';
import { hideOutdatedNotice, showErrorNotice } from '../../widgets/notices/notice';
import { ExportRefusal } from './exportRefusal';

export type ExportKind = 'spreadsheet' | 'pdf';

/** State of an export panel. Only one export can run at a time. */
export function useExportPanelState() {
  const [anchor, setAnchor] = useState<HTMLElement | null>(null);
  const [running, setRunning] = useState<ExportKind | null>(null);
  const cancellation = useRef(new AbortController());
  const close = () => setAnchor(null);

  /** `failureText` replaces the message of unexpected errors. */
  async function run(kind: ExportKind, work: (signal: AbortSignal) => Promise<void>, failureText?: string) {
    cancellation.current = new AbortController();
    const { signal } = cancellation.current;
    hideOutdatedNotice();
    setRunning(kind);
    try {
      await work(signal);
      close();
    } catch (failure) {
      const cause = signal.aborted ? signal.reason : failure;
      const isRefusal = cause instanceof ExportRefusal;
      // no notice if the user has cancelled the export, or the session is over
      if ((signal.aborted && !isRefusal) || isCancel(cause)) return;
      if (!isRefusal) console.error(cause);
      const speaksToPeople = isRefusal || cause instanceof ChunkLoadError;
      showErrorNotice(speaksToPeople ? cause.message : (failureText ?? errorText(cause)));
    } finally {
      setRunning(null);
    }
  }

  return {
    anchor,
    open: setAnchor,
    close,
    running,
    run,
    /** Cancels the export. If a `reason` is given, the user sees it as a message. */
    cancel: (reason?: ExportRefusal) => cancellation.current.abort(reason),
  };
}
