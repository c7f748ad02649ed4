/*
 * Builds the Portuguese sentence for one automation outcome, as parts that mix text and execution
 * records. Creations take their own path, as their wording depends on waiting, release, failure
 * and return; other actions need just a verb, an object and an optional classification name. The
 * nouns come ready with their articles from `words`.
 */
import type { AutomationOutcome, ExecutionRef } from '../../../../client/records/automation';
import { isoDateToBr } from '../../../../text/time/dates';
import type { TimelineWords } from '../timelineWords';
import { conditionText } from './conditionText';

/** A sentence with executions in it, which the screen turns into links. */
export type Sentence = (string | ExecutionRef)[];

/** What an automation has done, or failed to do, in one sentence. */
export function actionSentence(action: AutomationOutcome, words: TimelineWords): Sentence {
  if (action.tipo === 'CRIAR_EXECUCAO') return creationSentence(action, words);
  const named = action.classificacao_nome ? ` “${action.classificacao_nome}”` : '';
  return [`${changeText(action, words)}${named}.`];
}

function changeText({ tipo, status }: AutomationOutcome, words: TimelineWords): string {
  const { theTarget, theClassification } = words;
  // Only the status FALHOU selects the infinitive, as in “Não foi possível associar”; with another
  // status, the sentence tells the action as done.
  const told = (done: string, wish: string, what: string) =>
    `${status === 'FALHOU' ? `Não foi possível ${wish}` : done} ${what}`;
  switch (tipo) {
    case 'ASSOCIAR_CLASSIFICACAO':
      return told('Associou', 'associar', theClassification);
    case 'DESASSOCIAR_CLASSIFICACAO':
      return told('Removeu', 'remover', theClassification);
    case 'ATIVAR_ALVO':
      return told('Ativou', 'ativar', theTarget);
    // Creations never get here, as `actionSentence` handles them first. A type without a case of
    // its own is told as an inactivation.
    default:
      return told('Inativou', 'inativar', theTarget);
  }
}

function creationSentence(action: AutomationOutcome, words: TimelineWords): Sentence {
  const { status, formulario_nome, execucao_relacionada, programacao } = action;
  const { execution, executionArticle, executionsLower } = words;
  const form = formulario_nome ? ` — ${formulario_nome}` : '';
  const condition = conditionText(action.condicao);
  const because = condition && ` Condição: ${condition}.`;
  // Must come before the other cases, which tell a creation in the past tense. A related execution
  // isn't mentioned here, as the sentence is about the next one.
  if (isWaiting(action)) {
    return [
      `A automação criará ${executionArticle} próxima ${execution}${form} após a conclusão das ${executionsLower} relacionadas.`,
      because,
    ];
  }
  // The record stays a part of its own, so that the screen can link it; without one, words and the
  // form's name take its place.
  const created = execucao_relacionada ?? `${executionArticle} ${execution}${form}`;
  // With the mode DATA_ATUAL the date is left out; the empty string then also drops the text
  // “Programada para”.
  const day = programacao?.modo === 'DATA_ATUAL' ? '' : isoDateToBr(programacao?.data_programada);
  const ending = because + (day && ` Programada para ${day}.`);
  if (action.convergencia_liberada) {
    return ['A automação criou ', created, ` após a conclusão das ${executionsLower} relacionadas.`, ending];
  }
  if (status === 'FALHOU') return ['Não foi possível criar ', created, '.', ending];
  const opening = action.retorno_nova_rodada
    ? `Retorno para ${formulario_nome || execution}: criou `
    : 'Criou ';
  return [opening, created, '.', ending];
}

/** It creates nothing before other executions are finished as well. */
export function isWaiting({ status, aguardando_convergencia }: AutomationOutcome): boolean {
  // Either sign is enough: the flag counts even if the status says something else.
  return status === 'AGUARDANDO_CONVERGENCIA' || aguardando_convergencia;
}
