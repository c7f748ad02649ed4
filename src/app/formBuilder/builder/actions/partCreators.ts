/**
 * Creates sections, questions, options and rules without duplicates after a retry.
 *
 * Copying a section takes several requests. After a failure or a lost response, the next attempt sends only those that
 * the server hasn't carried out yet.
 */
import { ApiClient } from '../../../../client/apiClient';
import { apiPath } from '../../../../client/apiPath';
import { mayRequestHaveSucceeded } from '../../../../client/mayRequestHaveSucceeded';
import { optionalResponseData, responseData } from '../../../../client/responses';
import { identifyCurrentSession } from '../../../../client/session/requestSession';
import type { FormBuilderData, OptionRequestBody, RuleValues } from '../../../../form/authoring/structure';
import type { FormQuestion, FormSection } from '../../../../form/records/formRecords';
import { id, record } from '../../../../text/data/schema';
import { assertSameSession } from '../../../core/saving/refetchBeforeSave';
import {
  assertNotDeleted,
  findQuestion,
  findSection,
  findSectionOfQuestion,
  type SectionOrQuestion,
} from '../builderItems';
import { buildQuestionCopy, buildSectionCopy, type NewQuestion, type NewSection } from './newParts';

/** Creates a part of the form, such as a question, and returns its id. Call it again to retry. */
export type FormPartCreator = (newest: FormBuilderData) => Promise<string>;

interface NewPart {
  values: object;
}

/** Fields by which a created part is recognised if the response with its id was lost. */
const IDENTIFYING_FIELDS = [
  ...['nome', 'titulo', 'descricao', 'ordem', 'tipo_pergunta_id'],
  ...['opcao_origem_id', 'operador_comparacao', 'valor_comparacao', 'tipo_acao'],
  ...['pergunta_destino_id', 'secao_destino_id'],
];

type Siblings = readonly { id: string }[];

const createdPart = record({ id });

class CreationAttempts {
  /** Session of the current attempt, as the user may have signed in again since the last attempt. */
  requestSession = identifyCurrentSession();
  /** Ids of the created parts: empty if the response had no id, null if the response was lost. */
  private readonly createdIds = new Map<NewPart, string | null>();

  /** Whether the part was created. After a lost response, a part that a colleague has renamed isn't recognised. */
  isAlreadyCreated(part: NewPart, siblings: Siblings): boolean {
    return (this.createdIds.get(part) ?? this.findCreatedPart(part, siblings)) !== undefined;
  }

  createFormPartWithChildren(
    path: string,
    part: NewPart,
    siblings: Siblings,
    extra?: object,
  ): Promise<string> {
    return this.createFormPartOnce(part, siblings, () =>
      responseData(ApiClient.post(path, { ...part.values, ...extra }), createdPart),
    );
  }

  /** Creates an option or rule. The response may lack its id, as no other request needs it. */
  createFormPartWithoutChildren(path: string, part: NewPart, siblings: Siblings): Promise<string> {
    return this.createFormPartOnce(part, siblings, () =>
      optionalResponseData(ApiClient.post(path, part.values), createdPart),
    );
  }

  private async createFormPartOnce(
    part: NewPart,
    siblings: Siblings,
    send: () => Promise<{ id: string } | undefined>,
  ): Promise<string> {
    const id =
      this.createdIds.get(part) ??
      this.findCreatedPart(part, siblings) ??
      (await this.sendCreationRequest(part, send));
    this.createdIds.set(part, id);
    return id;
  }

  private findCreatedPart(part: NewPart, siblings: Siblings): string | undefined {
    if (!this.createdIds.has(part)) return undefined;
    const known = [...this.createdIds.values()];
    const identifyingValues = (item: object) => {
      const values = new Map<string, unknown>(Object.entries(item));
      return JSON.stringify(IDENTIFYING_FIELDS.map((name) => values.get(name) ?? null));
    };
    const isSame = (item: { id: string }) =>
      !known.includes(item.id) && identifyingValues(item) === identifyingValues(part.values);
    return siblings.find(isSame)?.id;
  }

  private async sendCreationRequest(
    part: NewPart,
    send: () => Promise<{ id: string } | undefined>,
  ): Promise<string> {
    await assertSameSession(this.requestSession);
    try {
      return (await send())?.id ?? '';
    } catch (failure) {
      if (mayRequestHaveSucceeded(failure)) this.createdIds.set(part, null);
      throw failure;
    }
  }
}

