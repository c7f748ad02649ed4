/** Adds texts to the problems that the server finds in a process, and assigns each to the stage that shows it. */
import type {
  FlowAlert,
  ProcessRevisionGraph,
  ProcessTransition,
} from '../../../form/records/processRecords';

type Finding = Pick<FlowAlert, 'nivel' | 'mensagem'>;

const error = (mensagem: string): Finding => ({ nivel: 'error', mensagem });
const warning = (mensagem: string): Finding => ({ nivel: 'warning', mensagem });

const FINDINGS: Partial<Record<string, Finding>> = {
  ENTRADA_AUSENTE: error('A etapa de entrada da revisão não foi localizada na lista de etapas.'),
  RUNTIME_DESCONHECIDO: error('Versão de runtime desconhecida para o motor de processos.'),
  FORMULARIO_INDISPONIVEL: warning(
    'O formulário vinculado a esta etapa está indisponível, inativo ou excluído.',
  ),
  AUTOMACAO_ORIGEM_INVALIDA: error('A automação referencia uma etapa ou formulário de origem inconsistente.'),
  TRANSICAO_INCONSISTENTE: error('A transição de contexto não corresponde à ação de criação de execução.'),
  ACAO_AUTOMACAO_INVALIDA: error('A ação está associada a uma automação com origem divergente.'),
  ACAO_DESTINO_INVALIDO: error('A ação aponta para uma etapa ou formulário de destino inválido.'),
  TRANSICAO_AUSENTE: warning(
    'Ação de criação de execução ativa sem transição de contexto definida (modo nulo).',
  ),
  CONVERGENCIA_INCOMPLETA: error(
    'Grupo de convergência AND possui etapas de fork/destino ou slots incompletos.',
  ),
  SLOT_INCONSISTENTE: error(
    'Slot de convergência AND com ações ou etapas desconectadas do caminho esperado.',
  ),
  AND_VERSAO_INCOMPATIVEL: error('Convergência AND configurada em revisão com runtime anterior à versão 3.'),
};

export function buildServerAlerts(revision: ProcessRevisionGraph): FlowAlert[] {
  const { revisao, arestas, acoes_alvo, convergencias, alertas } = revision;
  const entry = revisao.entrada_etapa_id;
  const shownOn: Partial<Record<string, (id: string) => string | undefined>> = {
    etapa: (id) => id,
    acao: (id) => [...arestas, ...acoes_alvo].find((action) => action.id === id)?.etapa_origem_id,
    grupo: (id) => convergencias.find(({ grupo_id }) => grupo_id === id)?.etapa_destino_id,
    automacao: (id) => arestas.find(({ automacao_id }) => automacao_id === id)?.etapa_origem_id ?? entry,
    revisao: () => entry,
  };
  return alertas.map(({ codigo, entidade_tipo, entidade_id }) => ({
    tipo: codigo,
    ...(FINDINGS[codigo] ?? warning(`Inconsistência detectada (${codigo}) em ${entidade_tipo}.`)),
    formulario_id: shownOn[entidade_tipo]?.(entidade_id) ?? '',
    acao_id: entidade_tipo === 'acao' ? entidade_id : '',
    entidade_tipo,
    entidade_id,
  }));
}

/** Returns the alerts of an action, and of the groups in which it waits for other actions. */
export const findActionAlerts = (
  alerts: FlowAlert[],
  actionId: string,
  groups: ProcessTransition['convergencia'] = [],
) =>
  alerts.filter(
    ({ entidade_tipo, entidade_id }) =>
      (entidade_tipo === 'acao' && entidade_id === actionId) ||
      (entidade_tipo === 'grupo' && groups.some(({ grupo_id }) => grupo_id === entidade_id)),
  );
