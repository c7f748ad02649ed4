import type { PortalVocabulary } from '../../../client/records/portal';
import { lowerCase } from '../../../text/words/casing';

/**
 * The Portal's own terms, for use in texts. Names with a capital, such as `Execution`, are for headings and labels. The
 * others are for the middle of a sentence, where `inflect` and `phrase` adapt the words around them.
 */
export function toPortalWords(vocabulary: PortalVocabulary, withinSentence = lowerCase) {
  const { execucao, revisao, formulario, alvo, classificacaoAlvo, responsaveis } = vocabulary;
  return {
    Execution: execucao.singular,
    Executions: execucao.plural,
    execution: withinSentence(execucao.singular),
    executions: withinSentence(execucao.plural),
    Review: revisao.singular,
    Reviews: revisao.plural,
    review: withinSentence(revisao.singular),
    reviews: withinSentence(revisao.plural),
    Form: formulario.singular,
    Forms: formulario.plural,
    form: withinSentence(formulario.singular),
    forms: withinSentence(formulario.plural),
    Target: alvo.singular,
    Targets: alvo.plural,
    target: withinSentence(alvo.singular),
    targets: withinSentence(alvo.plural),
    Classification: classificacaoAlvo.singular,
    Classifications: classificacaoAlvo.plural,
    classification: withinSentence(classificacaoAlvo.singular),
    classifications: withinSentence(classificacaoAlvo.plural),
    Responsible: responsaveis.singular,
    Responsibles: responsaveis.plural,
    responsible: withinSentence(responsaveis.singular),
    responsibles: withinSentence(responsaveis.plural),
    MainResponsible: vocabulary.responsavelPrincipal.label,
    SupportResponsible: vocabulary.responsavelApoio.label,
    /** The worker's list of executions. */
    Routine: vocabulary.rotina.label,
  };
}

export type PortalWords = ReturnType<typeof toPortalWords>;
