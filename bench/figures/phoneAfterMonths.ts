/**
 * Time of a sync without news on a phone that has already sent thousands of executions. It grows with their number, but
 * must fit into one frame: a cheap phone takes six times as long, and 100 ms are felt while typing.
 */
import { randomUUID } from 'node:crypto';
import { localFirstKeys } from '../../src/offline/localFirst/records/keys';
import { type OfflineWorkerSetup, setupOfflineWorker } from '../setupOfflineWorker';
import { measureFastest } from '../timing';

const PROCESSED = 5_000;
const ROUNDS = 200;

export async function run() {
  const phone = await setupOfflineWorker();
  await duplicateVaultEntries(phone, await completeOneExecution(phone), PROCESSED);
  const { worker, identity, runner, packages, close } = phone;
  const page = JSON.stringify(await worker.page());
  worker.page = async () => JSON.parse(page);
  await close();

  const time = await measureFastest(ROUNDS, async () => {
    await packages.sync(identity);
    await runner.queue.sync(identity);
  });
  return [
    {
      name: 'Sync with nothing new after 5,000 executions (at most 16 ms)',
      value: `${time.toFixed(1)} ms`,
    },
  ];
}

async function completeOneExecution({
  identity,
  runner,
  packages,
  assignExecutions,
}: OfflineWorkerSetup): Promise<string> {
  const [id = ''] = assignExecutions(1);
  await packages.sync(identity);
  const { savingStore: store } = runner.work.getStoreAccess(identity);
  for (const { question } of (await store.read(id))?.answers ?? []) {
    await store.save(id, { pergunta_id: question.id, valor_texto: 'Escala' }, { trackActive: true });
  }
  await store.finalize(id);
  const { confirmed } = await runner.queue.sync(identity);
  if (confirmed !== 1) throw new Error('The server has not taken the execution.');
  await packages.sync(identity);
  return id;
}

/** Copies all that the vault holds of one execution until it has `amount` of them, and adds them to every list. */
async function duplicateVaultEntries(
  { phone, identity, runner }: OfflineWorkerSetup,
  id: string,
  amount: number,
): Promise<void> {
  const binding = await runner.work.getStoreAccess(identity).store.find(id);
  if (!binding) throw new Error('The phone has forgotten the execution.');
  const digestOf = async (executionId: string) =>
    (await localFirstKeys({ ...binding, executionId })).head.split(':').at(-1) ?? '';
  const digest = await digestOf(id);
  const others = Array.from({ length: amount - 1 }, () => randomUUID());
  for (const [key, json] of [...phone.entries].filter((entry) => entry[1].includes(id))) {
    if (key.includes(digest)) {
      for (const other of others) {
        phone.entries.set(key.replace(digest, await digestOf(other)), json.replaceAll(id, other));
      }
    } else phone.entries.set(key, JSON.stringify(addToList(JSON.parse(json), id, others)));
  }
}

interface VaultList {
  ids?: string[];
  rows?: { id: string; sequence?: number }[];
  next?: number;
}

function addToList({ ids, rows, next, ...rest }: VaultList, id: string, others: string[]): VaultList {
  const added = rows
    ?.filter((row) => row.id === id)
    .flatMap((row) =>
      others.map((other, place) => ({ ...row, id: other, ...(next && { sequence: next + place }) })),
    );
  return {
    ...rest,
    ...(ids && { ids: [...ids, ...others] }),
    ...(rows && added && { rows: [...rows, ...added] }),
    ...(next && { next: next + others.length }),
  };
}
