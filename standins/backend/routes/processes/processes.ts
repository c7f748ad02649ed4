/** Reads processes, and the chains of forms that automations connect. */
import type { ProcessRevisionGraph } from '../../../../src/form/records/processRecords';
import { either, hasPermission, isPortalAdmin } from '../../access';
import type { Portal } from '../../data/backendData';
import { buildFormChain } from '../../forms/chain';
import { findForm } from '../../forms/settings';
import type { Api } from '../../http/api';
import { Failure } from '../../http/failures';

export function addProcessRoutes(api: Api): void {
  const mayView = hasPermission('PROCESSOS_VISUALIZAR');

  api.guarded('GET /processos/:id/grafo', mayView, ({ portal }, { params }) => {
    // The flag is inside the graph, not on the revision itself. An unknown process has already
    // failed in `findProcess` with a code of its own, so clients can tell the two 404 responses
    // apart.
    const revision = findProcess(portal, params.id).revisoes.find(({ grafo }) => grafo.revisao.vigente);
    if (revision) return { data: checkGraphSize(revision.grafo) };
    const message = 'Este processo não possui nenhuma revisão em vigor.';
    throw new Failure(404, 'PROCESS_REVISION_NOT_AVAILABLE', message);
  });

  api.guarded('GET /processos/:id/revisoes/:revisaoId/grafo', mayView, ({ portal }, { params }) => {
    // Finds revisions that are no longer in force too, but searches only this process: the id of
    // another process's revision gives 404.
    const revision = findProcess(portal, params.id).revisoes.find(({ id }) => id === params.revisaoId);
    if (revision) return { data: checkGraphSize(revision.grafo) };
    throw new Failure(404, 'PROCESS_REVISION_NOT_FOUND', 'Revisão não encontrada.');
  });

  api.guarded(
    'GET /formularios/:id/processo-automacoes',
    either(mayView, hasPermission('FORMULARIOS_AUTOMACOES_GERENCIAR'), ({ account, portal }) =>
      isPortalAdmin(account, portal),
    ),
    ({ portal }, { params, query }) => {
      // Any value other than `local`, or none, means the whole chain; no value is refused.
      const modo = query.modo === 'local' ? 'local' : 'cadeia';
      return { data: buildFormChain(api.service.data, portal, findForm(portal, params.id), modo) };
    },
  );
}

function findProcess({ processos }: Portal, id: string) {
  const process = processos.get(id);
  if (!process) throw new Failure(404, 'PROCESS_NOT_FOUND', 'Processo não encontrado.');
  return process;
}

/**
 * Passes the graph through if it is within both limits. Edges and target actions share the second
 * one: 1500 edges with 500 actions still pass, one more of either gives 422, and so do 101 nodes.
 * The chain of a form isn't checked here.
 */
function checkGraphSize(graph: ProcessRevisionGraph): ProcessRevisionGraph {
  if (graph.nos.length <= 100 && graph.arestas.length + graph.acoes_alvo.length <= 2000) return graph;
  throw new Failure(422, 'PROCESS_GRAPH_LIMIT', 'O processo é grande demais para ser mostrado.');
}
