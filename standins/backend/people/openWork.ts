/** What a user still has to do or is responsible for in a Portal, and others would have to take over. */
import { isOpenExecutionStatus } from '../../../src/form/access/executionAccess';
import type { Portal } from '../data/backendData';
import type { Account } from '../data/people';
import { currentResponsibleLinks } from '../data/targets';
import type { Member } from './members';

export function findOpenWork(portal: Portal, { account, link }: Member) {
  const executions = [...portal.execucoes.values()];
  const own = executions.filter(({ record }) => record.usuario_id === account.id);
  return {
    teams: link.equipes.flatMap(({ equipe_id }) => portal.equipes.get(equipe_id) ?? []),
    targets: activeTargetsOf(portal, account),
    executions: own.filter(({ record }) => isOpenExecutionStatus(record.status)),
    /** Executions under review: a requested correction would go back to this user. */
    inReview: own.filter(({ record }) => record.status === 'AGUARDANDO_REVISAO'),
    /** Open reviews that this user has to decide. */
    reviews: executions.filter(
      ({ revisao }) =>
        revisao?.revisor_usuario_id === account.id &&
        (revisao.status === 'PENDENTE' || revisao.status === 'EM_ANALISE'),
    ),
  };
}

export const activeTargetsOf = ({ alvos }: Portal, { id }: Account) =>
  [...alvos.values()].filter(
    (target) => target.ativo && currentResponsibleLinks(target).some(({ usuario_id }) => usuario_id === id),
  );
