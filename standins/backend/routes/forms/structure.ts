/**
 * The parts of a form: sections, questions, options and rules. A write changes only the `updated_at` of its own record,
 * by which open editors notice that another user has changed it.
 */
import { randomUUID } from 'node:crypto';
import { hasPermission, hasPermissionFor } from '../../access';
import type { Form } from '../../data/forms';
import { findQuestion, getById, parseOption, parseSection, sectionOfQuestion } from '../../forms/parts';
import { parseQuestion } from '../../forms/questions';
import { parseRule } from '../../forms/rules';
import { findForm } from '../../forms/settings';
import type { Api } from '../../http/api';
import { Body } from '../../http/body';

/**
 * Each route finds the form in the caller's Portal first and then the part within that form, so an
 * id from another form isn't found. Changes are made directly to the stored records.
 */
export function addFormStructureRoutes(api: Api): void {
  const { data, clock } = api.service;
  const mayRead = hasPermissionFor('FORMULARIOS_');
  const mayEdit = hasPermission('FORMULARIOS_EDITAR');

  /**
   * Also deletes the form's frozen copy: existing executions keep theirs, and the next one freezes the changed form.
   */
  function updatePart<Item extends object, Members extends object>(form: Form, item: Item, members: Members) {
    form.congelado = null;
    // Writes into the given item and returns the same object, so an item already in a list is
    // changed there. The time comes last and thereby wins over any `updated_at` among the members.
    return Object.assign(item, members, { updated_at: clock.timestamp() });
  }

  function remove<Item extends { id: string }>(form: Form, items: Item[], id: string): void {
    // The item is looked up in the same list before its index is taken. An index of -1 would make
    // `splice` delete the last item instead.
    items.splice(items.indexOf(getById(items, id)), 1);
    form.congelado = null;
  }

  api.guarded('GET /formularios/tipos-pergunta', mayRead, () => ({ data: data.questionTypes }));

  api.guarded('GET /formularios/:id/estrutura', mayRead, ({ portal }, { params }) => ({
    data: findForm(portal, params.id).secoes,
  }));

  api.guarded('POST /formularios/:id/secoes', mayEdit, ({ portal }, { params, body }, reply) => {
    const form = findForm(portal, params.id);
    // The body is parsed before `updatePart` runs, as arguments are evaluated first. A refused
    // body therefore changes nothing, not even the frozen copy. The same holds for the other
    // writes below.
    const section = updatePart(form, { id: randomUUID(), questions: [] }, parseSection(body));
    form.secoes.push(section);
    reply.code(201);
    return { data: section };
  });

  api.guarded('PUT /formularios/:id/secoes/:secaoId', mayEdit, ({ portal }, { params, body }) => {
    const form = findForm(portal, params.id);
    const section = getById(form.secoes, params.secaoId);
    // The present section is passed along as the source for fields that the body leaves out.
    return { data: updatePart(form, section, parseSection(body, section)) };
  });

  api.guarded('DELETE /formularios/:id/secoes/:secaoId', mayEdit, ({ portal }, { params }) => {
    const form = findForm(portal, params.id);
    // The questions live inside the section, so they disappear with it, as do their options and
    // rules.
    remove(form, form.secoes, params.secaoId);
  });

  api.guarded('POST /formularios/:id/perguntas', mayEdit, ({ portal }, { params, body }, reply) => {
    const form = findForm(portal, params.id);
    // The section is resolved first, so a question for an unknown section is refused before
    // anything is created.
    const section = getById(form.secoes, new Body(body).text('secao_id'));
    // Picture, options and rules start empty because they have routes of their own; the body
    // supplies the remaining fields.
    const question = updatePart(
      form,
      { id: randomUUID(), imagem_ilustrativa_caminho: null, options: [], rules: [] },
      parseQuestion(data.questionTypes, body),
    );
    section.questions.push(question);
    reply.code(201);
    return { data: question };
  });

  api.guarded('PUT /formularios/:id/perguntas/:perguntaId', mayEdit, ({ portal }, { params, body }) => {
    const form = findForm(portal, params.id);
    const question = findQuestion(form, params.perguntaId);
    // Without a section id the question stays where it is.
    const sectionId = new Body(body).optionalText('secao_id');
    // Looked up before the update, so that an unknown section can't leave the question changed but
    // not moved.
    const section = sectionId === null ? null : getById(form.secoes, sectionId);
    updatePart(form, question, parseQuestion(data.questionTypes, body, question));
    // Editors send the section id even if it is the present one. Then the question keeps its
    // position; otherwise it would jump to the end on each save.
    if (section && !section.questions.includes(question)) {
      // Removing must precede adding: the search for the question's section would otherwise find
      // it in two. The same object is moved, so its id, options and rules stay as they are.
      remove(form, sectionOfQuestion(form, question.id).questions, question.id);
      section.questions.push(question);
    }
    return { data: question };
  });

  api.guarded('DELETE /formularios/:id/perguntas/:perguntaId', mayEdit, ({ portal }, { params }) => {
    const form = findForm(portal, params.id);
    // The section isn't part of the address and is found through the question.
    remove(form, sectionOfQuestion(form, params.perguntaId).questions, params.perguntaId);
  });

  api.guarded(
    'POST /formularios/:id/perguntas/:perguntaId/opcoes',
    mayEdit,
    ({ portal }, { params, body }, reply) => {
      const form = findForm(portal, params.id);
      const { options } = findQuestion(form, params.perguntaId);
      // Only the new option gets a time. The question's own `updated_at` stays, so adding an
      // option doesn't look like a change of the question to other editors.
      const option = updatePart(form, { id: randomUUID() }, parseOption(body));
      options.push(option);
      reply.code(201);
      return { data: option };
    },
  );

  api.guarded(
    'PUT /formularios/:id/perguntas/:perguntaId/opcoes/:opcaoId',
    mayEdit,
    ({ portal }, { params, body }) => {
      const form = findForm(portal, params.id);
      const option = getById(findQuestion(form, params.perguntaId).options, params.opcaoId);
      return { data: updatePart(form, option, parseOption(body, option)) };
    },
  );

  api.guarded(
    'DELETE /formularios/:id/perguntas/:perguntaId/opcoes/:opcaoId',
    mayEdit,
    ({ portal }, { params }) => {
      const form = findForm(portal, params.id);
      remove(form, findQuestion(form, params.perguntaId).options, params.opcaoId);
    },
  );

  api.guarded(
    'POST /formularios/:id/perguntas/:perguntaId/regras',
    mayEdit,
    ({ portal }, { params, body }, reply) => {
      const form = findForm(portal, params.id);
      const question = findQuestion(form, params.perguntaId);
      // A rule refers to other parts of the form, so the parser gets the form and the question as
      // well: the option must belong to this question, and the target must not be the question
      // itself.
      const rule = updatePart(form, { id: randomUUID() }, parseRule(form, question, body));
      question.rules.push(rule);
      reply.code(201);
      return { data: rule };
    },
  );

  api.guarded(
    'PUT /formularios/:id/perguntas/:perguntaId/regras/:regraId',
    mayEdit,
    ({ portal }, { params, body }) => {
      const form = findForm(portal, params.id);
      const question = findQuestion(form, params.perguntaId);
      const rule = getById(question.rules, params.regraId);
      // The present rule fills in what the body omits, and the merged rule must pass the same
      // checks as a new one.
      return { data: updatePart(form, rule, parseRule(form, question, body, rule)) };
    },
  );

  api.guarded(
    'DELETE /formularios/:id/perguntas/:perguntaId/regras/:regraId',
    mayEdit,
    ({ portal }, { params }) => {
      const form = findForm(portal, params.id);
      // Takes the rule out of its question's list only; the question that it targeted isn't
      // touched.
      remove(form, findQuestion(form, params.perguntaId).rules, params.regraId);
    },
  );
}
