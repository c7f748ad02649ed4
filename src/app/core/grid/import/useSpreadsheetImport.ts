import { useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import { ApiClient } from '../../../../client/apiClient';
import { normaliseError } from '../../../../client/errors';
import { type ImportProgress, postNdjson } from '../../../../client/ndjson';
import { responseData } from '../../../../client/responses';
import { currentRequestSession, isCurrentSession } from '../../../../client/session/requestSession';
import type { Schema } from '../../../../text/data/schema';
import { downloadFile } from '../../media/mediaDownloads';
import { type ChangeKind, invalidateAfterChange } from '../../saving/invalidateAfterChange';
import { useAuth } from '../../session/authContext';
import {
  hideNotice,
  showErrorNotice,
  showFailure,
  showSuccessNotice,
  showWarningNotice,
} from '../../widgets/notices/notice';
import { useIsMounted } from '../../widgets/useIsMounted';
import { type ImportFigures, importOutcomeText } from './ImportOutcomeAlert';
import { importForm, isSpreadsheet } from './importFile';
import { underImportKey } from './importKeys';

interface SpreadsheetImportOptions<Preview, Result> {
  /** Under it lie `modelo`, `preview` and `confirmar`. */
  endpoint: string;
  /** What the template is saved as when the server doesn't name it. */
  templateName: string;
  /** What the server says of the file, and what it says once it has ended. */
  preview: Schema<Preview>;
  result: Schema<Result>;
  /** Further choices of the user, sent along with the file. A change has the file checked again. */
  fields?: Record<string, string>;
  /** The server knows an import that is sent again by its key alone. */
  isKeyed?: boolean;
  /** Takes the place of the server's words when it forbids the import. */
  forbiddenText?: string;
  /** How it has ended, in figures. */
  figures: (result: Result) => ImportFigures;
  /** What people read once it has ended, besides the figures in the dialog. */
  doneText?: (result: Result) => string | undefined;
  /** What an import changes, for all that shows it. */
  changes: ChangeKind;
  /** For copies of the records that are kept elsewhere than in the query cache. */
  onChanged?: () => void;
}

/**
 * Brings a spreadsheet in: the server first says what it would do with each row, then does it and tells how far it
 * is. When its response breaks off, part of the rows may be in; sending the file again creates nothing twice.
 */
export function useSpreadsheetImport<Preview, Result>(options: SpreadsheetImportOptions<Preview, Result>) {
  const { endpoint, templateName, fields = {}, isKeyed, forbiddenText } = options;
  const { preview, result, figures, doneText, changes, onChanged } = options;
  const queryClient = useQueryClient();
  const isShown = useIsMounted();
  const user = useAuth().session?.user;
  // the same file chosen again is another choice, as it may have been corrected meanwhile
  const [{ file, turn }, setChosen] = useState<{ file: File | null; turn: number }>({ file: null, turn: 0 });
  const [isImporting, setIsImporting] = useState(false);
  const [progress, setProgress] = useState<ImportProgress | null>(null);
  const [ended, setEnded] = useState<{ told: Result; isRepeated: boolean } | null>(null);

  function explain(failure: unknown): never {
    throw forbiddenText && normaliseError(failure).status === 403 ? new Error(forbiddenText) : failure;
  }

  const check = useQuery({
    queryKey: ['importacao', endpoint, turn, fields],
    async queryFn({ signal }) {
      const form = await importForm(file, fields);
      return responseData(ApiClient.post(`${endpoint}/preview`, form, { signal }), preview).catch(explain);
    },
    enabled: file !== null,
    // what was said with other choices stays to be read, but can't be confirmed
    placeholderData: (before, queryBefore) => (queryBefore?.queryKey[2] === turn ? before : undefined),
    retry: false,
    staleTime: Number.POSITIVE_INFINITY,
    gcTime: 0,
  });

  async function send() {
    const form = await importForm(file, fields);
    const post = () => postNdjson(`${endpoint}/confirmar`, form, result, setProgress);
    if (!isKeyed) return { told: await post(), isRepeated: false };
    return underImportKey(`${user?.id} ${user?.empresa_id}`, file, async (key, isRepeated) => {
      form.append('chave_idempotencia', key);
      return { told: await post(), isRepeated };
    });
  }

  const template = useMutation({
    mutationFn: () => downloadFile(`${endpoint}/modelo`, templateName).catch(explain),
    onError: showFailure,
  });

  function tellDone(told: Result) {
    const text = doneText?.(told);
    if (text) showSuccessNotice(text);
    else hideNotice();
  }

  /** Whoever hasn't waited for the end has no dialog any more that would show it. */
  function tellLate(told: Result) {
    const outcome = figures(told);
    const tell = outcome.leftOut[0] > 0 ? showWarningNotice : showSuccessNotice;
    tell(importOutcomeText(outcome));
  }

  function choose(chosen: File | null) {
    hideNotice();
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
    /** Why the file could not be checked. */
    checkFailure: check.isError && !isChecking ? check.error : null,
    checkAgain: () => check.refetch(),
    /** The preview was made with the present file and choices. */
    isPreviewCurrent: check.isSuccess && !check.isPlaceholderData && !isChecking,
    isChecking,
    isImporting,
    isLoadingTemplate: template.isPending,
    progress,
    result: ended?.told,
    /** The file had been sent before, without a result: this is the one of both attempts. */
    isRepeated: ended?.isRepeated === true,
    async confirm() {
      setIsImporting(true);
      hideNotice();
      const requestSession = currentRequestSession();
      try {
        const outcome = await send();
        setEnded(outcome);
        if (isShown()) tellDone(outcome.told);
        else if (isCurrentSession(requestSession)) tellLate(outcome.told);
      } catch (failure) {
        // nobody hears of it in the Portal that they have gone to meanwhile
        if (isCurrentSession(requestSession)) showFailure(failure, isShown() ? '' : 'Importar planilha');
      } finally {
        setIsImporting(false);
        setProgress(null);
        invalidateAfterChange(queryClient, changes);
        onChanged?.();
      }
    },
    loadTemplate: () => template.mutate(),
  };
}

export type SpreadsheetImport<Preview, Result> = ReturnType<typeof useSpreadsheetImport<Preview, Result>>;
