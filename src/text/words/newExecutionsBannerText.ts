import { grammaticalGender } from './grammaticalGender';

interface ExecutionWords {
  singular?: string;
  plural?: string;
}

/** "3 novos chamados atribuídos", in the Portal's word; `exact` is false when there may be more. */
export function newExecutionsBannerText(count: number, exact = true, words: ExecutionWords = {}): string {
  const number = Math.max(1, Math.trunc(count) || 1);
  const singular = (words.singular?.trim() || 'Execução').toLocaleLowerCase('pt-BR');
  const plural = (words.plural?.trim() || 'Execuções').toLocaleLowerCase('pt-BR');
  const ending = grammaticalGender(singular) === 'f' ? 'a' : 'o';
  if (exact && number === 1) return `1 nov${ending} ${singular} atribuíd${ending}`;
  return `${number}${exact ? '' : '+'} nov${ending}s ${plural} atribuíd${ending}s`;
}
