/** A sync without news must not take longer on a phone that has already sent thousands of executions. */
import { randomUUID } from 'node:crypto';
import { localFirstKeys } from '../../src/offline/localFirst/records/keys';
import { type OfflineWorkerSetup, setupOfflineWorker } from '../setupOfflineWorker';
import { measureRounds, median } from '../timing';

const PROCESSED = 5_000;
const ROUNDS = 200;

export async function run() {
  const fresh = await setupOfflineWorker();
  const worn = await setupOfflineWorker();
  await duplicateVaultEntries(worn, await completeOneExecution(worn), PROCESSED);

  const syncs = [];
  for (const work of [fresh, worn]) {
    const { worker, identity, runner, packages, close } = work;
    const page = JSON.stringify(await worker.page());
    worker.page = async () => JSON.parse(page);
    await close();
    syncs.push({
      times: [] as number[],
      sync: async () => [await packages.sync(identity), await runner.queue.sync(identity)],
    });
  }
  for (let round = 0; round < ROUNDS; round += 1) {
    for (const { times, sync } of syncs) times.push(...(await measureRounds(1, sync)));
  }
  const [before = 0, after = 0] = syncs.map(({ times }) => median(times));
  return [
    {
      name: 'Sync with nothing new after 5,000 executions, against none (at most 1.5)',
      value: `${(after / before).toFixed(1)} times (${after.toFixed(1)} ms)`,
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
