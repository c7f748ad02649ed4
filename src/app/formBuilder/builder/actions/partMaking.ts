/**
 * Making a part of a form takes several requests, and people may have to try again: because one of them was refused, or
 * because its response got lost although the server did as it was told. Each try makes only what those before have not.
 */

import { ApiClient } from '../../../../client/apiClient';
import { apiPath } from '../../../../client/apiPath';
import { mayHaveBeenProcessed } from '../../../../client/mayHaveBeenProcessed';
import { optionalResponseData, responseData } from '../../../../client/responses';
import { currentRequestSession } from '../../../../client/session/requestSession';
import type { FormBuilderData, OptionValues, RuleValues } from '../../../../form/authoring/structure';
import type { FormQuestion, FormSection } from '../../../../form/records/formRecords';
import { id, record } from '../../../../text/data/schema';
import { assertSameSession } from '../../../core/saving/refetchBeforeSave';
import { type BuilderPart, findQuestion, findSection, sectionOfQuestion, stillThere } from '../builderItems';
import { copyOfQuestion, copyOfSection, type NewQuestion, type NewSection } from './newParts';

/** One try, with the form as it is then. Returns the id of the part. */
export type Making = (newest: FormBuilderData) => Promise<string>;

interface NewPart {
  values: object;
}

/** The members by which a new part is found again when the response with its id got lost. */
const TRAITS = [
  ...['nome', 'titulo', 'descricao', 'ordem', 'tipo_pergunta_id'],
  ...['opcao_origem_id', 'operador_comparacao', 'valor_comparacao', 'tipo_acao'],
  ...['pergunta_destino_id', 'secao_destino_id'],
];

type Siblings = readonly { id: string }[];

const madePart = record({ id });

class Tries {
  /** Of the present try: people may have signed in anew since the last. */
  requestSession = currentRequestSession();
  /** The ids of what has been made, empty where the server didn't tell one; null where the response got lost. */
  private readonly outcomes = new Map<NewPart, string | null>();

  /** Whether a part is among its siblings, as far as is known. Once it has been renamed there, the next one is another. */
  haveMade(part: NewPart, siblings: Siblings): boolean {
    return (this.outcomes.get(part) ?? this.find(part, siblings)) !== undefined;
  }

  make(path: string, part: NewPart, siblings: Siblings, extra?: object): Promise<string> {
    return this.once(part, siblings, () =>
      responseData(ApiClient.post(path, { ...part.values, ...extra }), madePart),
    );
  }

  /** For what nothing is put into: the server need not tell its id. */
  add(path: string, part: NewPart, siblings: Siblings): Promise<string> {
    return this.once(part, siblings, () => optionalResponseData(ApiClient.post(path, part.values), madePart));
  }

  private async once(
    part: NewPart,
    siblings: Siblings,
    send: () => Promise<{ id: string } | undefined>,
  ): Promise<string> {
    const id = this.outcomes.get(part) ?? this.find(part, siblings) ?? (await this.send(part, send));
    this.outcomes.set(part, id);
    return id;
  }

  private find(part: NewPart, siblings: Siblings): string | undefined {
    if (!this.outcomes.has(part)) return undefined;
    const known = [...this.outcomes.values()];
    const traitsOf = (item: object) => {
      const values = new Map<string, unknown>(Object.entries(item));
      return JSON.stringify(TRAITS.map((name) => values.get(name) ?? null));
    };
    const isSame = (item: { id: string }) =>
      !known.includes(item.id) && traitsOf(item) === traitsOf(part.values);
    return siblings.find(isSame)?.id;
  }

  private async send(part: NewPart, send: () => Promise<{ id: string } | undefined>): Promise<string> {
    await assertSameSession(this.requestSession);
    try {
      return (await send())?.id ?? '';
    } catch (failure) {
      if (mayHaveBeenProcessed(failure)) this.outcomes.set(part, null);
      throw failure;
    }
  }
}

function making<Part extends NewPart>(
  siblingsIn: (newest: FormBuilderData) => Siblings,
  plan: (newest: FormBuilderData) => Part,
  make: (tries: Tries, newest: FormBuilderData, part: Part) => Promise<string>,
): Making {
  const tries = new Tries();
  let planned: Part | undefined;
  return (newest) => {
    tries.requestSession = currentRequestSession();
    if (!planned || !tries.haveMade(planned, siblingsIn(newest))) planned = plan(newest);
    return make(tries, newest, planned);
  };
}

export const sectionMaking = (plan: (sections: readonly FormSection[]) => NewSection): Making =>
  making(
    ({ sections }) => sections,
    ({ sections }) => plan(sections),
    async (tries, newest, section) => {
      const id = await tries.make(apiPath`/formularios/${newest.form.id}/secoes`, section, newest.sections);
      const home = findSection(newest, id) ?? { id, questions: [] };
      for (const question of section.questions) await makeQuestion(tries, newest.form.id, home, question);
      return id;
    },
  );

export function questionMaking(
  findHome: (newest: FormBuilderData) => FormSection | undefined,
  plan: (home: FormSection) => NewQuestion,
): Making {
  const homeIn = (newest: FormBuilderData) => stillThere(findHome(newest));
  return making(
    (newest) => homeIn(newest).questions,
    (newest) => plan(homeIn(newest)),
    (tries, newest, question) => makeQuestion(tries, newest.form.id, homeIn(newest), question),
  );
}

export const copyMaking = ({ kind, id }: BuilderPart): Making =>
  kind === 'section'
    ? sectionMaking((sections) => copyOfSection(sections, id))
    : questionMaking(
        (newest) => sectionOfQuestion(newest, id),
        (home) => copyOfQuestion(home, id),
      );

export const optionMaking = (questionId: string, plan: (question: FormQuestion) => OptionValues): Making => {
  const questionIn = (newest: FormBuilderData) => stillThere(findQuestion(newest, questionId));
  return making(
    (newest) => questionIn(newest).options,
    (newest) => ({ values: plan(questionIn(newest)) }),
    (tries, newest, option) => {
      const path = apiPath`/formularios/${newest.form.id}/perguntas/${questionId}/opcoes`;
      return tries.add(path, option, questionIn(newest).options);
    },
  );
};

/** The question is the one whose answer the rule heeds. */
export const ruleMaking = (questionId: string, values: RuleValues): Making => {
  const rulesIn = (newest: FormBuilderData) => stillThere(findQuestion(newest, questionId)).rules;
  return making(
    rulesIn,
    () => ({ values }),
    (tries, newest, rule) => {
      const path = apiPath`/formularios/${newest.form.id}/perguntas/${questionId}/regras`;
      return tries.add(path, rule, rulesIn(newest));
    },
  );
};

async function makeQuestion(
  tries: Tries,
  formId: string,
  home: Pick<FormSection, 'id' | 'questions'>,
  question: NewQuestion,
): Promise<string> {
  const { id: secao_id, questions } = home;
  const id = await tries.make(apiPath`/formularios/${formId}/perguntas`, question, questions, { secao_id });
  const present = questions.find((made) => made.id === id)?.options ?? [];
  const path = apiPath`/formularios/${formId}/perguntas/${id}/opcoes`;
  // all of them come to an end: one that arrives after the form has been read again would be made twice
  const outcomes = await Promise.allSettled(
    question.options.map((option) => tries.add(path, option, present)),
  );
  for (const outcome of outcomes) if (outcome.status === 'rejected') throw outcome.reason;
  return id;
}
