import { listOpenStatuses, REVIEW_STATUSES } from '../../../form/statuses';

const OPEN_STATUSES = listOpenStatuses(REVIEW_STATUSES).map(({ status }) => status);

/** Only an open review can be decided or assigned to another reviewer. */
export const isOpenReview = (status: string): boolean => OPEN_STATUSES.some((open) => open === status);
