import type { ButtonProps } from '@mui/material';
import { type QueryKey, useQueryClient } from '@tanstack/react-query';
import { type ReactNode, useState } from 'react';
import { flushSync } from 'react-dom';
import { ApiClient } from '../../../client/apiClient';
import { apiPath } from '../../../client/apiPath';
import { deleteRecord } from '../../../client/deleteRecord';
import { normaliseError } from '../../../client/errors';
import { optionalResponseData, responseData } from '../../../client/responses';
import { responseForSameSession } from '../../../client/session/requestSession';
import { randomUuid } from '../../../text/data/identifiers';
import { list, type Schema } from '../../../text/data/schema';
import { ConfirmDialog } from '../widgets/dialogs/ConfirmDialog';
import { namingOnceLeft } from '../widgets/notices/actionName';
import { showSuccessNotice } from '../widgets/notices/notice';
import { editsOnto } from './edits/edits';
import { type ChangeKind, invalidateAfterChange } from './invalidateAfterChange';
import { LostSaves } from './lost/LostSaves';
import { isMadeOf, makeOnce } from './lost/makeOnce';
import { beforeSending } from './readNewest';
import { noteSending } from './sendings';
import { useBusyAction } from './useBusyAction';
import { useNewestOpening } from './useNewestOpening';

interface Question {
  title: string;
  /** The name of what is asked about, above the question. */
  subject?: string;
  message: ReactNode;
  confirmText?: string;
  cancelText?: string;
  /** Red, unless nothing can be lost. */
  confirmColor?: ButtonProps['color'];
  /**
   * What goes wrong changes what was asked about, always or when the server refuses with this code: it is told below,
   * where people see how things stand now.
   */
  closesOnFailure?: boolean | string;
  /** For whoever says no, where that is worth a word. */
  onDeclined?: () => void;
}

interface Asked {
  id: string;
  question: Question;
  run: () => unknown;
  isOpen: boolean;
}

/** What is done with one record or with several at once. */
interface RecordAction<Result> {
  send: () => Promise<Result>;
  /** Without a question it begins at once. */
  question?: Question;
  /** What people read when it is done. */
  doneText?: (result: Result) => string;
  onDone?: (result: Result) => void;
}

interface RecordChangesOptions<Row, Values extends object> {
  /** Creates with POST; a record is changed and removed at `<endpoint>/<id>`. */
  endpoint: string;
  record: Schema<Row>;
  /**
   * What is saved of a record, where the server takes it whole. Colleagues may have changed other parts of it since its
   * form was opened: only what was edited here replaces what it holds by then.
   */
  valuesOf?: (record: Row) => Values;
  /** Finds a new record whose response got lost, where it isn't known by `valuesOf`. */
  findMade?: (values: Values) => Promise<Row | undefined>;
  /** Takes the place of `editsOnto`, for records whose parts depend on each other. */
  layOnto?: (now: Values, before: Values, values: Values) => Values;
  /** By which the endpoint lists all records, also those that lists leave out. */
  params?: object;
  /** Reads a record as it is by then, where the endpoint doesn't list them all. */
  readNow?: (record: Row) => Promise<Row>;
  /** What has changed then, for all that shows it. */
  changes: ChangeKind;
  /** For copies of the records that are kept elsewhere than in the query cache. */
  onChanged?: () => void;
  /** The query that shows one record alone: it gets what the server has stored at once. */
  shownAt?: QueryKey;
  /** What people read when the server refuses with one of these codes, in place of its own words. */
  refusals?: Record<string, string>;
  /** What is asked before a record is removed. */
  removal?: Pick<Question, 'title' | 'closesOnFailure'> & {
    /** The record's name, above the question. */
    subject?: (record: Row) => string;
    message: (record: Row) => ReactNode;
  };
}

/**
 * Creating, editing and removing the records of a list, and whatever else is done with them. Whoever calls `save`
 * tells people when it fails, as the editor dialogs do.
 */
