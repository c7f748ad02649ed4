/** Finds and parses the sections of a form and the options of a question. */
import type { FormOption, FormQuestion, FormSection } from '../../../src/form/records/formRecords';
import type { Form } from '../data/forms';
import { Body } from '../http/body';
import { notFound, refusedValue } from '../http/failures';

/**
 * Returns the item itself, not a copy, so changing it changes the form. An unknown id throws, so
 * callers never get undefined.
 */
export function getById<Part extends { id: string }>(parts: Part[], id: string): Part {
  const part = parts.find((candidate) => candidate.id === id);
  if (!part) throw notFound();
  return part;
}

/**
 * Follows the order of the sections and includes inactive questions. The array is new but the
 * questions are the form's own objects, so they can be compared by identity.
 */
export const questionsIn = ({ secoes }: Form): FormQuestion[] => secoes.flatMap(({ questions }) => questions);

export const findQuestion = (form: Form, id: string): FormQuestion => getById(questionsIn(form), id);

export function sectionOfQuestion({ secoes }: Form, questionId: string): FormSection {
  const section = secoes.find(({ questions }) => questions.some(({ id }) => id === questionId));
  if (!section) throw notFound();
  return section;
}

type SectionMembers = Omit<FormSection, 'id' | 'questions' | 'updated_at'>;

/**
 * The name and the position have no default, as they differ for each section.
 */
const NEW_SECTION: Partial<SectionMembers> = { descricao: null, peso: 1, ativa: true, nova_pagina: false };

/**
 * The values in present stand in for members that the request omits; the default suits a new
 * section. A weight of 0 is accepted, a negative one refused.
 */
export function parseSection(requestBody: unknown, present: object = NEW_SECTION): SectionMembers {
  const body = new Body(requestBody, present);
  const peso = body.number('peso');
  if (peso < 0) throw refusedValue('O peso não pode ser negativo.', 'peso');
  return {
    nome: body.text('nome'),
    descricao: body.optionalText('descricao'),
    ordem: body.number('ordem'),
    peso,
    ativa: body.boolean('ativa'),
    nova_pagina: body.boolean('nova_pagina'),
  };
}

/**
 * The result has no id or updated_at, which the caller has to supply.
 */
export function parseOption(requestBody: unknown, present: object = { pontuacao: 0, ativa: true }) {
  const body = new Body(requestBody, present);
  return {
    descricao: body.text('descricao'),
    ordem: body.number('ordem'),
    pontuacao: body.number('pontuacao'),
    ativa: body.boolean('ativa'),
  } satisfies Partial<FormOption>;
}
