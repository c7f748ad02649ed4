import type { ExecutionRecord, ExecutionStructure } from '../../../src/form/records/executionRecords';
import { parseFormSnapshot } from '../../../src/form/records/formRecords';
import { evaluateRulesForAnswers } from '../../../src/form/rules/evaluation';

/** For a report, each section and question also says whether it applies with the stored answers. */
export function buildExecutionStructure(record: ExecutionRecord, isReport: boolean): ExecutionStructure {
  const { secoes } = parseFormSnapshot(record.formulario_snapshot);
  if (!isReport) return { execution: record, sections: secoes };
  const answers = new Map(record.respostas.map((answer) => [answer.pergunta_id, answer]));
  const { hiddenSections, applicableQuestionIds } = evaluateRulesForAnswers({ secoes }, answers);
  const sections = secoes.map((section) => ({
    ...section,
    aplicavel: !hiddenSections.has(section.id),
    questions: section.questions.map((question) => ({
      ...question,
      aplicavel: applicableQuestionIds.has(question.id),
    })),
  }));
  return { execution: record, sections };
}
