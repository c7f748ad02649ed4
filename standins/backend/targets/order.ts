import type { Target } from '../data/targets';
import { sortedByText } from '../http/lists';

const byName = ({ nome }: Target) => nome;

const SORT_TEXTS = new Map<string | undefined, (target: Target) => string>([
  ['codigo_externo', ({ codigo_externo }) => codigo_externo],
  ['cidade_estado', ({ cidade, estado }) => `${cidade ?? ''}/${estado ?? ''}`],
  ['ativo', ({ ativo }) => (ativo ? 'Ativo' : 'Inativo')],
  ['created_at', ({ created_at }) => created_at],
]);

export const sortedTargets = (
  targets: Target[],
  { sort, direction }: Partial<Record<string, string>>,
  textOf = SORT_TEXTS.get(sort) ?? byName,
): Target[] => sortedByText(targets, textOf, direction);
