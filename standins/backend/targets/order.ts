import { ROUTINE_TEXT_COLLATOR } from '../../../src/text/collation';
import type { Target } from '../data/targets';

const byName = ({ nome }: Target) => nome;

const SORT_TEXTS = new Map<string | undefined, (target: Target) => string>([
  ['codigo_externo', ({ codigo_externo }) => codigo_externo],
  ['cidade_estado', ({ cidade, estado }) => `${cidade ?? ''}/${estado ?? ''}`],
  ['ativo', ({ ativo }) => (ativo ? 'Ativo' : 'Inativo')],
  ['created_at', ({ created_at }) => created_at],
]);

/** The order is total, so that pages neither repeat nor miss a row. */
export function sortedTargets(
  targets: Target[],
  { sort, direction }: Partial<Record<string, string>>,
  textOf = SORT_TEXTS.get(sort) ?? byName,
): Target[] {
  const sign = direction === 'desc' ? -1 : 1;
  return targets
    .map((target) => ({ target, text: textOf(target) }))
    .sort(
      (a, b) =>
        sign * (ROUTINE_TEXT_COLLATOR.compare(a.text, b.text) || (a.target.id < b.target.id ? -1 : 1)),
    )
    .map(({ target }) => target);
}
