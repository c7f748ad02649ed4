import { type QueryKey, useQueryClient } from '@tanstack/react-query';
import type { AxiosResponse } from 'axios';
import { type ReactNode, useState } from 'react';
import { dataOf } from '../../../../client/answers';
import { ApiClient } from '../../../../client/apiClient';
import { apiPath } from '../../../../client/apiPath';
import { deleteRecord } from '../../../../client/deleteRecord';
import { isHttpClientError } from '../../../../client/errors';
import { ConfirmDialog } from '../../widgets/dialogs/ConfirmDialog';

interface RecordChangesOptions {
  /** Creates with POST; a record is changed and removed at `<endpoint>/<id>`. */
  endpoint: string;
  /** The queries that show these records or something of them. */
  refreshes: QueryKey[];
  /** The query that shows one record alone: it gets what the server has stored at once. */
  shownAt?: QueryKey;
  /** What is asked before a record is removed. */
  removal?: { title: string; message: ReactNode };
}

/**
 * Creating, editing and removing the records of a list. Whoever calls `save` tells people when it fails, as the
 * editor dialogs do.
 */
export function useRecordChanges<Row extends { id: string }, Values = unknown>(
  options: RecordChangesOptions,
) {
  const { endpoint, refreshes, shownAt, removal } = options;
  const queryClient = useQueryClient();
  /** The open form; without a record it makes a new one. */
  const [edited, setEdited] = useState<{ record: Row | null } | null>(null);
  const [removed, setRemoved] = useState<Row | null>(null);
  const pathOf = (record: Row) => endpoint + apiPath`/${record.id}`;
  const refresh = () => Promise.all(refreshes.map((queryKey) => queryClient.invalidateQueries({ queryKey })));

  async function change(request: Promise<AxiosResponse<{ data: Row }>>): Promise<Row> {
    try {
      const answer = await dataOf(request);
      if (shownAt) queryClient.setQueryData(shownAt, answer);
      await refresh();
      return answer;
    } catch (failure) {
      // when only the answer got lost, the change has been made all the same
      if (!isHttpClientError(failure) || !failure.response) refresh();
      throw failure;
    }
  }

  async function save(values: Values): Promise<Row> {
    const record = edited?.record;
    const saved = await change(
      record ? ApiClient.put(pathOf(record), values) : ApiClient.post(endpoint, values),
    );
    setEdited(null);
    return saved;
  }

  async function confirmRemoval() {
    if (removed) await change(deleteRecord(pathOf(removed)));
    setRemoved(null);
  }

  return {
    edited,
    create: () => setEdited({ record: null }),
    edit: (record: Row) => setEdited({ record }),
    close: () => setEdited(null),
    save,
    remove: setRemoved as (record: Row) => void,
    confirmation: removal && (
      <ConfirmDialog
        open={removed !== null}
        {...removal}
        onCancel={() => setRemoved(null)}
        onConfirm={confirmRemoval}
      />
    ),
  };
}
