/** Categories of forms, and of items. Deleting one only deactivates it. */
import { randomUUID } from 'node:crypto';
import type { CategoryRecord } from '../../../../src/form/authoring/records';
import { ROUTINE_TEXT_COLLATOR } from '../../../../src/text/collation';
import { hasPermission, hasPermissionFor } from '../../access';
import type { Portal, Table } from '../../data/backendData';
import type { Api } from '../../http/api';
import { Body } from '../../http/body';
import { conflict, notFound } from '../../http/failures';

export function addCategoryRoutes(api: Api): void {
  addCategoryRoutesAt(
    api,
    '/formularios/categorias',
    (portal) => portal.categorias_formularios,
    (portal, id) => [...portal.formularios.values()].some(({ categoria_id }) => categoria_id === id),
  );
  // Categories of items never count as in use, so deleting one is not refused for that reason.
  addCategoryRoutesAt(
    api,
    '/itens/categorias',
    (portal) => portal.categorias_itens,
    () => false,
  );
}

/**
 * Registers the same four routes for either kind of category. The two callbacks hold all that
 * differs: which table of the portal to use, and whether a category still has users.
 */
function addCategoryRoutesAt(
  api: Api,
  path: '/formularios/categorias' | '/itens/categorias',
  tableOf: (portal: Portal) => Table<CategoryRecord>,
  isInUse: (portal: Portal, id: string) => boolean,
): void {
  // Looks only in the caller's portal, so an id from another portal is answered like an unknown
  // one.
  function find(portal: Portal, id: string): CategoryRecord {
    const category = tableOf(portal).get(id);
    if (!category) throw notFound();
    return category;
  }

  api.guarded(`GET ${path}`, hasPermissionFor('FORMULARIOS_'), ({ portal }) => ({
    data: [...tableOf(portal).values()].sort((a, b) => ROUTINE_TEXT_COLLATOR.compare(a.nome, b.nome)),
  }));

  api.guarded(`POST ${path}`, hasPermission('FORMULARIOS_CRIAR'), ({ portal }, request, reply) => {
    const category = { id: randomUUID(), ...readCategory(request.body) };
    tableOf(portal).set(category.id, category);
    reply.code(201);
    return { data: category };
  });

  api.guarded(`PUT ${path}/:id`, hasPermission('FORMULARIOS_EDITAR'), ({ portal }, { params, body }) => {
    const category = find(portal, params.id);
    // Object.assign changes the stored record in place, so no write to the table is needed. Both
    // nome and ativo are replaced from the body while id stays, and sending ativo true brings a
    // deactivated category back.
    return { data: Object.assign(category, readCategory(body)) };
  });

  api.guarded(`DELETE ${path}/:id`, hasPermission('FORMULARIOS_EXCLUIR'), ({ portal }, { params }) => {
    const category = find(portal, params.id);
    // The check covers every form in the portal's table, including those marked excluido, because
    // deleting a form leaves it in the table.
    if (isInUse(portal, category.id)) {
      throw conflict('Há formulários nesta categoria. Mova-os antes de excluí-la.');
    }
    // The record stays in the table, so find succeeds again and a repeated DELETE has the same
    // result.
    category.ativo = false;
  });
}

function readCategory(requestBody: unknown) {
  const body = new Body(requestBody);
  return { nome: body.text('nome'), ativo: body.boolean('ativo') };
}
