/*
 * An empty map, which leaves `DESCRIBED_ANSWERS` as it is when spread.
 */
import type { DescribedAnswers } from './answers';

export const formAnswers: DescribedAnswers = {};
