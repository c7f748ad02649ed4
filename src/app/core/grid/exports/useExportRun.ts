import { isCancel } from 'axios';
import { useRef, useState } from 'react';
import { errorText } from '../../../../client/errors';
import { ChunkLoadError } from '../../lazyLoading/loadChunk';
import { hideNotice, showErrorNotice } from '../../widgets/notices/notice';
import { ExportRefusal } from './exportRefusal';

export type ExportKind = 'spreadsheet' | 'pdf';

/** One export at a time out of the panel that offers them, and how it ended. */
export function useExportRun() {
  const [anchor, setAnchor] = useState<HTMLElement | null>(null);
  const [running, setRunning] = useState<ExportKind | null>(null);
  const cancellation = useRef(new AbortController());
  const close = () => setAnchor(null);

  /** `failureText` is said of every failure that doesn't speak to people itself. */
  async function run(kind: ExportKind, work: (signal: AbortSignal) => Promise<void>, failureText?: string) {
    cancellation.current = new AbortController();
    const { signal } = cancellation.current;
    hideNotice();
    setRunning(kind);
    try {
      await work(signal);
      close();
    } catch (failure) {
      const cause = signal.aborted ? signal.reason : failure;
      const isRefusal = cause instanceof ExportRefusal;
      // what was cancelled belongs to a session that is over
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
    /** Without a word, unless the reason is a refusal. */
    cancel: (reason?: ExportRefusal) => cancellation.current.abort(reason),
  };
}
