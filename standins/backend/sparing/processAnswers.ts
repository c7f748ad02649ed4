/*
 * Its map is empty and therefore adds nothing to `DESCRIBED_ANSWERS`.
 */
import type { DescribedAnswers } from './answers';

export const processAnswers: DescribedAnswers = {};
