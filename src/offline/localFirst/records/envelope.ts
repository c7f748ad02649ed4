/** Members that all stored records share, and checks that a record belongs to the expected execution or user. */
import type { OfflineBinding } from '../../../form/records/uploadRecords';
import { canonicalJson } from '../../../text/data/canonicalJson';
import { isRecord } from '../../../text/data/records';
import { bindingScopeTuple, type ScopeTuple } from './keys';

/** A record of one execution. Each preparation starts a new `generation`, which makes older records invalid. */
export interface ExecutionEnvelope<Kind extends string, Version extends number = 1> {
  kind: Kind;
  version: Version;
  binding: OfflineBinding;
  generation: string;
}

/** A record that is shared by all executions of one user on this phone. */
export interface ScopeEnvelope<Kind extends string> {
  kind: Kind;
  version: 1;
  scope: ScopeTuple;
}

export const isSameOfflineBinding = (a: unknown, b: OfflineBinding) => canonicalJson(a) === canonicalJson(b);

export function isRecordOfExecution<Stored extends ExecutionEnvelope<string, number>>(
  record: unknown,
  kind: Stored['kind'],
  { binding, generation }: { binding: OfflineBinding; generation: string },
): record is Stored {
  return (
    isRecord(record) &&
    record.kind === kind &&
    record.version === 1 &&
    record.generation === generation &&
    isSameOfflineBinding(record.binding, binding)
  );
}

export function isRecordOfUser<Stored extends ScopeEnvelope<string>>(
  record: unknown,
  kind: Stored['kind'],
  binding: OfflineBinding,
): record is Stored {
  return (
    isRecord(record) &&
    record.kind === kind &&
    record.version === 1 &&
    canonicalJson(record.scope) === canonicalJson(bindingScopeTuple(binding))
  );
}
