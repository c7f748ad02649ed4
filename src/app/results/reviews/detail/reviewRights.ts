import { canWorkReviewQueue } from '../../../../form/access/reviewAccess';
import type { ReviewRecord } from '../../../../form/records/reviewRecords';
import type { Access } from '../../../core/session/access/access';
import { isOpenReview } from '../openReviews';

export interface ReviewRights {
  /** Whether the user submitted the reviewed execution. */
  isSubmitter: boolean;
  /** Includes the right to write notes on answers. */
  canDecide: boolean;
  canReassign: boolean;
}

/** Users can't review executions that they submitted themselves. */
export function getReviewRights(review: ReviewRecord, access: Access): ReviewRights {
  const { session, canOperateExecutions, hasPermission } = access;
  const isSubmitter = session?.user.id === review.submetedor_efetivo_usuario_id;
  const mayAct = canOperateExecutions && !isSubmitter && isOpenReview(review.status);
  return {
    isSubmitter,
    canDecide: mayAct && canWorkReviewQueue(session?.user.permissoes),
    canReassign: mayAct && hasPermission('REVISOES_REATRIBUIR'),
  };
}
