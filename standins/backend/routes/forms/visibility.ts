/** The users who can be chosen as executors of a form's new executions. */
import type {
  FormVisibility,
  VisibilityType,
  VisibilityUserOption,
} from '../../../../src/form/authoring/records';
import { type Caller, findPortalLink, hasPermission, hasPermissionFor, mayEnterPortal } from '../../access';
import type { Form } from '../../data/forms';
import { findForm } from '../../forms/settings';
import type { Api } from '../../http/api';
import { Body } from '../../http/body';
import { refusedValue } from '../../http/failures';
import { personRecord } from '../../targets/record';

const TYPES: VisibilityType[] = ['TODOS', 'ESTRUTURAS_ESPECIFICAS', 'USUARIOS_ESPECIFICOS'];

export function addFormVisibilityRoutes(api: Api): void {
  const { data } = api.service;
  const mayEdit = hasPermission('FORMULARIOS_EDITAR');

  api.guarded(
    'GET /formularios/:id/visibilidade',
    hasPermissionFor('FORMULARIOS_'),
    ({ portal }, { params }) => ({
      data: visibilityRecord(findForm(portal, params.id)),
    }),
  );

  api.guarded('PUT /formularios/:id/visibilidade', mayEdit, (caller, { params, body }) => {
    const form = findForm(caller.portal, params.id);
    // The new value replaces the old one as a whole, and only after it was read completely. A
    // refused body leaves the present visibility in force.
    form.visibilidade = readVisibility(caller, form, new Body(body));
    return { data: visibilityRecord(form) };
  });

  api.guarded('GET /formularios/:id/visibilidade/usuarios-disponiveis', mayEdit, ({ portal }, { params }) => {
    // Called for its check of the id alone. The list itself doesn't depend on the form and is the
    // same for the whole Portal.
    findForm(portal, params.id);
    const options = [...data.accounts.values()]
      .filter((account) => account.papeis_globais.length === 0 && mayEnterPortal(account, portal))
      .map((account): VisibilityUserOption => {
        const { nome, codigo_identificacao } = personRecord(portal, account);
        return {
          id: account.id,
          nome,
          codigo_identificacao: codigo_identificacao ?? '',
          email: account.email,
        };
      });
    // Sorts by Portuguese rules, under which "Érica" stands before "Fábio". A plain comparison
    // would put the accented letter after "Z".
    return { data: options.sort((a, b) => a.nome.localeCompare(b.nome, 'pt-BR')) };
  });

  // The present visibility is needed to recognise ids that are stored in the form but no longer
  // belong to the Portal.
  function readVisibility({ portal }: Caller, form: Form, body: Body): Form['visibilidade'] {
    const present = form.visibilidade;
    const visibility = {
      tipo: body.choice('visibilidade_tipo', TYPES),
      equipe_ids: readKnownIds(
        body,
        'equipe_ids',
        (id) => portal.equipes.has(id) || present.equipe_ids.includes(id),
      ),
      usuario_ids: readKnownIds(body, 'usuario_ids', (id) => {
        const account = data.accounts.get(id);
        // A deleted account and an account without a link to this Portal both give undefined here,
        // so either passes only if the form already names that user.
        return (account && findPortalLink(account, portal)) !== undefined || present.usuario_ids.includes(id);
      }),
    };
    // A list must be filled only if the chosen type uses it. With the type for everybody, both may
    // be empty, and ids sent for an unused list are still checked and stored.
    if (visibility.tipo === 'ESTRUTURAS_ESPECIFICAS' && visibility.equipe_ids.length === 0) {
      throw refusedValue('Selecione ao menos uma estrutura operacional.', 'equipe_ids');
    }
    if (visibility.tipo === 'USUARIOS_ESPECIFICOS' && visibility.usuario_ids.length === 0) {
      throw refusedValue('Selecione ao menos um usuário ativo.', 'usuario_ids');
    }
    return visibility;
  }
}

/** Reads a list of ids. `isKnown` also accepts stored ids: users who left the Portal must not prevent saving. */
function readKnownIds(body: Body, field: string, isKnown: (id: string) => boolean): string[] {
  // Converts to text before removing duplicates, so 7 and "7" count as one id. The order of first
  // occurrence is kept: a, b, a becomes a, b.
  const ids = [...new Set(body.list(field).map(String))];
  // One unknown id refuses the whole list instead of being dropped silently. An empty list passes;
  // whether it is allowed depends on the type and is decided by the caller.
  if (!ids.every(isKnown)) throw refusedValue('Há itens que não são deste Portal.', field);
  return ids;
}

/**
 * The stored lists of plain ids become lists of objects, with a different key for teams than for
 * users.
 */
const visibilityRecord = ({ visibilidade: { tipo, equipe_ids, usuario_ids } }: Form): FormVisibility => ({
  visibilidade_tipo: tipo,
  estruturas: equipe_ids.map((id) => ({ id })),
  usuarios: usuario_ids.map((usuario_id) => ({ usuario_id })),
});
