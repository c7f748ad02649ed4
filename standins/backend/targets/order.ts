/*
 * Gives the text by which a target is sorted for each sort key; a missing city or state counts as
 * empty text.
 */
import type { TargetSortKey } from '../../../src/client/records/target';
import type { Target } from '../data/targets';

export const TARGET_SORT_TEXTS: Record<TargetSortKey, (target: Target) => string> = {
  codigo_externo: ({ codigo_externo }) => codigo_externo,
  nome: ({ nome }) => nome,
  cidade_estado: ({ cidade, estado }) => `${cidade ?? ''}/${estado ?? ''}`,
  ativo: ({ ativo }) => (ativo ? 'Ativo' : 'Inativo'),
  created_at: ({ created_at }) => created_at,
};
