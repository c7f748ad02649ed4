import { type ExecutionStructure, executionStructure } from '../../../form/records/executionRecords';
import type { OfflineBinding } from '../../../form/records/uploadRecords';
import { digestCanonicalJson } from '../../../text/data/canonicalJson';
import { throwCoded } from '../../../text/data/codedErrors';
import { parse } from '../../../text/data/schema';
import type { StoreAccess } from '../../localFirst/runner/localWork';
import type { StoreTransaction } from '../../localFirst/store/transaction';
import type { freeze, getStructure } from '../../transports/executionTransports';
import type { runPreparationStage } from './preparationFailure';

export interface FrozenExecution {
  structure: ExecutionStructure;
  /** Contains the digest of the frozen form. */
  binding: OfflineBinding;
}

interface FetchOptions {
  server: { getStructure: typeof getStructure; freeze: typeof freeze };
  /** Throws if the execution can't be prepared. */
  assertPreparable(structure: ExecutionStructure): void;
  stage: typeof runPreparationStage;
}

/** Fetches an execution with its frozen form. If the form isn't frozen yet, asks the server to freeze it. */
export async function fetchExecutionWithFrozenForm(
  job: Pick<StoreAccess, 'assertOnline'>,
  binding: OfflineBinding,
  { server, assertPreparable, stage }: FetchOptions,
): Promise<FrozenExecution> {
  const { executionId } = binding;
  const fetch = async () => {
    const structure = await stage('STRUCTURE', async () => {
      const fetched = parse(executionStructure, await server.getStructure(executionId));
      if (fetched?.execution.id !== executionId) throwCoded('LOCALFIRST_STRUCTURE_UNSUPPORTED');
      assertPreparable(fetched);
      return fetched;
    });
    job.assertOnline();
    return structure;
  };
  let structure = await fetch();
  if (!structure.execution.formulario_snapshot || !structure.execution.snapshot_criado_em) {
    await stage('SNAPSHOT', () => server.freeze(executionId));
    job.assertOnline();
    structure = await fetch();
  }
  const snapshotDigest = await digestCanonicalJson(structure.execution.formulario_snapshot);
  return { structure, binding: { ...binding, snapshotDigest } };
}

/** Throws if the worker may not finish executions, as the answers of an unfinished execution would never be sent. */
export async function requireFinishPermission({
  unlock,
  binding: place,
}: StoreTransaction): Promise<OfflineBinding> {
  const mayFinish = ['*', 'EXECUCOES_FINALIZAR'].some((code) => unlock.permissions.includes(code));
  return mayFinish ? place : throwCoded('LOCALFIRST_FINISH_DENIED');
}
