/** The package contains everything that was filled in. It is sent as a draft and when the worker finishes. */
import { answerHasContent } from '../../../../form/answers';
import type { LocalPackage } from '../../../../form/records/uploadRecords';
import { digestCanonicalJson } from '../../../../text/data/canonicalJson';
import { throwCoded } from '../../../../text/data/codedErrors';
import { randomUuid } from '../../../../text/data/identifiers';
import { isRecord } from '../../../../text/data/records';
import type { AnswerRecord } from '../../records/answer';
import { isSameOfflineBinding } from '../../records/envelope';
import type { HeadRecord } from '../../records/head';
import { type MediaIndex, toPackageMediaItem } from '../../records/media';
import type { PreparedRecord } from '../../records/prepared';
import type { StoreTransaction } from '../transaction';

export interface FilledExecution {
  head: HeadRecord;
  prepared: PreparedRecord;
  answers: AnswerRecord[];
  media: MediaIndex;
}

/** Each call creates a package with a new id, so a package that was stored or sent must be reused. */
export function buildExecutionPackage(
  { head, prepared, answers, media }: FilledExecution,
  version: LocalPackage['version'],
): LocalPackage {
  const { binding, generation, observacao_final, geolocalizacao_inicio, geolocalizacao_fim } = head;
  const { plan, preparation_context } = prepared;
  return {
    kind: 'tovalin.localfirst.package',
    version,
    binding,
    generation,
    package_id: randomUuid(),
    finalized_at: new Date().toISOString(),
    snapshot: plan.snapshot,
    base_revision: plan.base_revision,
    answers: answers.flatMap(({ question, payload }) =>
      payload && answerHasContent(question, payload) ? [payload] : [],
    ),
    ...(version === 2 && { media_items: media.items.map(toPackageMediaItem) }),
    ...(preparation_context && { preparation_context }),
    ...(observacao_final !== undefined && { observacao_final }),
    ...(geolocalizacao_inicio && { geolocalizacao_inicio }),
    ...(geolocalizacao_fim && { geolocalizacao_fim }),
  };
}

/** Reads the package that was stored when the worker finished, and throws if it has changed. */
export async function readFinishedPackage(tx: StoreTransaction, head: HeadRecord): Promise<LocalPackage> {
  const packet = await tx.get(tx.keys.packet);
  const isOwn =
    isRecord(packet) &&
    packet.kind === 'tovalin.localfirst.package' &&
    (packet.version === 1 || packet.version === 2) &&
    isSameOfflineBinding(packet.binding, head.binding) &&
    packet.generation === head.generation &&
    packet.package_id === head.package_id &&
    (await digestCanonicalJson(packet)) === head.package_digest;
  return isOwn ? (packet as unknown as LocalPackage) : throwCoded('LOCALFIRST_PACKAGE_INVALID');
}
