/**
 * Creates sections, questions, options and rules without duplicates after a retry.
 *
 * One part may take several requests. If one fails, or only its response is lost, the next attempt sends what the
 * server doesn't have yet.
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

/** Tries to create a part in the newest form, and returns its id. Call it again to retry. */
export type Making = (newest: FormBuilderData) => Promise<string>;

interface NewPart {
  values: object;
}

/** Fields by which a created part is recognised if the response with its id was lost. */
const TRAITS = [
  ...['nome', 'titulo', 'descricao', 'ordem', 'tipo_pergunta_id'],
  ...['opcao_origem_id', 'operador_comparacao', 'valor_comparacao', 'tipo_acao'],
  ...['pergunta_destino_id', 'secao_destino_id'],
];

type Siblings = readonly { id: string }[];

const madePart = record({ id });

class Tries {
  /** Session of the current attempt: the user may have signed in again since the last one. */
  requestSession = currentRequestSession();
  /** Ids of the created parts: empty if the response had no id, null if the response was lost. */
  private readonly outcomes = new Map<NewPart, string | null>();

  /**
   * Whether the part was created, as far as is known: after a lost response, it isn't recognised if a colleague has
   * renamed it.
   */
  haveMade(part: NewPart, siblings: Siblings): boolean {
    return (this.outcomes.get(part) ?? this.find(part, siblings)) !== undefined;
  }

  make(path: string, part: NewPart, siblings: Siblings, extra?: object): Promise<string> {
    return this.once(part, siblings, () =>
      responseData(ApiClient.post(path, { ...part.values, ...extra }), madePart),
    );
  }

  /** For parts without children: the response may lack the id. */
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

/** `questionId` is the question whose answer the rule checks. */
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
  // waits for all, even if one fails: options that arrive after the form was read again would be created twice
  const outcomes = await Promise.allSettled(
    question.options.map((option) => tries.add(path, option, present)),
  );
  for (const outcome of outcomes) if (outcome.status === 'rejected') throw outcome.reason;
  return id;
}
