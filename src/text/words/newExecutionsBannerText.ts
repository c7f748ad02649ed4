import { inflect } from './agreement';

/**
 * Returns "3 novos chamados atribuídos" in the Portal's own terms; "3+ …" if `exact` is false, as there may be more.
 */
export function newExecutionsBannerText(
  count: number,
  exact: boolean,
  { execution, executions }: { execution: string; executions: string },
): string {
  const number = Math.max(1, Math.trunc(count) || 1);
  if (exact && number === 1) {
    return `1 ${inflect('nova', execution)} ${execution} ${inflect('atribuída', execution)}`;
  }
  const many = `${inflect('novas', executions)} ${executions} ${inflect('atribuídas', executions)}`;
  return `${number}${exact ? '' : '+'} ${many}`;
}
