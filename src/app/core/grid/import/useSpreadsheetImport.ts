import { useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import { ApiClient } from '../../../../client/apiClient';
import { normaliseError } from '../../../../client/errors';
import { type ImportProgress, postNdjson } from '../../../../client/ndjson';
import { responseData } from '../../../../client/responses';
import { identifyCurrentSession, isCurrentSession } from '../../../../client/session/requestSession';
import type { Schema } from '../../../../text/data/schema';
import { downloadFile } from '../../media/mediaDownloads';
import { type ChangeKind, invalidateQueriesAfterChange } from '../../saving/invalidateQueriesAfterChange';
import { useAuth } from '../../session/authContext';
import {
  hideOutdatedNotice,
  showErrorNotice,
  showFailure,
  showSuccessNotice,
  showWarningNotice,
} from '../../widgets/notices/notice';
import { useIsMounted } from '../../widgets/useIsMounted';
import { formatImportOutcome, type ImportFigures } from './ImportOutcomeAlert';
import { buildImportFormData, isSpreadsheet } from './importFile';
import { withImportIdempotencyKey } from './importKeys';

interface SpreadsheetImportOptions<Preview, Result> {
  /** Base address of `modelo`, `preview` and `confirmar`. */
  endpoint: string;
  /** File name of the template, if the server sends none. */
  templateName: string;
  preview: Schema<Preview>;
  result: Schema<Result>;
  /** Further options, sent with the file. If they change, the file is validated again. */
  fields?: Record<string, string>;
  /** Sends an idempotency key, for endpoints that couldn't recognise a repeated import otherwise. */
  isKeyed?: boolean;
  /** Replaces the server's message if it responds with status 403. */
  forbiddenText?: string;
  /** Returns the counts to show after the import. */
  figures: (result: Result) => ImportFigures;
  /** Returns the text of a notice after the import, besides the counts in the dialog. */
  doneText?: (result: Result) => string | undefined;
  /** Kind of change, which selects the queries to invalidate. */
  changes: ChangeKind;
  /** Called after the import, to update copies of the records that aren't in the query cache. */
  onChanged?: () => void;
}

/**
 * Imports a spreadsheet in two steps: the server validates each row for a preview, then imports them and reports
 * progress. If the response breaks off, some rows may be imported; repeating the import creates no duplicates.
 */
export function useSpreadsheetImport<Preview, Result>(options: SpreadsheetImportOptions<Preview, Result>) {
  const { endpoint, templateName, fields = {}, isKeyed, forbiddenText } = options;
  const { preview, result, figures, doneText, changes, onChanged } = options;
  const queryClient = useQueryClient();
  const isShown = useIsMounted();
  const user = useAuth().session?.user;
  // a file that is chosen again counts as a new one, as the user may have corrected it
  const [{ file, turn }, setChosen] = useState<{ file: File | null; turn: number }>({ file: null, turn: 0 });
  const [isImporting, setIsImporting] = useState(false);
  const [progress, setProgress] = useState<ImportProgress | null>(null);
  const [outcome, setEnded] = useState<{ told: Result; isRepeated: boolean } | null>(null);

  function throwReadableError(failure: unknown): never {
    throw forbiddenText && normaliseError(failure).status === 403 ? new Error(forbiddenText) : failure;
  }

  const check = useQuery({
    queryKey: ['importacao', endpoint, turn, fields],
    async queryFn({ signal }) {
      const form = await buildImportFormData(file, fields);
      return responseData(ApiClient.post(`${endpoint}/preview`, form, { signal }), preview).catch(
        throwReadableError,
      );
    },
    enabled: file !== null,
    // after a change of options, the old preview stays visible, but can't be confirmed
    placeholderData: (before, queryBefore) => (queryBefore?.queryKey[2] === turn ? before : undefined),
    retry: false,
    staleTime: Number.POSITIVE_INFINITY,
    gcTime: 0,
  });

  async function send() {
    const form = await buildImportFormData(file, fields);
    const post = () => postNdjson(`${endpoint}/confirmar`, form, result, setProgress);
    if (!isKeyed) return { told: await post(), isRepeated: false };
    return withImportIdempotencyKey(`${user?.id} ${user?.empresa_id}`, file, async (key, isRepeated) => {
      form.append('chave_idempotencia', key);
      return { told: await post(), isRepeated };
    });
  }

  const template = useMutation({
    mutationFn: () => downloadFile(`${endpoint}/modelo`, templateName).catch(throwReadableError),
    onError: showFailure,
  });

  function showDoneNotice(told: Result) {
    const text = doneText?.(told);
    if (text) showSuccessNotice(text);
    else hideOutdatedNotice();
  }

  /**
   * Shows the result as a notice, if the dialog was closed before the import ended. Names the file, as the user may be
   * about to import another one.
   */
  function showOutcomeNotice(told: Result) {
    const outcome = figures(told);
    const tell = outcome.leftOut[0] > 0 ? showWarningNotice : showSuccessNotice;
    tell(`${file?.name}: ${formatImportOutcome(outcome)}`);
  }

  function choose(chosen: File | null) {
    hideOutdatedNotice();
    const isFitting = chosen === null || isSpreadsheet(chosen);
    if (!isFitting) showErrorNotice('Envie uma planilha Excel no formato .xlsx.');
    setEnded(null);
    setChosen({ file: isFitting ? chosen : null, turn: turn + 1 });
  }

  const isChecking = check.isFetching;
  return {
    file,
    choose,
    preview: file ? check.data : undefined,
    checkFailure: check.isError && !isChecking ? check.error : null,
    checkAgain: () => check.refetch(),
    /** Whether the preview belongs to the current file and options. */
    isPreviewCurrent: check.isSuccess && !check.isPlaceholderData && !isChecking,
    isChecking,
    isImporting,
    isLoadingTemplate: template.isPending,
    progress,
    result: outcome?.told,
    /** Whether the file had been sent before without a response. The result then covers both attempts. */
    isRepeated: outcome?.isRepeated === true,
    async confirm() {
      setIsImporting(true);
      hideOutdatedNotice();
      const requestSession = identifyCurrentSession();
      try {
        const outcome = await send();
        setEnded(outcome);
        if (isShown()) showDoneNotice(outcome.told);
        else if (isCurrentSession(requestSession)) showOutcomeNotice(outcome.told);
      } catch (failure) {
        // no notice if the user has changed the Portal or signed out meanwhile
        if (isCurrentSession(requestSession)) showFailure(failure, isShown() ? '' : `Importar ${file?.name}`);
      } finally {
        setIsImporting(false);
        setProgress(null);
        invalidateQueriesAfterChange(queryClient, changes);
        onChanged?.();
      }
    },
    loadTemplate: () => template.mutate(),
  };
}

export type SpreadsheetImport<Preview, Result> = ReturnType<typeof useSpreadsheetImport<Preview, Result>>;
