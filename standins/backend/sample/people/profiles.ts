import type { Portal } from '../../data/backendData';
import { FULL_REACH, OFFERED_PERMISSIONS } from '../../data/permissionCodes';
import type { SampleRandom } from '../random';

const OWN_WORK = [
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

const areas = (...prefixes: string[]) =>
  OFFERED_PERMISSIONS.filter((code) => prefixes.some((prefix) => code.startsWith(prefix)));

const PROFILES = {
  admin: {
    nome: 'Administrador',
    descricao: 'Acesso a tudo neste Portal.',
    permissoes: [...OFFERED_PERMISSIONS, ...FULL_REACH],
  },
  field: {
    nome: 'Equipe de campo',
    descricao: 'Recebe, preenche e finaliza o próprio trabalho.',
    permissoes: OWN_WORK,
  },
  reviewer: {
    nome: 'Supervisão',
    descricao: 'Acompanha a equipe e revisa o que ela finaliza.',
    permissoes: [
      ...OWN_WORK,
      'DASHBOARD_VISUALIZAR',
      'EQUIPES_VISUALIZAR',
      ...areas('REVISOES_').filter((code) => code !== 'REVISOES_MOTIVOS_GERENCIAR'),
    ],
  },
  planner: {
    nome: 'Planejamento',
    descricao: 'Cadastra, prepara os formulários e distribui o trabalho.',
    permissoes: [
      'DASHBOARD_VISUALIZAR',
      'BI_VISUALIZAR',
      ...areas(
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
  reader: {
    nome: 'Consulta',
    descricao: 'Apenas consulta o cadastro.',
    permissoes: ['LOCAIS_VISUALIZAR'],
  },
};

export type ProfileKey = keyof typeof PROFILES;

export function addProfiles(portal: Portal, random: SampleRandom): Record<ProfileKey, string> {
  const ids = {} as Record<ProfileKey, string>;
  for (const key of Object.keys(PROFILES) as ProfileKey[]) {
    const id = random.id();
    ids[key] = id;
    portal.perfis.set(id, { id, ...PROFILES[key], ativo: true, protegido: key === 'admin' });
  }
  return ids;
}
