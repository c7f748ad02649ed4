/*
 * Has no described routes to merge into `DESCRIBED_ANSWERS`.
 */
import type { DescribedAnswers } from './answers';

export const planningAnswers: DescribedAnswers = {};
