import type { ButtonProps } from '@mui/material';
import { type QueryKey, useQueryClient } from '@tanstack/react-query';
import { type ReactNode, useState } from 'react';
import { flushSync } from 'react-dom';
import { ApiClient } from '../../../client/apiClient';
import { apiPath } from '../../../client/apiPath';
import { deleteRecord } from '../../../client/deleteRecord';
import { normaliseError } from '../../../client/errors';
import { optionalResponseData, responseData } from '../../../client/responses';
import { rejectIfSessionReplaced } from '../../../client/session/requestSession';
import { randomUuid } from '../../../text/data/identifiers';
import { list, type Schema } from '../../../text/data/schema';
import { ConfirmDialog } from '../widgets/dialogs/ConfirmDialog';
import { createSuccessMessageFormatter } from '../widgets/notices/actionName';
import { showSuccessNotice } from '../widgets/notices/notice';
import { mergeEdits } from './edits/edits';
import { type ChangeKind, invalidateQueriesAfterChange } from './invalidateQueriesAfterChange';
import {
  preventDuplicateCreation,
  wasRecordCreatedWithValues,
} from './lostResponses/preventDuplicateCreation';
import { UnconfirmedSaves } from './lostResponses/UnconfirmedSaves';
import { waitForDataBeforeSave } from './refetchBeforeSave';
import { trackSentChange } from './sentChanges';
import { useBusyAction } from './useBusyAction';
import { useOpenUpToDateRecord } from './useOpenUpToDateRecord';

interface Question {
  title: string;
  /** Name of the record in question, above the message. */
  subject?: string;
  message: ReactNode;
  confirmText?: string;
  cancelText?: string;
  /** Red by default: set another colour if nothing can be lost. */
  confirmColor?: ButtonProps['color'];
  /**
   * Closes the question after any failure, or only after one with this error code, which says that the record has
   * changed: the list behind the dialog then shows its current state.
   */
  closesOnFailure?: boolean | string;
  /** Called when the user cancels. */
  onDeclined?: () => void;
}

interface AskedQuestion {
  id: string;
  question: Question;
  run: () => unknown;
  isOpen: boolean;
}

/** An action on one record, or on several at once. */
interface RecordAction<Result> {
  send: () => Promise<Result>;
  /** Asks the user first. Without a question, the action starts at once. */
  question?: Question;
  /** Message after a success. */
  doneText?: (result: Result) => string;
  onDone?: (result: Result) => void;
}

interface RecordActionsOptions<Row, Values extends object> {
  /** Address of the list: POST creates a record there, and `<endpoint>/<id>` updates or removes one. */
  endpoint: string;
  record: Schema<Row>;
  /**
   * Returns the values to send, if the server replaces the whole record. Values that the user hasn't edited are taken
   * from the current record, as colleagues may have changed them.
   */
  valuesOf?: (record: Row) => Values;
  /** Finds a record whose creation got no response, if it can't be recognised by `valuesOf`. */
  findMade?: (values: Values) => Promise<Row | undefined>;
  /** Replaces `mergeEdits`, for records whose values depend on each other. */
  layOnto?: (now: Values, before: Values, values: Values) => Values;
  /** Query parameters with which the endpoint lists all records, including those that lists usually omit. */
  params?: object;
  /** Reads the current version of a record, if the endpoint doesn't list all. */
  readNow?: (record: Row) => Promise<Row>;
  /** Kind of change, which decides what data is refetched. */
  changes: ChangeKind;
  /** Called after a change, to update copies of the records that aren't in the query cache. */
  onChanged?: () => void;
  /** Key of the query that shows a single record: it receives the server's response at once. */
  shownAt?: QueryKey;
  /** Messages by error code, in place of the server's own. */
  refusals?: Record<string, string>;
  /** The question before a record is removed. */
  removal?: Pick<Question, 'title' | 'closesOnFailure'> & {
    /** The record's name, above the message. */
    subject?: (record: Row) => string;
    message: (record: Row) => ReactNode;
  };
}

/**
 * Creates, edits and removes the records of a list, and runs other actions on them. If `save` fails, the form must show
 * the error, as the editor dialogs do.
 */
