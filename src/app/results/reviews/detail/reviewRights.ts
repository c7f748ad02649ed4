import { canWorkReviewQueue } from '../../../../form/access/reviewAccess';
import type { ReviewRecord } from '../../../../form/records/reviewRecords';
import type { Access } from '../../../core/session/access/access';
import { isOpenReview } from '../openReviews';

export interface ReviewRights {
  /** It is about this person's own work. */
  isSubmitter: boolean;
  /** Notes on single answers come with it. */
  decides: boolean;
  reassigns: boolean;
}

/** Nobody decides about what they have submitted themselves. */
export function reviewRights(review: ReviewRecord, access: Access): ReviewRights {
  const { session, canOperateExecutions, hasPermission } = access;
  const isSubmitter = session?.user.id === review.submetedor_efetivo_usuario_id;
  const mayAct = canOperateExecutions && !isSubmitter && isOpenReview(review.status);
  return {
    isSubmitter,
    decides: mayAct && canWorkReviewQueue(session?.user.permissoes),
    reassigns: mayAct && hasPermission('REVISOES_REATRIBUIR'),
  };
}
