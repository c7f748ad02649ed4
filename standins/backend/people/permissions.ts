/*
 * Lists the permissions that a profile can be given and checks the codes sent for one.
 * readPermissions removes duplicates, refuses codes that are neither grantable nor already held,
 * and then asks findMissingDependencies about each grantable code. The gaps are collected into a
 * single failure, so one answer names them all.
 */
import type { DependencyIssue } from '../../../src/client/errors';
import { includesPermission } from '../access';
import { GRANTABLE_PERMISSIONS } from '../data/permissionCodes';
import { Failure, refusedValue } from '../http/failures';

/** Descriptions of permissions that older clients don't know. */
const DESCRIPTIONS: Partial<Record<string, string>> = {
  LOCAIS_ANEXOS_VISUALIZAR: 'Visualizar anexos',
  LOCAIS_ANEXOS_GERENCIAR: 'Enviar e excluir anexos',
};

export const offeredPermissions = GRANTABLE_PERMISSIONS.map((codigo) => ({
  codigo,
  descricao: DESCRIPTIONS[codigo] ?? codigo,
}));

/** Areas in which every permission requires the one to view the area. */
const AREAS = [
  'EQUIPES',
  'LOCAIS',
  'TIPOS_LOCAIS',
  'FORMULARIOS',
  'PROCESSOS',
  'MIDIAS',
  'USUARIOS',
  'PERFIS',
];

/**
 * These need one of the OPEN_WORK codes; a permission to view executions in some other status
 * isn't enough.
 */
const FILLING = ['EXECUCOES_INICIAR', 'EXECUCOES_RESPONDER', 'EXECUCOES_FINALIZAR'];
const OPEN_WORK = ['EXECUCOES_VISUALIZAR_PENDENTES', 'EXECUCOES_VISUALIZAR_EM_ANDAMENTO'];

function findMissingDependencies(code: string, codes: string[]): string[] {
  // Matches by prefix, so one held status is enough. A code that starts with the prefix also
  // satisfies the check by itself.
  const sees = (prefix: string) => codes.some((held) => held.startsWith(prefix));
  if (code.startsWith('EXECUCOES_')) {
    if (FILLING.includes(code) && !OPEN_WORK.some((open) => codes.includes(open))) {
      return ['EXECUCOES_VISUALIZAR_PENDENTES_OU_EM_ANDAMENTO'];
    }
    return sees('EXECUCOES_VISUALIZAR') ? [] : ['AO_MENOS_UM_STATUS_EXECUCOES'];
  }
  if (code.startsWith('REVISOES_')) {
    const isFree = code === 'REVISOES_MOTIVOS_GERENCIAR' || sees('REVISOES_VISUALIZAR_');
    return isFree ? [] : ['AO_MENOS_UM_STATUS_REVISOES'];
  }
  // The underscore ends the area's name: `LOCAIS_ANEXOS_GERENCIAR` falls under LOCAIS and needs
  // `LOCAIS_VISUALIZAR`, while `TIPOS_LOCAIS_` codes have an area of their own. Codes outside
  // these areas need nothing.
  const area = AREAS.find((prefix) => code.startsWith(`${prefix}_`));
  return area && !includesPermission(codes, `${area}_VISUALIZAR`) ? [`${area}_VISUALIZAR`] : [];
}

/** Permissions that are no longer offered can't be added, but profiles that have them may keep them. */
export function readPermissions(sent: unknown[], held: string[] = []): string[] {
  const codes = [...new Set(sent.map(String))];
  const unknown = codes.find((code) => !GRANTABLE_PERMISSIONS.includes(code) && !held.includes(code));
  if (unknown !== undefined)
    throw refusedValue(`A permissão ${unknown} não pode ser concedida.`, 'permissoes');
  // Going through the grantable list gives the issues a fixed order and leaves out codes that are
  // merely kept, so those are not checked for dependencies. They still count in `codes` when
  // another permission depends on them.
  const issues = GRANTABLE_PERMISSIONS.filter((code) => codes.includes(code)).flatMap(
    (permission): DependencyIssue[] => {
      const missing = findMissingDependencies(permission, codes);
      return missing.length > 0 ? [{ permission, missing }] : [];
    },
  );
  if (issues.length === 0) return codes;
  throw new Failure(
    422,
    'INVALID_PERMISSION_DEPENDENCIES',
    'Algumas permissões selecionadas dependem de outras permissões.',
    issues,
  );
}
