/** Automations of a Portal that hand work to one person by name. */
import type { Reference } from '../../../../src/client/records/people/inactivation';
import type { Portal } from '../../data/backendData';
import { savedOrders } from '../../forms/automation';

/** Those that join two stages of a process are told as that process's own. */
export function designationsOf(portal: Portal, userId: string) {
  const automations: Partial<Reference>[] = [];
  const processes: Partial<Reference>[] = [];
  for (const { form, action, destinationId } of savedOrders(portal)) {
    const isActive = action.ativa && form.automacao?.ativa && !form.excluido;
    if (!isActive || action.designado_usuario_id !== userId) continue;
    const { codigo = '', nome = '' } = portal.formularios.get(destinationId) ?? {};
    const reference = {
      formulario_codigo: form.codigo,
      formulario_nome: form.nome,
      acao: `Criar ${nome}`,
      origem: 'CONFIGURACAO_ATIVA',
    };
    const stage = stageBefore(portal, action.id);
    if (stage) {
      const destination = { formulario_destino_codigo: codigo, formulario_destino_nome: nome };
      processes.push({ ...reference, ...destination, ...stage });
    } else automations.push({ ...reference, automacao: 'Após a finalização' });
  }
  return { automations, processes };
}

/** What leads from stage to stage bears the id of the action that does it. */
function stageBefore({ processos }: Portal, actionId: string) {
  for (const { nome, situacao, revisoes } of processos.values()) {
    const graph = revisoes.find(({ grafo }) => grafo.revisao.vigente)?.grafo;
    const transition = graph?.arestas.find(({ id, ativa }) => id === actionId && ativa);
    const stage = graph?.nos.find(({ id }) => id === transition?.etapa_origem_id);
    if (situacao === 'ATIVO' && stage) return { processo_nome: nome, etapa_nome: stage.nome };
  }
  return null;
}
