/**
 * What keeps a user from being deactivated in a Portal: work, targets and settings that others must take over first.
 */
import type { ExecutionStatus } from '../../../../src/form/records/executionRecords';
import { type AccessRule, type Caller, either, holdsAny } from '../../access';
import type { BackendData, Portal } from '../../data/backendData';
import { readCount } from '../../http/lists';
import { isLastAdministrator, type Member } from '../members';
import { openWorkOf } from '../openWork';
import { designationsOf } from './designations';

const FIRST_REFERENCES = 5;

/** Who may see the details of each obstacle. Other callers learn only that there is one. */
const MAY_KNOW = {
  teams: holdsAny('EQUIPES_'),
  targets: holdsAny('LOCAIS_'),
  executions: holdsAny('EXECUCOES_'),
  reviews: holdsAny('REVISOES_'),
  forms: holdsAny('FORMULARIOS_'),
  processes: either(holdsAny('PROCESSOS_'), holdsAny('FORMULARIOS_')),
};

const findDependencies = (portal: Portal, member: Member) => ({
  ...openWorkOf(portal, member),
  ...designationsOf(portal, member.account.id),
});

const holdsBack = (found: ReturnType<typeof findDependencies>) =>
  Object.values(found).some(({ length }) => length > 0);

export const hasDependencies = (portal: Portal, member: Member) =>
  holdsBack(findDependencies(portal, member));

export function inactivationReport(data: BackendData, caller: Caller, member: Member) {
  const found = findDependencies(caller.portal, member);
  let hasRestricted = false;
  const dependency = (mayKnow: AccessRule, { length: quantidade }: unknown[]) => {
    const bloqueadora = quantidade > 0;
    if (mayKnow(caller)) return { bloqueadora, quantidade };
    hasRestricted ||= bloqueadora;
    return { bloqueadora, detalhes_restritos: true };
  };
  const referring = <Reference>(mayKnow: AccessRule, references: Reference[]) => {
    const shown = mayKnow(caller) ? references : [];
    return {
      ...dependency(mayKnow, references),
      referencias: shown.slice(0, FIRST_REFERENCES),
      referencias_restantes: Math.max(0, shown.length - FIRST_REFERENCES),
    };
  };
  const executionsIn = (status: ExecutionStatus) =>
    dependency(
      MAY_KNOW.executions,
      found.executions.filter(({ record }) => record.status === status),
    );
  const dependencias = {
    estrutura: dependency(MAY_KNOW.teams, found.teams),
    alvos: dependency(MAY_KNOW.targets, found.targets),
    execucoes: {
      ...dependency(MAY_KNOW.executions, found.executions),
      por_estado: {
        PENDENTE: executionsIn('PENDENTE'),
        EM_ANDAMENTO: executionsIn('EM_ANDAMENTO'),
        CORRECAO_SOLICITADA: executionsIn('CORRECAO_SOLICITADA'),
      },
      revisor: dependency(MAY_KNOW.reviews, found.reviews),
      aguardando_revisao_como_executor: dependency(MAY_KNOW.reviews, found.inReview),
    },
    automacoes_formularios: {
      ...referring(MAY_KNOW.forms, found.automations),
      // this backend runs automations at once, so none is ever in progress
      disparos_operacionais: 0,
      somente_regularizacao_manual: false,
    },
    processos_planejados: {
      ...referring(MAY_KNOW.processes, found.processes),
      tratamento_administrativo_pendente: false,
    },
  };
  return {
    pode_inativar: !holdsBack(found) && !isLastAdministrator(data, caller.portal, [member.account]),
    pendencias_restritas: hasRestricted,
    dependencias,
  };
}

/** Returns a page of the references, of which the report has only the first 5. */
export function referencePage(caller: Caller, { account }: Member, query: Partial<Record<string, string>>) {
  const origem = query.referencias_origem;
  if (origem !== 'AUTOMACOES_FORMULARIOS' && origem !== 'PROCESSOS_AUTOMATIZADOS') return undefined;
  const { automations, processes } = designationsOf(caller.portal, account.id);
  const [mayKnow, references] =
    origem === 'AUTOMACOES_FORMULARIOS' ? [MAY_KNOW.forms, automations] : [MAY_KNOW.processes, processes];
  const offset =
    Number(query.referencias_offset ?? 0) && readCount(query.referencias_offset, 'referencias_offset');
  const end = offset + readCount(query.referencias_limite ?? '25', 'referencias_limite');
  const isRestricted = !mayKnow(caller);
  return {
    origem,
    offset,
    referencias: isRestricted ? [] : references.slice(offset, end),
    tem_mais: !isRestricted && end < references.length,
    detalhes_restritos: isRestricted,
  };
}
