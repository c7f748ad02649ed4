/** Selection of a profile's permissions, always sorted, so that two selections can be compared. */
import { EXECUTION_VIEW_PERMISSIONS } from '../../../../client/session/permissionLists';
import { mergeSelectedOptions } from '../../../core/saving/edits/edits';

const sortUnique = (codes: Iterable<string>): string[] => [...new Set(codes)].sort();

/** Codes of permissions that are no longer offered. Profiles keep them, as the server still honours them. */
const LEGACY_CODES = new Set([
  'LOCAIS_GERENCIAR',
  'FORMULARIOS_GERENCIAR',
  'EXECUCOES_CRIAR',
  'EXECUCOES_GERENCIAR',
  'USUARIOS_GERENCIAR',
  'USUARIOS_EXCLUIR',
  'PERFIS_GERENCIAR',
  'PERMISSOES_GERENCIAR',
  'EXECUCOES_EXECUTAR',
  'EXECUCOES_GERENCIAR_REVISOES',
  'EXECUCOES_REVISAR',
  'EQUIPES_ATRIBUIR_USUARIOS',
  'EQUIPES_GERENCIAR',
  'PROCESSOS_PUBLICAR',
  'PROCESSOS_INICIAR',
  // which teams' data a user sees: can't be selected in profiles
  'ESCOPO_EQUIPE_PROPRIA',
  'ESCOPO_EQUIPE_SUBORDINADAS',
  'ESCOPO_EQUIPE_TODAS',
  'EXECUCOES_ESCOPO_PROPRIAS',
  'EXECUCOES_ESCOPO_EQUIPE',
  'EXECUCOES_ESCOPO_TODAS',
  'REVISOES_ESCOPO_PROPRIAS',
  'REVISOES_ESCOPO_EQUIPE',
  'REVISOES_ESCOPO_TODAS',
]);

export const isLegacyPermission = (code: string) => LEGACY_CODES.has(code);

/** Permission to view all executions. Selected whenever the permissions for all statuses are selected. */
const VIEW_ALL = 'EXECUCOES_VISUALIZAR';
const VIEW_BY_STATUS: readonly string[] = EXECUTION_VIEW_PERMISSIONS.filter((code) => code !== VIEW_ALL);

const excludePermissions = (selection: readonly string[], codes: readonly string[]) =>
  selection.filter((code) => !codes.includes(code));

/** Selects or clears one permission, with those that it implies. */
export function togglePermission(selection: readonly string[], code: string): string[] {
  const isSelected = selection.includes(code);
  if (code === VIEW_ALL) {
    return sortUnique(
      isSelected
        ? excludePermissions(selection, EXECUTION_VIEW_PERMISSIONS)
        : [...selection, ...EXECUTION_VIEW_PERMISSIONS],
    );
  }
  const toggled = isSelected ? excludePermissions(selection, [code]) : [...selection, code];
  return VIEW_BY_STATUS.includes(code)
    ? withImpliedPermissions(excludePermissions(toggled, [VIEW_ALL]))
    : sortUnique(toggled);
}

/** Selects the whole group, or clears it if all of it was selected. */
export function togglePermissionGroup(selection: readonly string[], codes: readonly string[]): string[] {
  const isWhole = codes.every((code) => selection.includes(code));
  return sortUnique(isWhole ? excludePermissions(selection, codes) : [...selection, ...codes]);
}

function withImpliedPermissions(selection: readonly string[]): string[] {
  const seesAll = selection.includes(VIEW_ALL) || VIEW_BY_STATUS.every((code) => selection.includes(code));
  return sortUnique(seesAll ? [...selection, ...EXECUTION_VIEW_PERMISSIONS] : selection);
}

/** Returns the selection when the dialog opens, for a profile with the permissions `held`. */
export function getInitialPermissionSelection(
  held: readonly string[],
  offered?: readonly string[],
): string[] {
  return withImpliedPermissions(
    held.filter((code) => !isLegacyPermission(code) && (offered?.includes(code) ?? true)),
  );
}

/** Three-way merge: applies the changes since `before` to the stored permissions. */
export const mergePermissions = (now: string[], before: string[], chosen: string[]): string[] =>
  sortUnique(mergeSelectedOptions(now, before, chosen));

/** Returns the selection, with the legacy codes that the profile already has. */
export function getPermissionsToSave(selection: readonly string[], held: readonly string[] = []): string[] {
  return sortUnique([
    ...selection.filter((code) => !isLegacyPermission(code)),
    ...held.filter(isLegacyPermission),
  ]);
}
