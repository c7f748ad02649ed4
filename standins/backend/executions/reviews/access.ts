/**
 * Who may open and decide a review, and to whom it can be assigned. The permissions for each decision are checked in
 * `routes/executions/reviewDecisions.ts`.
 */
import { canWorkReviewQueue } from '../../../../src/form/access/reviewAccess';
import type { ReviewRecord } from '../../../../src/form/records/reviewRecords';
import { type Caller, mayEnterPortal, permissionsIn } from '../../access';
import type { BackendData, Portal } from '../../data/backendData';
import type { Execution } from '../../data/executions';
import type { Account } from '../../data/people';
import { conflict, forbidden, notFound } from '../../http/failures';
import { personRecord } from '../../targets/record';
import { listSuperiors } from '../hierarchy';
import { canOpenReview } from '../rights';

export type ReviewedExecution = Execution & { revisao: ReviewRecord };

/** Throws "not found" also if the user may not open the review. */
export function findReviewedExecution(
  data: BackendData,
  caller: Caller,
  reviewId: string,
): ReviewedExecution {
  const found = [...caller.portal.execucoes.values()].find(({ revisao }) => revisao?.id === reviewId);
  if (!found?.revisao || !canOpenReview(data, caller, found)) throw notFound();
  return found as ReviewedExecution;
}

/** Users can't decide about executions that they have finished themselves. */
export function findReviewToDecide(data: BackendData, caller: Caller, reviewId: string): ReviewedExecution {
  const execution = findReviewedExecution(data, caller, reviewId);
  if (execution.revisao.submetedor_efetivo_usuario_id === caller.account.id) {
    throw forbidden('Você não pode revisar o que você mesmo finalizou.');
  }
  return execution;
}

export function assertReviewUndecided({ revisao }: ReviewedExecution): void {
  if (revisao.status !== 'PENDENTE' && revisao.status !== 'EM_ANALISE') {
    throw conflict('Esta revisão já foi decidida.');
  }
}

/** All users who may decide the review, the worker's direct superior first. */
export function listPossibleReviewers(data: BackendData, portal: Portal, execution: ReviewedExecution) {
  const { record, revisao } = execution;
  const designated = data.accounts.get(record.usuario_id);
  const superior = designated && listSuperiors(data, portal, designated)[0];
  const mayDecide = (account: Account) => {
    if (account.papeis_globais.length > 0 || !mayEnterPortal(account, portal)) return false;
    const permissions = permissionsIn(account, portal);
    return (
      canWorkReviewQueue(permissions) && canOpenReview(data, { account, portal, permissions }, execution)
    );
  };
  return [...data.accounts.values()]
    .filter((account) => account.id !== revisao.submetedor_efetivo_usuario_id && mayDecide(account))
    .sort((a, b) => Number(b === superior) - Number(a === superior) || a.nome.localeCompare(b.nome, 'pt-BR'))
    .map((account) => ({
      id: account.id,
      nome: account.nome,
      identificacao_label: personRecord(portal, account).identificacao_label,
      tipo_movimentacao: account === superior ? ('ESCALONAMENTO' as const) : null,
    }));
}
