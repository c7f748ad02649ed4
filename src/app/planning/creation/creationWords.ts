/*
 * Derives the wording of the creation pages from the portal's nomenclature, and builds labels for
 * cached executors. The nouns can be of either gender, so articles, contractions and participles
 * are worked out here from the singular, and pages can insert whole phrases without knowing the
 * gender.
 */
import type { CachedExecutor } from '../../../offline/creation/creationRecords';
import { articleOf, contractionDoOf, demonstrativeOf, newOf, noneOf } from '../../../text/words/articles';
import { grammaticalGender } from '../../../text/words/grammaticalGender';
import { usePortalNomenclature } from '../../core/vocabulary/usePortalNomenclature';
import { lowerFirst } from '../../targets/targetRecord';

/**
 * The fixed locale keeps the result independent of the browser's language; under Turkish rules,
 * "I" would become "ı".
 */
const lower = (word: string) => word.toLocaleLowerCase('pt-BR');

/** The Portal's words as the pages that create executions use them; `the…` and `ofThe…` come with their article. */
export function useCreationWords() {
  const { nomenclaturas } = usePortalNomenclature();
  const { alvo, classificacaoAlvo, formulario, execucao, responsaveis, responsavelPrincipal } = nomenclaturas;
  const target = lowerFirst(alvo.singular);
  const form = lower(formulario.singular);
  // If `grammaticalGender` gives "f" for "loja", `aTarget` is "uma loja" and `theCreatedTarget`
  // ends in "criada". Any other answer gets the masculine form.
  return {
    Form: formulario.singular,
    form,
    theForm: `${articleOf(form)} ${form}`,
    noForm: `${noneOf(form, true)} ${form}`,
    ofTheForm: `${contractionDoOf(form)} ${form}`,
    Target: alvo.singular,
    Targets: alvo.plural,
    target,
    theTarget: `${articleOf(target)} ${target}`,
    theCreatedTarget: `${articleOf(target)} ${target} ${grammaticalGender(target) === 'f' ? 'criada' : 'criado'}`,
    ofTheTarget: `${contractionDoOf(target)} ${target}`,
    aTarget: `${grammaticalGender(target) === 'f' ? 'uma' : 'um'} ${target}`,
    newTarget: `${newOf(target, true)} ${alvo.singular}`,
    classification: lower(classificacaoAlvo.singular),
    execution: lower(execucao.singular),
    thisExecution: `${demonstrativeOf(execucao.singular)} ${lower(execucao.singular)}`,
    executions: lower(execucao.plural),
    Responsibles: responsaveis.plural,
    responsibles: lower(responsaveis.plural),
    principal: responsavelPrincipal.label,
  };
}

export type CreationWords = ReturnType<typeof useCreationWords>;

/** "LJ014 - Centro", or whichever of the two there is. */
export function codeAndName(code: string | null | undefined, name: string | null | undefined): string {
  // Trimming has to come before filtering, so that a part made of blanks drops out too. Two empty
  // parts give "".
  return [code, name]
    .map((part) => part?.trim())
    .filter(Boolean)
    .join(' - ');
}

export function executorLabel(executor: CachedExecutor): string {
  const { identificacao_label, codigo_identificacao, codigo, nome } = executor;
  // `||` lets empty strings fall through like null: without a label and `codigo_identificacao`,
  // code "E7" and name "Equipe Sul" give "E7 - Equipe Sul".
  return identificacao_label || codeAndName(codigo_identificacao || codigo, nome);
}
