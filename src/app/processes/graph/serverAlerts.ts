/** Adds texts to the problems that the server finds in a process, and assigns each to the stage that shows it. */
import type {
  FlowAlert,
  ProcessRevisionGraph,
  ProcessTransition,
} from '../../../form/records/processRecords';

/**
 * The part of an alert that depends on its code alone; `convertServerAlerts` adds the place.
 */
type Finding = Pick<FlowAlert, 'nivel' | 'mensagem'>;

const createErrorFinding = (mensagem: string): Finding => ({ nivel: 'error', mensagem });
const createWarningFinding = (mensagem: string): Finding => ({ nivel: 'warning', mensagem });

/**
 * Keyed by the server's codes. `Partial` makes the compiler treat a lookup as possibly undefined,
 * so callers must handle codes that have no text here.
 */
const FINDINGS: Partial<Record<string, Finding>> = {
  ENTRADA_AUSENTE: createErrorFinding('A etapa de entrada da revisão não foi localizada na lista de etapas.'),
  RUNTIME_DESCONHECIDO: createErrorFinding('Versão de runtime desconhecida para o motor de processos.'),
  FORMULARIO_INDISPONIVEL: createWarningFinding(
    'O formulário vinculado a esta etapa está indisponível, inativo ou excluído.',
  ),
  AUTOMACAO_ORIGEM_INVALIDA: createErrorFinding(
    'A automação referencia uma etapa ou formulário de origem inconsistente.',
  ),
  TRANSICAO_INCONSISTENTE: createErrorFinding(
    'A transição de contexto não corresponde à ação de criação de execução.',
  ),
  ACAO_AUTOMACAO_INVALIDA: createErrorFinding('A ação está associada a uma automação com origem divergente.'),
  ACAO_DESTINO_INVALIDO: createErrorFinding(
    'A ação aponta para uma etapa ou formulário de destino inválido.',
  ),
  TRANSICAO_AUSENTE: createWarningFinding(
    'Ação de criação de execução ativa sem transição de contexto definida (modo nulo).',
  ),
  CONVERGENCIA_INCOMPLETA: createErrorFinding(
    'Grupo de convergência AND possui etapas de fork/destino ou slots incompletos.',
  ),
  SLOT_INCONSISTENTE: createErrorFinding(
    'Slot de convergência AND com ações ou etapas desconectadas do caminho esperado.',
  ),
  AND_VERSAO_INCOMPATIVEL: createErrorFinding(
    'Convergência AND configurada em revisão com runtime anterior à versão 3.',
  ),
};

export function convertServerAlerts(revision: ProcessRevisionGraph): FlowAlert[] {
  const { revisao, arestas, acoes_alvo, convergencias, alertas } = revision;
  const entry = revisao.entrada_etapa_id;
  // Finds, for each type of entity, the stage that shows the alert. The result goes to
  // `formulario_id`, which therefore holds the id of a stage, like the ids of the graph's nodes.
  const shownOn: Partial<Record<string, (id: string) => string | undefined>> = {
    etapa: (id) => id,
    // An action can be a transition or a target action, so both lists are searched; either way the
    // alert appears where the action begins.
    acao: (id) => [...arestas, ...acoes_alvo].find((action) => action.id === id)?.etapa_origem_id,
    // A group is shown on the stage where its branches meet.
    grupo: (id) => convergencias.find(({ grupo_id }) => grupo_id === id)?.etapa_destino_id,
    // Only transitions are searched for the automation; if none has it, the alert moves to the
    // entry stage.
    automacao: (id) => arestas.find(({ automacao_id }) => automacao_id === id)?.etapa_origem_id ?? entry,
    revisao: () => entry,
  };
  // Keeps the number and order of the server's alerts. A code without a text becomes a warning
  // that names it: 'X' on 'etapa' reads 'Inconsistência detectada (X) em etapa.' If no stage is
  // found, `formulario_id` is empty, but the alert stays in the list.
  return alertas.map(({ codigo, entidade_tipo, entidade_id }) => ({
    tipo: codigo,
    ...(FINDINGS[codigo] ??
      createWarningFinding(`Inconsistência detectada (${codigo}) em ${entidade_tipo}.`)),
    formulario_id: shownOn[entidade_tipo]?.(entidade_id) ?? '',
    acao_id: entidade_tipo === 'acao' ? entidade_id : '',
    entidade_tipo,
    entidade_id,
  }));
}

/** Returns the alerts of an action, and of the groups in which it waits for other actions. */
export const findAlertsOfAction = (
  alerts: FlowAlert[],
  actionId: string,
  groups: ProcessTransition['convergencia'] = [],
) =>
  alerts.filter(
    ({ entidade_tipo, entidade_id }) =>
      (entidade_tipo === 'acao' && entidade_id === actionId) ||
      (entidade_tipo === 'grupo' && groups.some(({ grupo_id }) => grupo_id === entidade_id)),
  );
