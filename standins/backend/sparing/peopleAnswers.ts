/*
 * Supplies an empty map, so `DESCRIBED_ANSWERS` gets no routes from here.
 */
import type { DescribedAnswers } from './answers';

export const peopleAnswers: DescribedAnswers = {};
