/**
 * A worker's open executions, in pages. No state is kept between requests: each page is built from the present list,
 * and the cursor contains a hash of the list at the first page, so that changes in between are noticed.
 */
import { isOpenExecutionStatus } from '../../../../src/form/access/executionAccess';
import type { RawFormSnapshot } from '../../../../src/form/records/formRecords';
import type { WorkPackageRequest } from '../../../../src/form/records/workPackageRecords';
import type { Caller } from '../../access';
import type { Execution } from '../../data/executions';
import { conflict } from '../../http/failures';
import type { GrantPayload } from '../../offlineGrants';
import { digestOf } from '../digest';
import { formSize } from '../frozenFormFacts';
import { executionRightsOf } from '../routineRows';
import { buildPackageItem, type SentItem } from './items';

const MAX_ENTRIES = 1000;
const MAX_ITEMS = 20;
const MAX_BYTES = 750_000;
/** Estimated size of everything on a page that isn't measured. */
const FRAME_BYTES = 2_000;

export type SentPage = ReturnType<typeof buildWorkPackagePage>;

export function buildWorkPackagePage(
  serverId: string,
  caller: Caller,
  phone: GrantPayload,
  { known, cursor }: WorkPackageRequest,
) {
  const rights = executionRightsOf(caller);
  const assigned = listOpenExecutions(caller).map((execution) => ({
    execution,
    item: buildPackageItem(caller, rights, execution),
  }));
  const entries = assigned.map(({ item: { id, version, status, operational } }) => ({
    id,
    version,
    status,
    operational: operational.state,
  }));
  const { sub: user, empresa_id: portal, device_id: device } = phone;
  const hash = digestOf({ version: 1, portal, user, device, descriptors: entries });
  const [listHash, position = '0'] = cursor?.split(':') ?? [hash];
  if (listHash !== hash) {
    throw conflict('Sua lista mudou durante a atualização.', 'WORK_PACKAGE_CHANGED_RESTART');
  }

  const held = new Map(known.map(({ id, version }) => [id, version]));
  const changed = assigned.filter(({ item }) => held.get(item.id) !== item.version);
  const open = new Set(entries.map(({ id }) => id));
  const manifest = {
    contract: 'tovalin.mobile.work-package',
    version: 1,
    context: { server_id: serverId, usuario_id: user, empresa_id: portal, device_id: device },
    hash,
    total: entries.length,
    changed_total: changed.length,
    ...(!cursor && { entries, removed: [...held.keys()].filter((id) => !open.has(id)) }),
  };
  const start = Number(position);
  const { end, ...content } = fillPage(changed.slice(start), byteSizeOf(manifest));
  const next = start + end < changed.length ? `${hash}:${start + end}` : null;
  const page = { manifest, ...content, next };
  return { ...page, page_hash: digestOf(page), metrics: { byte_count: byteSizeOf(page) } };
}

const byteSizeOf = (value: unknown) => Buffer.byteLength(JSON.stringify(value));

/** Sorted by due date, as the download may be interrupted. */
function listOpenExecutions({ portal, account }: Caller): Execution[] {
  const due = ({ record }: Execution) => `${record.data_programada ?? record.created_at} ${record.id}`;
  return [...portal.execucoes.values()]
    .filter(({ record }) => record.usuario_id === account.id && isOpenExecutionStatus(record.status))
    .sort((a, b) => (due(a) < due(b) ? -1 : 1))
    .slice(0, MAX_ENTRIES);
}

interface PageEntry {
  execution: Execution;
  item: SentItem;
}

/** Adds items until the page is full. Each form is included only once, even if several executions use it. */
function fillPage(changed: PageEntry[], manifestBytes: number) {
  const items: (SentItem & { hash: string })[] = [];
  const snapshots: Record<string, RawFormSnapshot> = {};
  const structures: Record<string, unknown[]> = {};
  let bytes = manifestBytes + FRAME_BYTES;
  for (const { execution, item } of changed.slice(0, MAX_ITEMS)) {
    const form = execution.record.formulario_snapshot;
    const { snapshot_ref: ref } = item;
    const complete = { ...item, hash: digestOf(item) };
    // the form's sections are sent twice: in `snapshots` and in `structures`
    bytes += byteSizeOf(complete) + (ref && !snapshots[ref] ? 2 * formSize(form) : 0);
    if (bytes > MAX_BYTES) break;
    items.push(complete);
    if (ref) {
      snapshots[ref] = form;
      structures[ref] = form.secoes as unknown[];
    }
  }
  return { items, snapshots, structures, end: items.length };
}