function prepareFormPartCreation<Part extends NewPart>(
  findSiblings: (newest: FormBuilderData) => Siblings,
  plan: (newest: FormBuilderData) => Part,
  createPart: (tries: CreationAttempts, newest: FormBuilderData, part: Part) => Promise<string>,
): FormPartCreator {
  const tries = new CreationAttempts();
  let plannedPart: Part | undefined;
  return (newest) => {
    tries.requestSession = identifyCurrentSession();
    if (!plannedPart || !tries.isAlreadyCreated(plannedPart, findSiblings(newest)))
      plannedPart = plan(newest);
    return createPart(tries, newest, plannedPart);
  };
}

export const prepareSectionCreation = (
  plan: (sections: readonly FormSection[]) => NewSection,
): FormPartCreator =>
  prepareFormPartCreation(
    ({ sections }) => sections,
    ({ sections }) => plan(sections),
    async (tries, newest, section) => {
      const id = await tries.createFormPartWithChildren(
        apiPath`/formularios/${newest.form.id}/secoes`,
        section,
        newest.sections,
      );
      const parent = findSection(newest, id) ?? { id, questions: [] };
      for (const question of section.questions)
        await createQuestionWithOptions(tries, newest.form.id, parent, question);
      return id;
    },
  );

export function prepareQuestionCreation(
  findParentSection: (newest: FormBuilderData) => FormSection | undefined,
  plan: (parent: FormSection) => NewQuestion,
): FormPartCreator {
  const findExistingParent = (newest: FormBuilderData) => assertNotDeleted(findParentSection(newest));
  return prepareFormPartCreation(
    (newest) => findExistingParent(newest).questions,
    (newest) => plan(findExistingParent(newest)),
    (tries, newest, question) =>
      createQuestionWithOptions(tries, newest.form.id, findExistingParent(newest), question),
  );
}

export const prepareSectionOrQuestionCopy = ({ kind, id }: SectionOrQuestion): FormPartCreator =>
  kind === 'section'
    ? prepareSectionCreation((sections) => buildSectionCopy(sections, id))
    : prepareQuestionCreation(
        (newest) => findSectionOfQuestion(newest, id),
        (parent) => buildQuestionCopy(parent, id),
      );

export const prepareOptionCreation = (
  questionId: string,
  plan: (question: FormQuestion) => OptionRequestBody,
): FormPartCreator => {
  const questionIn = (newest: FormBuilderData) => assertNotDeleted(findQuestion(newest, questionId));
  return prepareFormPartCreation(
    (newest) => questionIn(newest).options,
    (newest) => ({ values: plan(questionIn(newest)) }),
    (tries, newest, option) => {
      const path = apiPath`/formularios/${newest.form.id}/perguntas/${questionId}/opcoes`;
      return tries.createFormPartWithoutChildren(path, option, questionIn(newest).options);
    },
  );
};

/** `questionId` is the question whose answer the rule checks. */
export const prepareRuleCreation = (questionId: string, values: RuleValues): FormPartCreator => {
  const rulesIn = (newest: FormBuilderData) => assertNotDeleted(findQuestion(newest, questionId)).rules;
  return prepareFormPartCreation(
    rulesIn,
    () => ({ values }),
    (tries, newest, rule) => {
      const path = apiPath`/formularios/${newest.form.id}/perguntas/${questionId}/regras`;
      return tries.createFormPartWithoutChildren(path, rule, rulesIn(newest));
    },
  );
};

async function createQuestionWithOptions(
  tries: CreationAttempts,
  formId: string,
  parent: Pick<FormSection, 'id' | 'questions'>,
  question: NewQuestion,
): Promise<string> {
  const { id: secao_id, questions } = parent;
  const id = await tries.createFormPartWithChildren(
    apiPath`/formularios/${formId}/perguntas`,
    question,
    questions,
    { secao_id },
  );
  const present = questions.find((made) => made.id === id)?.options ?? [];
  const path = apiPath`/formularios/${formId}/perguntas/${id}/opcoes`;
  // waits for all requests, even if one fails: otherwise, a retry would repeat those that are still running
  const outcomes = await Promise.allSettled(
    question.options.map((option) => tries.createFormPartWithoutChildren(path, option, present)),
  );
  for (const outcome of outcomes) if (outcome.status === 'rejected') throw outcome.reason;
  return id;
}