export function useRecordChanges<Row extends { id: string }, Values extends object = object>(
  options: RecordChangesOptions<Row, Values>,
) {
  const { endpoint, params, record: row, valuesOf, layOnto = editsOnto, readNow = findNow } = options;
  const { changes, onChanged, shownAt, refusals = {}, removal, findMade = findSame } = options;
  const [create] = useState(() => makeOnce(post, findMade));
  const queryClient = useQueryClient();
  const opening = useNewestOpening(readNow);
  /** What was sent of a record, by the state of it from which its form began. */
  const [sent] = useState(() => new WeakMap<Row, LostSaves<Values>>());
  /** The open form; without a record it makes a new one. */
  const [edited, setEdited] = useState<{ record: Row | null } | null>(null);
  /** What waits for a yes. Its words stay while the dialog fades out. */
  const [asked, setAsked] = useState<Asked[]>([]);
  const { busy: isActionRunning, run: runAtOnce } = useBusyAction();
  const present = asked.find(({ isOpen }) => isOpen);
  const pathOf = (record: Row) => endpoint + apiPath`/${record.id}`;

  /** Whoever hasn't waited for a save may have another form open by the time of its response. */
  const close = () => setEdited((open) => (open === edited ? null : open));

  async function change<Result>(
    request: Promise<Result>,
    rows: Row[] = [],
    shown?: QueryKey,
  ): Promise<Result> {
    const ids = rows.map(({ id }) => id);
    for (const id of ids) noteSending(id, request);
    const result = await responseForSameSession(request).catch((failure) => {
      // perhaps only the response got lost, and what is refused has mostly been changed by somebody else
      invalidateAfterChange(queryClient, changes, ids);
      onChanged?.();
      const text = refusals[normaliseError(failure).code ?? ''];
      throw text ? new Error(text, { cause: failure }) : failure;
    });
    if (shown) queryClient.setQueryData(shown, result);
    onChanged?.();
    await invalidateAfterChange(queryClient, changes, ids);
    return result;
  }

  async function findNow(record: Row): Promise<Row> {
    const all = await responseData(ApiClient.get(endpoint, { params }), list(row));
    return all.find(({ id }) => id === record.id) ?? record;
  }

  async function findSame(values: Values): Promise<Row | undefined> {
    const all = await responseData(ApiClient.get(endpoint), list(row));
    return all.find((row) => valuesOf && isMadeOf(valuesOf(row), values));
  }

  function post(values: Values): Promise<Row | undefined> {
    return optionalResponseData(ApiClient.post(endpoint, values), row);
  }

  async function put(record: Row, values: Values): Promise<Row | undefined> {
    const request = (body: Values) => optionalResponseData(ApiClient.put(pathOf(record), body), row);
    if (!valuesOf) return request(values);
    const saves = sent.get(record) ?? new LostSaves();
    sent.set(record, saves);
    const before = valuesOf(record);
    const now = await beforeSending(readNow(record));
    const body = saves.onto(valuesOf(now), before, values, layOnto);
    return saves.send(values, () => request(body));
  }

  const send = (values: Values) => (edited?.record ? put(edited.record, values) : create(values));

  /** What is stored now, if the server says it. */
  async function save(values: Values): Promise<Row | undefined> {
    const record = edited?.record;
    const saved = await change(send(values), record ? [record] : [], shownAt);
    close();
    return saved;
  }

  function closeQuestion(settled: Question | undefined) {
    setAsked((all) => all.map((one) => (one.question === settled ? { ...one, isOpen: false } : one)));
  }

  /** Without a question, the promise says whether it went well. */
  async function act<Result>(rows: Row[], { send, question, doneText, onDone }: RecordAction<Result>) {
    async function run() {
      const named = namingOnceLeft();
      const result = await change(send(), rows).catch((failure) => {
        const { code } = normaliseError(failure.cause ?? failure);
        const isOver = question?.closesOnFailure === true || (code && question?.closesOnFailure === code);
        // at once, or its words would go with the question
        if (isOver) flushSync(() => closeQuestion(question));
        throw failure;
      });
      closeQuestion(question);
      onDone?.(result);
      if (doneText) showSuccessNotice(named(doneText(result)));
    }
    if (!question) return !isActionRunning && runAtOnce(run);
    // a record that is still being read would open over it
    opening.stop();
    // a late response may bring the next question while people are at another one: it waits for its turn
    setAsked((all) => [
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
    /** For what is changed of a record beside its form. */
    readAndOpen: opening.readAndOpen,
    stopOpening: opening.stop,
    /** The record as it is by then: what is saved of it beside its form builds on that. */
    readNow,
    close,
    save,
    /** The request of a save alone, for screens that do more with it before they hand it to `change`. */
    send,
    /** The same for a record whose form is opened by the screen itself. */
    put,
    /** For what dialogs of the screen's own save: it fails as `save` does. */
    change,
    remove(record: Row) {
      if (!removal) return;
      const { subject, message, ...words } = removal;
      const question = { ...words, subject: subject?.(record), message: message(record) };
      act([record], { question, send: () => deleteRecord(pathOf(record)) });
    },
    act,
    /** Something that asked nothing before is under way. */
    isActionRunning,
    /** To be drawn by the screen: what is asked, and that a record is being opened. */
    confirmation: (
      <>
        {opening.dialog}
        {asked.map(({ id, question, run }) => (
          <ConfirmDialog
            key={id}
            open={id === present?.id}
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
