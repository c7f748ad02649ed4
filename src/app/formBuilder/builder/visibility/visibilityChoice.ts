/** Who may execute a form. The lists of teams and users are both kept, whatever type is selected. */
import type { FormVisibility } from '../../../../form/authoring/records';
import { isFormDirty } from '../../../core/saving/edits/edits';

export interface VisibilityChoice {
  /** A `VisibilityType`, or a code that only a newer server knows. */
  visibilidade_tipo: string;
  equipe_ids: string[];
  usuario_ids: string[];
}

export const toVisibilityChoice = (saved: FormVisibility | undefined): VisibilityChoice => ({
  visibilidade_tipo: saved?.visibilidade_tipo ?? 'TODOS',
  equipe_ids: saved?.estruturas.map(({ id }) => id) ?? [],
  usuario_ids: saved?.usuarios.map(({ usuario_id }) => usuario_id) ?? [],
});

/** Returns an error if the selected list is empty, as nobody could execute the form. */
export function validateFormVisibility({ visibilidade_tipo, equipe_ids, usuario_ids }: VisibilityChoice) {
  if (visibilidade_tipo === 'ESTRUTURAS_ESPECIFICAS' && equipe_ids.length === 0) {
    return { field: 'equipe_ids', text: 'Selecione ao menos uma estrutura operacional para o formulário.' };
  }
  if (visibilidade_tipo === 'USUARIOS_ESPECIFICOS' && usuario_ids.length === 0) {
    return { field: 'usuario_ids', text: 'Selecione ao menos um usuário ativo para o formulário.' };
  }
  return null;
}

/** Ignores the order of the lists. */
export function isSameFormVisibility(one: VisibilityChoice, other: VisibilityChoice): boolean {
  const sorted = ({ visibilidade_tipo, equipe_ids, usuario_ids }: VisibilityChoice) => [
    visibilidade_tipo,
    equipe_ids.toSorted(),
    usuario_ids.toSorted(),
  ];
  return !isFormDirty(sorted(one), sorted(other));
}

/**
 * Three-way merge: applies the user's changes since `start` to the newest choice, which keeps what colleagues have
 * chosen.
 */
export function mergeVisibilityChoices(
  newest: VisibilityChoice,
  start: VisibilityChoice,
  choice: VisibilityChoice,
): VisibilityChoice {
  const mergeIds = (list: 'equipe_ids' | 'usuario_ids') => {
    const removed = start[list].filter((id) => !choice[list].includes(id));
    const added = choice[list].filter((id) => !start[list].includes(id));
    return [...new Set([...newest[list].filter((id) => !removed.includes(id)), ...added])];
  };
  const hasNewType = choice.visibilidade_tipo !== start.visibilidade_tipo;
  return {
    visibilidade_tipo: (hasNewType ? choice : newest).visibilidade_tipo,
    equipe_ids: mergeIds('equipe_ids'),
    usuario_ids: mergeIds('usuario_ids'),
  };
}
