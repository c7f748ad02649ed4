import type { DependencyIssue } from '../../../../client/errors';
import type { OfferedPermission } from '../../../../client/records/people/accessProfile';
import { capitalizeWord, lowerFirst } from '../../../../text/words/casing';
import type { PermissionCatalogue } from './permissionCatalogue';
import { isLegacyPermission } from './permissionSelection';

export interface PermissionGroup {
  name: string;
  codes: string[];
}

/** Groups the offered permissions for display, those missing in the catalogue last. */
export function groupPermissions(
  { groups, areas }: PermissionCatalogue,
  offered: readonly OfferedPermission[],
): PermissionGroup[] {
  const codes = offered.map(({ codigo }) => codigo).filter((code) => !isLegacyPermission(code));
  const shown = new Map<string, string[]>();
  // merges groups of the same name, as a Portal may call its executions "Processos"
  const add = (name: string, more: string[]) => shown.set(name, [...(shown.get(name) ?? []), ...more]);
  for (const { name, labels } of groups) {
    const known = Object.keys(labels).filter((code) => codes.includes(code));
    if (known.length > 0) add(name, known);
  }
  const isKnown = (code: string) => groups.some(({ labels }) => Object.hasOwn(labels, code));
  for (const code of codes.filter((each) => !isKnown(each))) {
    add(areas[code.split('_', 1)[0] ?? ''] ?? 'Outras', [code]);
  }
  return Array.from(shown, ([name, members]) => ({ name, codes: members }));
}

/** Mentions of the Portal are removed from labels, as every permission is for this Portal. */
const PORTAL_MENTION = /\s+(?:(?:no|do|da)\s+portal|da\s+empresa)\b/gi;

export type GetPermissionName = (code: string) => string;

/** Returns a function that gives the name of a permission code, even if only the server knows the code. */
export function createPermissionNameGetter(
  { groups, legacyLabels }: PermissionCatalogue,
  offered: readonly OfferedPermission[],
): GetPermissionName {
  const allLabels = [legacyLabels, ...groups.map((group) => group.labels)];
  const labels = new Map(allLabels.flatMap((some) => Object.entries(some)));
  const descriptions = new Map(offered.map(({ codigo, descricao }) => [codigo, descricao]));
  return (code) => {
    const label = labels.get(code);
    if (label !== undefined) return label;
    const text = descriptions.get(code) || capitalizeWord(code.replaceAll('_', ' '));
    return text.replace(PORTAL_MENTION, '');
  };
}

/** Texts for conditions that the server reports as if they were missing permissions. */
const CONDITIONS: Readonly<Partial<Record<string, string>>> = {
  AO_MENOS_UM_ESCOPO_EXECUCOES:
    'Escolha quais Execuções este perfil poderá visualizar: somente do usuário, do usuário e de sua hierarquia, ou todas do Portal.',
  AO_MENOS_UM_STATUS_EXECUCOES: 'Selecione pelo menos um status de Execuções.',
  AO_MENOS_UM_ESCOPO_REVISOES:
    'Escolha quais Revisões este perfil poderá visualizar: somente do usuário, do usuário e de sua hierarquia, ou todas do Portal.',
  AO_MENOS_UM_STATUS_REVISOES: 'Selecione pelo menos um status de Revisões.',
  EXECUCOES_VISUALIZAR_PENDENTES_OU_EM_ANDAMENTO: 'Permita visualizar Execuções pendentes ou em andamento.',
};

export const missingPermissionTexts = ({ missing }: DependencyIssue, nameOf: GetPermissionName): string[] =>
  missing.map((code) => CONDITIONS[code] ?? `exige ${lowerFirst(nameOf(code))}`);
