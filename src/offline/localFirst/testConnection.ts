/** Test phone of a worker that downloads executions from the stand-in server and sends them back. */
import { TestWorker } from '../../../standins/backend/field/testWorker';
import { startTestServer } from '../../../standins/backend/testing/testServer';
import { MemoryPhone } from '../../../standins/phone/memory/memoryPhone';
import { parseFormSnapshot } from '../../form/records/formRecords';
import { buildPreparationPayloads } from '../workPackage/receivedItems';
import { buildWorkItem } from '../workPackage/workPackageRecords';
import { bindingFromGrant, parseOfflineGrant } from './binding';
import { planExecutionPreparation } from './store/preparing/preparationPlan';
import { openPhone } from './testWork';

/**
 * Signs a worker in to a fresh test server and opens a phone with that worker's own grant, so that
 * the server and the vault agree on user and company. Tests then call `receive` to get an
 * execution onto the phone.
 */
export async function openConnectedPhone() {
  const worker = await TestWorker.start('joao@sabia.example', await startTestServer({ isSparing: true }));
  const { session, grant } = worker;
  const { id: usuarioId, empresa_id: empresaId } = session.user;
  const identity = { serverId: 'tovalin-test', usuarioId, empresaId, canOperateExecutions: true };
  // Taken from the grant itself, so that the unlock record can't claim other permissions than the
  // grant.
  const permissions = parseOfflineGrant(grant).permissions as string[];
  const unlock = { usuarioId, empresaId, permissions, grant, expiresAt: Number.MAX_SAFE_INTEGER };
  const opened = await openPhone(new MemoryPhone(), unlock, identity);

  /** Prepares the first execution of this form that can be filled without a connection. */
  async function receiveExecution(formName: string) {
    const { item, form } = await worker.ready(formName);
    const { preparation } = item.operational;
    if (!preparation) throw new Error('What is ready has been prepared.');
    // The grant says whose phone this is, but not which form was prepared. The digest of the form
    // therefore comes from the preparation block and is added in the next line.
    const place = bindingFromGrant(identity, unlock, item.id);
    const binding = { ...place, snapshotDigest: preparation.snapshot_digest };
    const delivered = {
      structure: {
        execution: { ...item.structure.execution, formulario_snapshot: form },
        sections: parseFormSnapshot(form).secoes,
      },
      preparation,
      questions: buildPreparationPayloads(item, form, place),
      workItem: buildWorkItem(item, place),
    };
    // The plan is worked out completely before the store is called. Its binding must carry the
    // snapshot digest, which `place` alone lacks.
    await opened.store.prepare(
      item.id,
      await planExecutionPreparation({ ...identity, ...binding }, delivered),
    );
    // Tests use this id to find the execution in the store and in `records`.
    return item.id;
  }
  return { ...opened, worker, identity, unlock, receive: receiveExecution };
}
