import type { ExecutionRecord, ExecutionStructure } from '../../../src/form/records/executionRecords';
import { parseFormSnapshot } from '../../../src/form/records/formRecords';
import { markApplicableItems } from '../../../src/form/rules/evaluation';

/** For a report, each section and question also says whether it applies with the stored answers. */
export function buildExecutionStructure(record: ExecutionRecord, isReport: boolean): ExecutionStructure {
  const { secoes } = parseFormSnapshot(record.formulario_snapshot);
  if (!isReport) return { execution: record, sections: secoes };
  return { execution: record, sections: markApplicableItems(secoes, record.respostas) };
}
