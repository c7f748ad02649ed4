/*
 * Holds no descriptions, so it adds no route to `DESCRIBED_ANSWERS`.
 */
import type { DescribedAnswers } from './answers';

export const accountAnswers: DescribedAnswers = {};
