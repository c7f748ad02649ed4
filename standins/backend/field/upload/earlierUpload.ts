/**
 * Recognises a package that the phone has sent before by a former protocol. This happens if the phone lost the response
 * and then got a build with the present protocol. The answers are stored already, so nothing is applied again.
 */
import type { DbFirstReceipt, DbFirstRequest } from '../../../../src/form/records/uploadRecords';
import type { Caller } from '../../access';
import type { Execution } from '../../data/executions';
import { addTimelineEvent } from '../../executions/timeline';
import { conflict } from '../../http/failures';
import type { Service } from '../../service';
import { digestOf } from '../digest';
import type { ProcessingResult } from './receipt';
import { buildUploadReport } from './report';

/** Null if the package is new. */
export function recognizeEarlierUpload(
  service: Service,
  caller: Caller,
  execution: Execution,
  { original_package: packet }: DbFirstRequest,
): ProcessingResult | null {
  const known = execution.campo.pacotes.get(packet.package_id);
  if (!known) return null;
  if (known.request_hash !== digestOf(packet)) {
    throw conflict('Este envio já foi feito com outro conteúdo.', 'LOCALFIRST_PACKAGE_REUSED');
  }
  // the present status may be one that no receipt can contain, such as a requested correction
  const { execution_status } = known.receipt as Pick<DbFirstReceipt, 'execution_status'>;
  const told = {
    disposition: 'PREVIOUSLY_APPLIED' as const,
    finalization: { outcome: 'PREVIOUSLY_APPLIED' as const, performed: false, reason: null },
    counts: { applied: 0, discarded: 0, equivalent: 0, kept_database: 0 },
  };
  const report = buildUploadReport(told, undefined, [], []);
  const event = addTimelineEvent(service, execution, caller, 'MOBILE_PACOTE_TRATADO', report);
  const { observacao_final: mobile } = packet;
  const { observacao_final: server } = execution.record;
  return {
    ...told,
    execution_status,
    // packages of former protocols have no files
    mediaCounts: undefined,
    observation: mobile === undefined ? null : { decision: 'NOT_APPLIED', server, mobile },
    log_event_id: event.id,
    processed_at: service.clock.timestamp(),
  };
}