export function useRecordActions<Row extends { id: string }, Values extends object = object>(
  options: RecordActionsOptions<Row, Values>,
) {
  const {
    endpoint,
    params,
    record: row,
    valuesOf,
    layOnto = mergeEdits,
    readNow = findCurrentRecord,
  } = options;
  const { changes, onChanged, shownAt, refusals = {}, removal, findMade = findCreatedRecord } = options;
  const [create] = useState(() => preventDuplicateCreation(post, findMade));
  const queryClient = useQueryClient();
  const opening = useOpenUpToDateRecord(readNow);
  /** Saves without a response, by the version of the record with which the form was opened. */
  const [unconfirmedSaves] = useState(() => new WeakMap<Row, UnconfirmedSaves<Values>>());
  /** The open form: `record` is null while it creates a new one. */
  const [edited, setEdited] = useState<{ record: Row | null } | null>(null);
  /**
   * Questions to the user. Closed ones stay until the next one, so that their text doesn't vanish while the dialog
   * fades out.
   */
  const [questions, setQuestions] = useState<AskedQuestion[]>([]);
  const { busy: isActionRunning, run: runAtOnce } = useBusyAction();
  const currentQuestion = questions.find(({ isOpen }) => isOpen);
  const pathOf = (record: Row) => endpoint + apiPath`/${record.id}`;

  /** Closes the form of this save, not another one that the user has opened since. */
  const close = () => setEdited((open) => (open === edited ? null : open));

  async function trackChange<Result>(
    request: Promise<Result>,
    rows: Row[] = [],
    shown?: QueryKey,
  ): Promise<Result> {
    const ids = rows.map(({ id }) => id);
    for (const id of ids) trackSentChange(id, request);
    const result = await rejectIfSessionReplaced(request).catch((failure) => {
      // refetches after errors, too: only the response may be lost, or another user may have changed the record
      invalidateQueriesAfterChange(queryClient, changes, ids);
      onChanged?.();
      const text = refusals[normaliseError(failure).code ?? ''];
      throw text ? new Error(text, { cause: failure }) : failure;
    });
    if (shown) queryClient.setQueryData(shown, result);
    onChanged?.();
    await invalidateQueriesAfterChange(queryClient, changes, ids);
    return result;
  }

  async function findCurrentRecord(record: Row): Promise<Row> {
    const all = await responseData(ApiClient.get(endpoint, { params }), list(row));
    return all.find(({ id }) => id === record.id) ?? record;
  }

  async function findCreatedRecord(values: Values): Promise<Row | undefined> {
    const all = await responseData(ApiClient.get(endpoint), list(row));
    return all.find((row) => valuesOf && wasRecordCreatedWithValues(valuesOf(row), values));
  }

  function post(values: Values): Promise<Row | undefined> {
    return optionalResponseData(ApiClient.post(endpoint, values), row);
  }

  async function put(record: Row, values: Values): Promise<Row | undefined> {
    const request = (body: Values) => optionalResponseData(ApiClient.put(pathOf(record), body), row);
    if (!valuesOf) return request(values);
    const saves = unconfirmedSaves.get(record) ?? new UnconfirmedSaves();
    unconfirmedSaves.set(record, saves);
    const before = valuesOf(record);
    const now = await waitForDataBeforeSave(readNow(record));
    const body = saves.mergeOnto(valuesOf(now), before, values, layOnto);
    return saves.sendSaveRequest(values, () => request(body));
  }

  const send = (values: Values) => (edited?.record ? put(edited.record, values) : create(values));

  /** Returns the stored record, if the server sends it. */
  async function save(values: Values): Promise<Row | undefined> {
    const record = edited?.record;
    const saved = await trackChange(send(values), record ? [record] : [], shownAt);
    close();
    return saved;
  }

  function closeQuestion(settled: Question | undefined) {
    setQuestions((all) => all.map((one) => (one.question === settled ? { ...one, isOpen: false } : one)));
  }

  /** Returns whether the action succeeded. If it asks a question first, returns true at once. */
  async function runAction<Result>(rows: Row[], { send, question, doneText, onDone }: RecordAction<Result>) {
    async function run() {
      const named = createSuccessMessageFormatter();
      const result = await trackChange(send(), rows).catch((failure) => {
        const { code } = normaliseError(failure.cause ?? failure);
        const isOver = question?.closesOnFailure === true || (code && question?.closesOnFailure === code);
        // closes the question at once: otherwise the error message would appear in its dialog, and disappear with it
        if (isOver) flushSync(() => closeQuestion(question));
        throw failure;
      });
      closeQuestion(question);
      onDone?.(result);
      if (doneText) showSuccessNotice(named(doneText(result)));
    }
    if (!question) return !isActionRunning && runAtOnce(run);
    // cancels the loading of a record, which would open above the question
    opening.stop();
    // a late response may add a question while another one is open: the new one then waits
    setQuestions((all) => [
      ...all.filter(({ isOpen }) => isOpen),
      { id: randomUuid(), question, run, isOpen: true },
    ]);
    return true;
  }

  return {
    edited,
    create() {
      opening.stop();
      setEdited({ record: null });
    },
    edit: (record: Row) => opening.open(record, (now) => setEdited({ record: now })),
    /** Reads the current version of a record and opens it, for changes outside of its form. */
    readAndOpen: opening.readAndOpen,
    stopOpening: opening.stop,
    /** Reads the current version of a record, for changes outside of its form. */
    readNow,
    close,
    save,
    /** Only sends the request of a save. The screen must refetch the changed data itself, with `trackChange`. */
    send,
    /** Like `send`, for a record whose form the screen opens itself. */
    put,
    /** Waits for a change that the screen itself sends, and refetches the changed data. Rejects if the change fails. */
    trackChange,
    remove(record: Row) {
      if (!removal) return;
      const { subject, message, ...words } = removal;
      const question = { ...words, subject: subject?.(record), message: message(record) };
      runAction([record], { question, send: () => deleteRecord(pathOf(record)) });
    },
    runAction,
    /** Whether an action without a question is running. */
    isActionRunning,
    /** Dialogs that the screen must render: the questions, and the progress while a record loads. */
    confirmation: (
      <>
        {opening.dialog}
        {questions.map(({ id, question, run }) => (
          <ConfirmDialog
            key={id}
            open={id === currentQuestion?.id}
            {...question}
            onCancel={() => {
              closeQuestion(question);
              question.onDeclined?.();
            }}
            onStopWaiting={() => closeQuestion(question)}
            onConfirm={run}
          />
        ))}
      </>
    ),
  };
}
