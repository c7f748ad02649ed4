import { listOpenStatuses, REVIEW_STATUSES } from '../../../form/statuses';

const OPEN = listOpenStatuses(REVIEW_STATUSES).map(({ status }) => status);

/** Only an open review can be decided or assigned to another reviewer. */
export const isOpenReview = (status: string): boolean => OPEN.some((open) => open === status);
