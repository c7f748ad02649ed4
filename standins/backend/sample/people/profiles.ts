/*
 * Defines the access profiles that each sample Portal starts with, and stores them in a Portal
 * under repeatable ids. The permission lists are put together once, when the module loads, partly
 * by filtering the grantable codes by prefix. addProfiles then gives the Portal its own copies and
 * returns the ids by key, which is how memberships in the roster, naming only a key, become ids in
 * the links of accounts.
 */
import type { Portal } from '../../data/backendData';
import { GRANTABLE_PERMISSIONS } from '../../data/permissionCodes';
import { ADMINISTRATOR_PROFILE } from '../../people/platform/emptyPortal';
import { SampleRandom } from '../random';

/**
 * Shared by `field` and `reviewer`, so a change here affects both.
 */
const WORKER_PERMISSIONS = [
  'ATIVIDADES_VISUALIZAR',
  'SYNC_EXECUTAR',
  'LOCAIS_VISUALIZAR',
  'EXECUCOES_VISUALIZAR_PENDENTES',
  'EXECUCOES_VISUALIZAR_EM_ANDAMENTO',
  'EXECUCOES_VISUALIZAR_AGUARDANDO_REVISAO',
  'EXECUCOES_VISUALIZAR_CORRECAO_SOLICITADA',
  'EXECUCOES_VISUALIZAR_FINALIZADAS',
  'EXECUCOES_CRIAR_INDIVIDUAL',
  'EXECUCOES_INICIAR',
  'EXECUCOES_RESPONDER',
  'EXECUCOES_FINALIZAR',
  'MIDIAS_VISUALIZAR',
];

/**
 * Picks from the grantable codes only, so a new code with a matching prefix joins the profile
 * without a change here.
 */
const permissionsStartingWith = (...prefixes: string[]) =>
  GRANTABLE_PERMISSIONS.filter((code) => prefixes.some((prefix) => code.startsWith(prefix)));

/**
 * The planner may see and distribute work but not do it: codes ending in `_INICIAR`, `_RESPONDER`
 * or `_FINALIZAR` are filtered out, so `EXECUCOES_INICIAR` is missing there. A planner who also
 * fills forms needs `field` in addition.
 */
const PROFILES = {
  admin: ADMINISTRATOR_PROFILE,
  field: {
    nome: 'Equipe de campo',
    descricao: 'Recebe, preenche e finaliza o próprio trabalho.',
    permissoes: WORKER_PERMISSIONS,
  },
  reviewer: {
    nome: 'Supervisão',
    descricao: 'Acompanha a equipe e revisa o que ela finaliza.',
    permissoes: [
      ...WORKER_PERMISSIONS,
      'DASHBOARD_VISUALIZAR',
      'EQUIPES_VISUALIZAR',
      ...permissionsStartingWith('REVISOES_').filter((code) => code !== 'REVISOES_MOTIVOS_GERENCIAR'),
    ],
  },
  planner: {
    nome: 'Planejamento',
    descricao: 'Cadastra, prepara os formulários e distribui o trabalho.',
    permissoes: [
      'DASHBOARD_VISUALIZAR',
      'BI_VISUALIZAR',
      ...permissionsStartingWith(
        'LOCAIS_',
        'ALVOS_',
        'TIPOS_LOCAIS_',
        'FORMULARIOS_',
        'PROCESSOS_',
        'MIDIAS_',
        'EXECUCOES_',
      ).filter((code) => !/_(INICIAR|RESPONDER|FINALIZAR)$/.test(code)),
    ],
  },
  people: {
    nome: 'Gestão de pessoas',
    descricao: 'Contrata, organiza as equipes e distribui os perfis de acesso.',
    permissoes: permissionsStartingWith('EQUIPES_', 'USUARIOS_', 'PERFIS_'),
  },
  reader: {
    nome: 'Consulta',
    descricao: 'Apenas consulta o cadastro.',
    permissoes: ['LOCAIS_VISUALIZAR'],
  },
};

export type ProfileKey = keyof typeof PROFILES;

/**
 * Changes the given Portal, and returns the id of each profile by its key.
 */
export function addProfiles(portal: Portal): Record<ProfileKey, string> {
  // The name of the Portal is the seed, so the two Portals get different ids, and renaming one
  // changes the ids of its profiles.
  const random = new SampleRandom(`profiles of ${portal.nome}`);
  const ids = {} as Record<ProfileKey, string>;
  // Ids are drawn in the order of the keys, so a profile added at the end leaves the ids of the
  // others as they are.
  for (const key of Object.keys(PROFILES) as ProfileKey[]) {
    const id = random.id();
    ids[key] = id;
    const profile = PROFILES[key];
    // copied, as each Portal can change its own profiles
    const permissoes = [...profile.permissoes];
    // `permissoes` has to follow the spread, or the shared list would replace the copy. Only the
    // administrator profile is marked as protected.
    portal.perfis.set(id, { id, ...profile, permissoes, ativo: true, protegido: key === 'admin' });
  }
  return ids;
}
