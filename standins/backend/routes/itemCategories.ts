/** Categories of items. They are switched off, never erased. */
import { randomUUID } from 'node:crypto';
import { holds, holdsAny } from '../access';
import type { Api } from '../http/api';
import { Body } from '../http/body';
import { notFound } from '../http/failures';

export function itemCategoryRoutes(api: Api): void {
  api.guarded('GET /itens/categorias', holdsAny('FORMULARIOS_'), ({ portal }) => ({
    data: [...portal.categorias_itens.values()],
  }));

  api.guarded('POST /itens/categorias', holds('FORMULARIOS_CRIAR'), ({ portal }, request, reply) => {
    // The id can't be chosen by the sender, because readCategory returns nothing but the name and
    // the flag.
    const category = { id: randomUUID(), ...readCategory(request.body) };
    portal.categorias_itens.set(category.id, category);
    reply.code(201);
    return { data: category };
  });

  api.guarded('PUT /itens/categorias/:id', holds('FORMULARIOS_EDITAR'), ({ portal }, { params, body }) => {
    const category = portal.categorias_itens.get(params.id);
    if (!category) throw notFound();
    // The stored object is changed in place, so the map needs no update. The body is read first,
    // so a refused body leaves the category as it was.
    return { data: Object.assign(category, readCategory(body)) };
  });

  api.guarded('DELETE /itens/categorias/:id', holds('FORMULARIOS_EXCLUIR'), ({ portal }, { params }) => {
    const category = portal.categorias_itens.get(params.id);
    if (!category) throw notFound();
    // The category stays in the map, so the list above still returns it and its id can still be
    // looked up. Deleting it again changes nothing.
    category.ativo = false;
  });
}

/**
 * Creating and editing share this, so an edit must send both fields, not just the changed one.
 */
function readCategory(requestBody: unknown) {
  const body = new Body(requestBody);
  return { nome: body.text('nome'), ativo: body.flag('ativo') };
}
