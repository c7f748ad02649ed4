/*
 * Finds the stages that use a form, looking only at the current revision of each process in the
 * Portal, and returns them as one page with totals. An unknown form fails with 404 before any
 * process is searched. The totals count all matches, as limite and offset cut only the list of
 * items.
 */
import type { Portal } from '../data/backendData';
import { Failure } from '../http/failures';
import { readPositiveInteger } from '../http/lists';

/** Lists the process stages that use a form. Old revisions of processes are ignored. */
export function findStagesUsingForm(
  { formularios, processos }: Portal,
  formId: string,
  query: Partial<Record<string, string>>,
) {
  if (!formularios.has(formId)) {
    throw new Failure(404, 'FORM_NOT_IN_PORTAL', 'Formulário não encontrado neste Portal.');
  }
  const uses = [...processos.values()].flatMap(({ id, nome, situacao, revisoes }) => {
    const revision = revisoes.find(({ grafo }) => grafo.revisao.vigente);
    const stages = revision?.grafo.nos.filter(({ formulario_id }) => formulario_id === formId) ?? [];
    return stages.map((stage) => ({
      processo: { id, nome, situacao },
      revisao: { id: revision?.id },
      etapa: { id: stage.id },
    }));
  });
  const limite = readPositiveInteger(query.limite ?? '100', 'limite');
  const offset =
    query.offset === undefined || query.offset === '0' ? 0 : readPositiveInteger(query.offset, 'offset');
  // With 5 uses, a limite of 2 and an offset of 4, itens holds just the last use while total stays
  // 5. An offset past the end gives an empty list.
  return {
    pagina: { total: uses.length, limite, offset },
    totais: { processos: new Set(uses.map(({ processo }) => processo.id)).size, etapas: uses.length },
    itens: uses.slice(offset, offset + limite),
  };
}
