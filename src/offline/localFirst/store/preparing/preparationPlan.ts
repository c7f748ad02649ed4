/** Validates a delivered execution and plans its preparation before the vault transaction starts. */
import { activeQuestionOptions, activeSectionsAndQuestions, canonicalId } from '../../../../form/formItems';
import type { ExecutionStructure } from '../../../../form/records/executionRecords';
import type { FormQuestion, FormSection } from '../../../../form/records/formRecords';
import type { PreparationContext } from '../../../../form/records/uploadRecords';
import type { PreparationBlock } from '../../../../form/records/workPackageRecords';
import { canonicalJson } from '../../../../text/data/canonicalJson';
import { throwCoded } from '../../../../text/data/codedErrors';
import { memoiseByObject } from '../../../../text/data/memoiseByObject';
import type { ManifestEntry } from '../../../illustrations/illustrationRecords';
import type { OfflineBindingInput } from '../../binding';
import { validatePreparationContext } from '../../records/preparationContext';
import type { PreparationPlan, QuestionPreparation } from '../../records/prepared';
import { hasSupportedGeolocationMode } from '../../values/formSnapshot';
import { buildStart2Preparation } from './serverPreparation';

/** An execution as the server delivers it. */
export interface ExecutionToPrepare {
  structure: ExecutionStructure;
  preparation: Pick<PreparationBlock, 'base_revision' | 'preparation_context'>;
  questions: QuestionPreparation[];
  /** Stored in the same transaction as the execution, so that the worker's list never shows one without the other. */
  workItem?: object;
}

export interface PlannedPreparation {
  plan: PreparationPlan;
  structure: ExecutionStructure;
  context: PreparationContext | undefined;
  workItem: object | undefined;
  /** Vault entry that lists the form's images; missing if it is already stored. */
  illustrations?: ManifestEntry;
}

/** `input` must contain the digest of the form in `structure`. */
export async function planExecutionPreparation(
  input: OfflineBindingInput,
  { structure, preparation, questions, workItem }: ExecutionToPrepare,
): Promise<PlannedPreparation> {
  const context = validatePreparationContext(preparation.preparation_context);
  if (context && context.snapshot_digest !== input.snapshotDigest) {
    throwCoded('LOCALFIRST_PREPARATION_INVALIDATED');
  }
  const [first] = questions;
  if (first && !hasSupportedGeolocationMode(first.formulario_snapshot))
    throwCoded('LOCALFIRST_GEO_UNSUPPORTED');
  const { execution, sections } = structure;
  const plan = await buildStart2Preparation(input, { execution, preparations: questions });
  if (!hasSameQuestions(sections, plan.questions)) throwCoded('LOCALFIRST_STRUCTURE_INVALID');
  return { plan, structure, context, workItem };
}

/** Whether the questions that are shown match those that are sent: the same types, options and required answers. */
export function hasSameQuestions(sections: FormSection[] | undefined, planned: FormQuestion[]): boolean {
  return Array.isArray(sections) && serializeSectionQuestions(sections) === serializeQuestions(planned);
}

const serializeQuestions = memoiseByObject((questions: FormQuestion[]) => {
  const contents = questions.map((question) =>
    canonicalJson([
      question.id,
      question.tipo_pergunta_codigo,
      question.obrigatoria === true,
      activeQuestionOptions(question).map(canonicalId).sort(),
    ]),
  );
  return canonicalJson(contents.sort());
});

const serializeSectionQuestions = memoiseByObject((sections: FormSection[]) =>
  serializeQuestions(activeSectionsAndQuestions(sections).flatMap((section) => section.questions)),
);
