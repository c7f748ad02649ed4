/*
 * Gives `DESCRIBED_ANSWERS` no entries, since no route is described here.
 */
import type { DescribedAnswers } from './answers';

export const resultAnswers: DescribedAnswers = {};
