/*
 * Describes no route; spreading it into `DESCRIBED_ANSWERS` changes nothing there.
 */
import type { DescribedAnswers } from './answers';

export const governanceAnswers: DescribedAnswers = {};
