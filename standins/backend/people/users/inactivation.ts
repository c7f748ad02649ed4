/**
 * What keeps a user from being deactivated in a Portal: work, targets and settings that others must take over first.
 */
import type { ExecutionStatus } from '../../../../src/form/records/executionRecords';
import { type AccessRule, type Caller, either, hasPermissionFor } from '../../access';
import type { BackendData, Portal } from '../../data/backendData';
import { readPositiveInteger } from '../../http/lists';
import { losesLastAdministrator, type Member } from '../members';
import { findOpenWork } from '../openWork';
import { findAssigningAutomations } from './assigningAutomations';

const FIRST_REFERENCES = 5;

/** Who may see the details of each obstacle. Other callers learn only that there is one. */
const MAY_SEE_DETAILS = {
  teams: hasPermissionFor('EQUIPES_'),
  targets: hasPermissionFor('LOCAIS_'),
  executions: hasPermissionFor('EXECUCOES_'),
  reviews: hasPermissionFor('REVISOES_'),
  forms: hasPermissionFor('FORMULARIOS_'),
  processes: either(hasPermissionFor('PROCESSOS_'), hasPermissionFor('FORMULARIOS_')),
};

/**
 * Each value must be a list, because `hasObstacles` looks at the length of every one. A kind of
 * obstacle added here therefore blocks deactivation at once, but the report has to name it
 * separately.
 */
const findObstacles = (portal: Portal, member: Member) => ({
  ...findOpenWork(portal, member),
  ...findAssigningAutomations(portal, member.account.id),
});

const hasObstacles = (found: ReturnType<typeof findObstacles>) =>
  Object.values(found).some(({ length }) => length > 0);

/**
 * Ignores what the caller may see, so that hidden obstacles block a deactivation just as visible
 * ones do.
 */
export const hasInactivationObstacles = (portal: Portal, member: Member) =>
  hasObstacles(findObstacles(portal, member));

export function inactivationReport(data: BackendData, caller: Caller, member: Member) {
  const found = findObstacles(caller.portal, member);
  // Set as a side effect of the `dependency` calls, so it must be read only after `dependencias`
  // has been built.
  let hasRestricted = false;
  // Three items give a count of 3 to a caller who may see details, and only `bloqueadora: true`
  // with a restriction mark to others. A hidden dependency without items does not count as a
  // restricted obstacle.
  const dependency = (maySeeDetails: AccessRule, { length: quantidade }: unknown[]) => {
    const bloqueadora = quantidade > 0;
    if (maySeeDetails(caller)) return { bloqueadora, quantidade };
    hasRestricted ||= bloqueadora;
    return { bloqueadora, detalhes_restritos: true };
  };
  // The count and the blocking flag use the full list, the references only what the caller may
  // know. Of 7 references, 5 are listed and 2 remain; a restricted caller gets none and a
  // remainder of 0, so the number stays hidden.
  const referring = <Reference>(mayKnow: AccessRule, references: Reference[]) => {
    const shown = mayKnow(caller) ? references : [];
    return {
      ...dependency(mayKnow, references),
      referencias: shown.slice(0, FIRST_REFERENCES),
      referencias_restantes: Math.max(0, shown.length - FIRST_REFERENCES),
    };
  };
  // Uses the same permission as the total of executions, so the breakdown by status cannot reveal
  // a number that the total holds back.
  const executionsIn = (status: ExecutionStatus) =>
    dependency(
      MAY_SEE_DETAILS.executions,
      found.executions.filter(({ record }) => record.status === status),
    );
  const dependencias = {
    estrutura: dependency(MAY_SEE_DETAILS.teams, found.teams),
    alvos: dependency(MAY_SEE_DETAILS.targets, found.targets),
    execucoes: {
      ...dependency(MAY_SEE_DETAILS.executions, found.executions),
      por_estado: {
        PENDENTE: executionsIn('PENDENTE'),
        EM_ANDAMENTO: executionsIn('EM_ANDAMENTO'),
        CORRECAO_SOLICITADA: executionsIn('CORRECAO_SOLICITADA'),
      },
      revisor: dependency(MAY_SEE_DETAILS.reviews, found.reviews),
      aguardando_revisao_como_executor: dependency(MAY_SEE_DETAILS.reviews, found.inReview),
    },
    automacoes_formularios: {
      ...referring(MAY_SEE_DETAILS.forms, found.automations),
      // this backend runs automations at once, so none is ever in progress
      disparos_operacionais: 0,
      somente_regularizacao_manual: false,
    },
    processos_planejados: {
      ...referring(MAY_SEE_DETAILS.processes, found.processes),
      tratamento_administrativo_pendente: false,
    },
  };
  // Being the last administrator also forbids deactivation, but it is not among the dependencies.
  // The answer can therefore be no while none of them blocks.
  return {
    pode_inativar: !hasObstacles(found) && !losesLastAdministrator(data, caller.portal, [member.account]),
    pendencias_restritas: hasRestricted,
    dependencias,
  };
}

/** Returns a page of the references, of which the report has only the first 5. */
export function furtherReferences(
  caller: Caller,
  { account }: Member,
  query: Partial<Record<string, string>>,
) {
  const origem = query.referencias_origem;
  // Any other origin gives undefined rather than an empty page, so the caller can tell that no
  // references were asked for.
  if (origem !== 'AUTOMACOES_FORMULARIOS' && origem !== 'PROCESSOS_AUTOMATIZADOS') return undefined;
  const { automations, processes } = findAssigningAutomations(caller.portal, account.id);
  const [mayKnow, references] =
    origem === 'AUTOMACOES_FORMULARIOS'
      ? [MAY_SEE_DETAILS.forms, automations]
      : [MAY_SEE_DETAILS.processes, processes];
  // Zero is a valid offset but not a positive integer, so `&&` stops at 0 before the stricter
  // reader is called.
  const offset =
    Number(query.referencias_offset ?? 0) &&
    readPositiveInteger(query.referencias_offset, 'referencias_offset');
  // `end` is exclusive. Offset 5 with the default limit of 25 gives 30: with 31 references there
  // are more to come, with 30 there are none.
  const end = offset + readPositiveInteger(query.referencias_limite ?? '25', 'referencias_limite');
  // A restricted caller gets an empty page without a hint of more, and the flag tells it apart
  // from a page that is really empty.
  const isRestricted = !mayKnow(caller);
  return {
    origem,
    offset,
    referencias: isRestricted ? [] : references.slice(offset, end),
    tem_mais: !isRestricted && end < references.length,
    detalhes_restritos: isRestricted,
  };
}
