import type { Reference } from '../../../../src/client/records/people/inactivation';
import type { Portal } from '../../data/backendData';
import { listFollowUpActions } from '../../forms/automation';

/** Automations that lead from one stage of a process to the next are listed under `processes`. */
export function findAssigningAutomations(portal: Portal, userId: string) {
  const automations: Partial<Reference>[] = [];
  const processes: Partial<Reference>[] = [];
  for (const { form, action, destinationId } of listFollowUpActions(portal)) {
    const isActive = action.ativa && form.automacao?.ativa && !form.excluido;
    if (!isActive || action.designado_usuario_id !== userId) continue;
    const { codigo = '', nome = '' } = portal.formularios.get(destinationId) ?? {};
    const reference = {
      formulario_codigo: form.codigo,
      formulario_nome: form.nome,
      acao: `Criar ${nome}`,
      origem: 'CONFIGURACAO_ATIVA',
    };
    const stage = findSourceStage(portal, action.id);
    if (stage) {
      const destination = { formulario_destino_codigo: codigo, formulario_destino_nome: nome };
      processes.push({ ...reference, ...destination, ...stage });
    } else automations.push({ ...reference, automacao: 'Após a finalização' });
  }
  return { automations, processes };
}

/**
 * Finds the process stage that an automated action starts from. The action and its transition in the process have the
 * same id.
 */
function findSourceStage({ processos }: Portal, actionId: string) {
  for (const { nome, situacao, revisoes } of processos.values()) {
    const graph = revisoes.find(({ grafo }) => grafo.revisao.vigente)?.grafo;
    const transition = graph?.arestas.find(({ id, ativa }) => id === actionId && ativa);
    const stage = graph?.nos.find(({ id }) => id === transition?.etapa_origem_id);
    if (situacao === 'ATIVO' && stage) return { processo_nome: nome, etapa_nome: stage.nome };
  }
  return null;
}
