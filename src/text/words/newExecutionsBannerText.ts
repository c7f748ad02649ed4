import { agree } from './agreement';

/** "3 novos chamados atribuídos", in the Portal's words; `exact` is false when there may be more. */
export function newExecutionsBannerText(
  count: number,
  exact: boolean,
  { execution, executions }: { execution: string; executions: string },
): string {
  const number = Math.max(1, Math.trunc(count) || 1);
  if (exact && number === 1) {
    return `1 ${agree('nova', execution)} ${execution} ${agree('atribuída', execution)}`;
  }
  const many = `${agree('novas', executions)} ${executions} ${agree('atribuídas', executions)}`;
  return `${number}${exact ? '' : '+'} ${many}`;
}
