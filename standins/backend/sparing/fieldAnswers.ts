/*
 * Contributes no route to `DESCRIBED_ANSWERS`, because its map is empty.
 */
import type { DescribedAnswers } from './answers';

export const fieldAnswers: DescribedAnswers = {};
