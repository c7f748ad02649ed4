/*
 * Chooses the title and dot colour of an event in an execution's history. Most types are looked up
 * in a fixed table, while titles that contain the Portal's own words are built on demand. A
 * finished automation needs the most work, as its title depends on its status, its actions and its
 * origins. hasSeveralOriginExecutions is shared with the component that lists the origins, so
 * title and list agree on what counts as several.
 */
import type { ExecutionEvent } from '../../../../client/records/executionEvents';
import { inflect } from '../../../../text/words/agreement';
import { capitalizeWord } from '../../../../text/words/casing';
import type { PortalWords } from '../../vocabulary/portalWords';
import { formatRelatedExecutions, isWaitingForOtherExecutions } from '../automation/describeAutomationAction';

interface EventTitle {
  title: string;
  /** Palette colour of the event's dot. */
  color?: string;
}

/**
 * Holds only titles that don't depend on the Portal's vocabulary. A type that is missing here and
 * has no case below appears as "Evento" without a colour.
 */
const EVENT_TITLES: Partial<Record<string, EventTitle>> = {
  MOBILE_PACOTE_TRATADO: { title: 'Envio Mobile processado', color: 'info.main' },
  EXECUCAO_CRIADA: { title: 'Criação', color: 'primary.main' },
  EXECUCAO_INICIADA: { title: 'Início', color: 'info.main' },
  EXECUCAO_FINALIZADA: { title: 'Finalização', color: 'success.main' },
  EXECUCAO_CANCELADA: { title: 'Cancelamento', color: 'error.main' },
  EXECUCAO_ALTERADA: { title: 'Alteração', color: 'secondary.main' },
  AUTOMACAO_DISPARADA: { title: 'Automação após finalização', color: 'info.main' },
  AUTOMACAO_CONCLUIDA: { title: 'Automação após finalização', color: 'success.main' },
  AUTOMACAO_FALHOU: { title: 'Falha na automação após finalização', color: 'error.main' },
  EXECUCAO_RESSUBMETIDA: { title: 'Ressubmetida para revisão', color: 'info.main' },
  REVISAO_INICIADA: { title: 'Revisão iniciada', color: 'info.main' },
  REVISAO_ANALISE_INICIADA: { title: 'Revisão iniciada', color: 'info.main' },
  REVISAO_RESSUBMETIDA: { title: 'Ressubmetida para revisão', color: 'info.main' },
  REVISAO_APROVADA: { title: 'Aprovada', color: 'success.main' },
  REVISAO_REPROVADA: { title: 'Reprovada', color: 'error.main' },
  REVISAO_AJUSTE_SOLICITADO: { title: 'Correção solicitada', color: 'warning.main' },
  REVISAO_REATRIBUIDA: { title: 'Revisor reatribuído', color: 'secondary.main' },
  REVISAO_ESCALADA: { title: 'Revisão escalada', color: 'warning.main' },
  REVISAO_DISPENSADA: { title: 'Revisão dispensada', color: 'info.main' },
  REVISAO_CANCELADA: { title: 'Revisão cancelada', color: 'text.disabled' },
};

export function getEventTitleAndColor(event: ExecutionEvent, words: PortalWords): EventTitle {
  switch (event.tipo) {
    // These types are handled before the table lookup, so an entry for them in EVENT_TITLES would
    // have no effect.
    case 'AUTOMACAO_APOS_FINALIZACAO':
      return { title: buildAutomationTitle(event, words), color: 'secondary.main' };
    case 'REVISAO_CRIADA':
      return {
        title: `${inflect('Enviada', words.execution)} para ${words.review}`,
        color: 'secondary.main',
      };
    default: {
      const look = EVENT_TITLES[event.tipo] ?? { title: 'Evento' };
      // With two origins a creation reads "Chamado criado após conclusão dos chamados
      // relacionados"; with one or none it keeps the table's "Criação".
      const isJoined = event.tipo === 'EXECUCAO_CRIADA' && hasSeveralOriginExecutions(event);
      // The spread copies the table's entry and replaces just the title, so the colour stays and
      // the shared entry isn't changed.
      return isJoined ? { ...look, title: buildExecutionCreatedAfterOthersTitle(words) } : look;
    }
  }
}

export function hasSeveralOriginExecutions({ execucoes_origem }: ExecutionEvent): boolean {
  // Exactly one origin doesn't count as several.
  return execucoes_origem.length > 1;
}

const buildExecutionCreatedTitle = ({ execution }: PortalWords) =>
  `${capitalizeWord(execution)} ${inflect('criada', execution)}`;

const buildExecutionCreatedAfterOthersTitle = (words: PortalWords) =>
  `${buildExecutionCreatedTitle(words)} após conclusão ${formatRelatedExecutions(words)}`;

/**
 * The order of the checks is the priority of the titles: failure, waiting, released, several
 * origins, return, plain creation. Moving one changes the title of events that meet more than one
 * condition.
 */
function buildAutomationTitle(event: ExecutionEvent, words: PortalWords): string {
  // Actions of other types don't influence the title.
  const creations = event.acoes.filter(({ tipo }) => tipo === 'CRIAR_EXECUCAO');
  // Must precede the waiting check, because a failed automation can still hold an action with
  // aguardando_convergencia.
  if (event.status === 'FALHOU') return 'Falha na automação';
  // One waiting creation is enough, even if others have been released.
  if (creations.some((action) => action.aguardando_convergencia)) {
    return `Aguardando ${words.executions} ${inflect('relacionadas', words.executions)}`;
  }
  if (creations.some((action) => action.convergencia_liberada))
    return `${inflect('Próxima', words.execution)} ${buildExecutionCreatedAfterOthersTitle(words)}`;
  if (hasSeveralOriginExecutions(event)) return buildExecutionCreatedAfterOthersTitle(words);
  // With several returns the first one names the form. An empty form name falls back to the word
  // for an execution.
  const back = creations.find((action) => action.retorno_nova_rodada);
  if (back) return `Retorno para ${back.formulario_nome || capitalizeWord(words.execution)}`;
  // For an empty list some returns false, so an automation that created nothing reads "Automação
  // concluída".
  return creations.some((action) => !isWaitingForOtherExecutions(action))
    ? `${buildExecutionCreatedTitle(words)} automaticamente`
    : 'Automação concluída';
}
