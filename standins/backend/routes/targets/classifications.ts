/** Classifications of targets. Deleting one only deactivates it, and targets keep it. */
import { randomUUID } from 'node:crypto';
import type { ClassificationRecord } from '../../../../src/client/records/target';
import { either, hasPermission, hasPermissionFor } from '../../access';
import type { Portal } from '../../data/backendData';
import type { Api } from '../../http/api';
import { Body } from '../../http/body';
import { conflict, notFound, refusedValue } from '../../http/failures';

export function addClassificationRoutes(api: Api): void {
  const mayRead = either(
    hasPermissionFor('LOCAIS_'),
    hasPermissionFor('TIPOS_LOCAIS_'),
    hasPermission('FORMULARIOS_IMPORTAR_EXPORTAR'),
  );

  // Inactive classifications are left out only for `ativo=true`; any other value returns them too.
  api.guarded('GET /alvos/classificacoes', mayRead, ({ portal }, { query }) => ({
    data: classificationRecords(portal).filter(({ ativo }) => ativo || query.ativo !== 'true'),
  }));

  api.guarded(
    'POST /alvos/classificacoes',
    hasPermission('TIPOS_LOCAIS_CRIAR'),
    ({ portal }, request, reply) => {
      const id = randomUUID();
      // The body is read before `set` runs, so a refused one stores nothing. The new id matches no
      // stored classification, so the name is compared with all of them.
      portal.classificacoes.set(id, { id, ...readClassification(portal, id, request.body) });
      reply.code(201);
      return { data: findClassificationRecord(portal, id) };
    },
  );

  api.guarded(
    'PUT /alvos/classificacoes/:id',
    hasPermission('TIPOS_LOCAIS_EDITAR'),
    ({ portal }, { params, body }) => {
      const classification = portal.classificacoes.get(params.id);
      if (!classification) throw notFound();
      // Keeps the stored object and its id, and replaces only name, colour and state.
      Object.assign(classification, readClassification(portal, params.id, body));
      return { data: findClassificationRecord(portal, params.id) };
    },
  );

  api.guarded(
    'DELETE /alvos/classificacoes/:id',
    hasPermission('TIPOS_LOCAIS_EXCLUIR'),
    ({ portal }, { params }) => {
      const classification = portal.classificacoes.get(params.id);
      if (!classification) throw notFound();
      // The entry stays in the map, so deleting it again succeeds too, and only an unknown id
      // gives 404.
      classification.ativo = false;
    },
  );
}

function readClassification(portal: Portal, id: string, requestBody: unknown) {
  const body = new Body(requestBody);
  const [nome, cor, ativo] = [body.text('nome'), body.text('cor'), body.boolean('ativo')];
  // Takes exactly six hex digits in either case: `#112233` passes, `#123` and `red` don't.
  if (!/^#[0-9a-f]{6}$/i.test(cor)) throw refusedValue('Informe uma cor válida.', 'cor');
  // Ignores case but not accents: `Quiosque` equals `quiosque`, while `Café` and `Cafe` are
  // different names. Inactive classifications are compared as well, so a deleted one keeps its
  // name taken.
  const sameName = (other: string) => other.localeCompare(nome, 'pt-BR', { sensitivity: 'accent' }) === 0;
  for (const other of portal.classificacoes.values()) {
    if (other.id !== id && sameName(other.nome)) throw conflict('Já existe uma classificação com este nome.');
  }
  return { nome, cor, ativo };
}

/**
 * Counts anew for all classifications to return one, which gives a single record the same figures
 * as the list.
 */
const findClassificationRecord = (portal: Portal, id: string) =>
  classificationRecords(portal).find((record) => record.id === id);

/**
 * Starts every classification at zero, so that those without targets are listed too, then goes
 * through the targets once. A target with two classifications counts for both. Two active targets
 * and one inactive give 2, 1 and 3, the last always being the sum of the others.
 */
function classificationRecords(portal: Portal): ClassificationRecord[] {
  const records = new Map<string, ClassificationRecord>();
  for (const classification of portal.classificacoes.values()) {
    // Copies the classification, so that the counts don't end up in the stored one.
    records.set(classification.id, {
      ...classification,
      alvos_ativos: 0,
      alvos_inativos: 0,
      alvos_vinculados: 0,
    });
  }
  for (const target of portal.alvos.values()) {
    for (const id of target.classificacao_ids) {
      const record = records.get(id);
      if (!record) continue;
      record[target.ativo ? 'alvos_ativos' : 'alvos_inativos'] += 1;
      record.alvos_vinculados += 1;
    }
  }
  return [...records.values()].sort((a, b) => a.nome.localeCompare(b.nome, 'pt-BR'));
}
