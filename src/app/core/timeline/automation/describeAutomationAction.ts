/*
 * Describes an automation's outcome in one Portuguese sentence that uses the Portal's own words
 * for targets, classifications and executions. The result is a list of parts, so that the screen
 * can show an execution within the text as a link. Creations are described by a chain of cases
 * whose order matters; the other actions share one pattern of verb and object.
 */
import type { AutomationOutcome, ExecutionRef } from '../../../../client/records/automation';
import { isoDateToBr } from '../../../../text/time/dates';
import { inflect, phrase } from '../../../../text/words/agreement';
import { capitalizeWord } from '../../../../text/words/casing';
import type { PortalWords } from '../../vocabulary/portalWords';
import { formatAutomationCondition } from './formatAutomationCondition';

/** A sentence that contains executions, which the screen shows as links. */
export type SentenceWithExecutions = (string | ExecutionRef)[];

/** Describes in one sentence what an automation has done, or failed to do. */
export function describeAutomationAction(
  action: AutomationOutcome,
  words: PortalWords,
): SentenceWithExecutions {
  if (action.tipo === 'CRIAR_EXECUCAO') return describeCreatedExecution(action, words);
  // The name brings its own leading space, so a sentence without a name has no gap before its full
  // stop.
  const named = action.classificacao_nome ? ` “${action.classificacao_nome}”` : '';
  return [`${describeTargetChange(action, words)}${named}.`];
}

function describeTargetChange({ tipo, status }: AutomationOutcome, words: PortalWords): string {
  const { target, classification } = words;
  // Takes the past form for success and the infinitive for failure: “Associou a Classificação” or
  // “Não foi possível associar a Classificação”. Only FALHOU counts as a failure.
  const told = (done: string, wish: string, word: string) =>
    `${status === 'FALHOU' ? `Não foi possível ${wish}` : done} ${phrase('a', capitalizeWord(word))}`;
  switch (tipo) {
    case 'ASSOCIAR_CLASSIFICACAO':
      return told('Associou', 'associar', classification);
    case 'DESASSOCIAR_CLASSIFICACAO':
      return told('Removeu', 'remover', classification);
    case 'ATIVAR_ALVO':
      return told('Ativou', 'ativar', target);
    // Creations are handled by the caller, so this case is for inactivation; a type that has no
    // case above would be worded the same way.
    default:
      return told('Inativou', 'inativar', target);
  }
}

function describeCreatedExecution(action: AutomationOutcome, words: PortalWords): SentenceWithExecutions {
  const { status, formulario_nome, execucao_relacionada, programacao } = action;
  const execution = capitalizeWord(words.execution);
  const afterOthers = ` após a conclusão ${formatRelatedExecutions(words)}.`;
  const form = formulario_nome ? ` — ${formulario_nome}` : '';
  const condition = formatAutomationCondition(action.condicao);
  // Stays an empty string without a condition, so it can be joined to the ending below without a
  // check.
  const because = condition && ` Condição: ${condition}.`;
  // Comes first because nothing has been created yet: the cases below use the past tense and may
  // name an existing execution.
  if (isWaitingForOtherExecutions(action)) {
    return [`A automação criará ${phrase('a próxima', execution)}${form}${afterOthers}`, because];
  }
  // `+` binds more tightly than `??`, so the form's name is added only to the fallback: “a
  // Execução — Vistoria”, but just the record if there is one.
  const created = execucao_relacionada ?? phrase('a', execution) + form;
  // The mode DATA_ATUAL suppresses the date. Without a schedule, the date passed on is undefined,
  // and the sentence ends without “Programada para”.
  const day = programacao?.modo === 'DATA_ATUAL' ? '' : isoDateToBr(programacao?.data_programada);
  const ending = because + (day && ` Programada para ${day}.`);
  if (action.convergencia_liberada) {
    return ['A automação criou ', created, afterOthers, ending];
  }
  if (status === 'FALHOU') return ['Não foi possível criar ', created, '.', ending];
  const opening = action.retorno_nova_rodada
    ? `Retorno para ${formulario_nome || execution}: criou `
    : 'Criou ';
  return [opening, created, '.', ending];
}

/** Returns "das execuções relacionadas", with the Portal's own word for executions. */
export function formatRelatedExecutions({ executions }: PortalWords): string {
  // Both the article and the adjective are passed with the Portal's word, as each has to agree
  // with it.
  return `${phrase('das', executions)} ${inflect('relacionadas', executions)}`;
}

/** Whether the automation waits for other executions to be finished before it creates one. */
export function isWaitingForOtherExecutions({ status, aguardando_convergencia }: AutomationOutcome): boolean {
  // The status or the flag alone is enough, so a record with the flag set is waiting whatever its
  // status.
  return status === 'AGUARDANDO_CONVERGENCIA' || aguardando_convergencia;
}
