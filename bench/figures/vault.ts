/**
 * Time and native calls that guard and vault add to the bare write of an answer. The phone is in memory: encryption,
 * disk and calls to the shell aren't included; they take longer, and grow with the number of native calls.
 */
import { OfflineAuthorizationGuard } from '../../src/offline/vault/authorization/guard';
import { NativeOfflineStore } from '../../src/offline/vault/transactions/nativeVault';
import { MemoryPhone } from '../../standins/phone/memory/memoryPhone';
import { measureRounds, median } from '../timing';

const ROUNDS = 21;
const ANSWERS = 1_000;
const answer = { pergunta_id: 'pergunta-1', valor_texto: 'Extintor vencido. '.repeat(20), observacao: null };
const context = { key: 'context', serverId: 'tovalin-prod', usuarioId: 'ana', empresaId: 'sabia' };

/** Returns microseconds and native calls per answer, from the median round. */
async function measureWrites(phone: MemoryPhone, write: (key: string) => Promise<void>) {
  const times = await measureRounds(ROUNDS, async () => {
    phone.calls.length = 0;
    for (let index = 0; index < ANSWERS; index += 1) await write(`answer:${index}`);
  });
  return { time: (median(times) * 1000) / ANSWERS, calls: phone.calls.length / ANSWERS };
}

export async function run() {
  const phone = new MemoryPhone();
  phone.grants.add('ana@sabia');
  await phone.unlock(context);
  const place = { ...context, ...(await phone.beginTransaction(context)) };
  const bare = await measureWrites(phone, (key) =>
    phone.putEntry({ ...place, key, json: JSON.stringify(answer) }),
  );
  await phone.rollbackTransaction(place);

  const guard = new OfflineAuthorizationGuard({
    store: new NativeOfflineStore(phone),
    grantManager: {
      requestOfflineGrant: async () => '',
      storeOfflineGrant: async () => {},
      revokeRefusedGrants: async () => {},
      applyPendingRevocations: async () => {},
    },
    context: () => context,
    online: () => false,
    isAppVisible: () => true,
    onUnlocked: () => {},
  });
  const vaultSession = guard.vaultSession(context);
  const guarded = await measureWrites(phone, (key) =>
    vaultSession.transaction('resume', (vault) => vault.put(key, answer)),
  );

  return [
    { name: 'One answer in the vault, native calls (bare write: 1)', value: String(guarded.calls) },
    {
      name: 'One answer in the vault, time of the pages against the bare write',
      value: `${(guarded.time / bare.time).toFixed(1)} times (${guarded.time.toFixed(0)} µs)`,
    },
  ];
}
