/**
 * Time to receive a day's work package, compared with the unavoidable work: digesting each page, each execution and its
 * two vault keys, and a transaction for each execution. The phone is in memory, so no server, disk or encryption is
 * involved.
 */
import type { WorkPackageItem } from '../../src/form/records/workPackageRecords';
import { bindingScopeTuple, localFirstKeys } from '../../src/offline/localFirst/records/keys';
import { NativeOfflineStore } from '../../src/offline/vault/transactions/nativeVault';
import { digestCanonicalJson } from '../../src/text/data/canonicalJson';
import { setupOfflineWorker } from '../setupOfflineWorker';
import { measureFastest } from '../timing';

const EXECUTIONS = 1_000;
/** As long as most forms that workers fill every day. */
const FORM = 'Abertura de loja';
const ROUNDS = 7;
/** Scope of another user, whose vault keys replace the cached ones. */
const OTHER_SCOPE = {
  serverId: '',
  issuer: '',
  usuarioId: '',
  empresaId: '',
  deviceId: '',
  executionId: '',
  snapshotDigest: '',
};

export async function run() {
  const { worker, phone, identity, packages, assignExecutions, close } = await setupOfflineWorker(FORM);
  assignExecutions(EXECUTIONS);
  const texts = (await worker.download()).map((page) => JSON.stringify(page));
  await close();

  const receiving: number[] = [];
  const bare: number[] = [];
  for (let round = 0; round < ROUNDS; round += 1) {
    // parsed anew for each round, like a response of the server
    const pages = texts.map((text) => JSON.parse(text));
    const arriving = [...pages];
    worker.page = async () => ({ data: arriving.shift() }) as Awaited<ReturnType<typeof worker.page>>;
    phone.entries.clear();
    await localFirstKeys(OTHER_SCOPE);
    receiving.push(await measureFastest(1, () => packages.sync(identity)));

    const entries = [...phone.entries].map(([key, json]) => ({ key, value: JSON.parse(json) }));
    const size = Math.ceil(entries.length / EXECUTIONS);
    const vault = new NativeOfflineStore(phone);
    await vault.unlockPreviouslyAuthorized(identity);
    phone.entries.clear();
    bare.push(
      await measureFastest(1, async () => {
        // digests a page's content concurrently, as the program does
        for (const page of pages) {
          const places = page.items.flatMap(({ id }: WorkPackageItem) => [
            [...bindingScopeTuple(OTHER_SCOPE), id],
            { ...OTHER_SCOPE, executionId: id },
          ]);
          await Promise.all([page, ...page.items, ...places].map(digestCanonicalJson));
        }
        for (let start = 0; start < entries.length; start += size) {
          await vault.transaction(identity, async (open) => {
            for (const { key, value } of entries.slice(start, start + size)) open.put(key, value);
          });
        }
      }),
    );
  }
  const [slow, fast] = [Math.min(...receiving), Math.min(...bare)];
  return [
    {
      name: 'Receiving 1,000 executions, against digesting and writing the same (at most 2)',
      value: `${(slow / fast).toFixed(1)} times (${slow.toFixed(0)} ms)`,
    },
  ];
}
