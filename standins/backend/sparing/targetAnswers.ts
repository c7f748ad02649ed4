/*
 * Describes the answers about classifications, keyed by method and route pattern: a list when
 * reading, one record when saving.
 */
import { classification } from '../../../src/client/records/target';
import { list } from '../../../src/text/data/door';
import type { DescribedAnswers } from './answers';

export const targetAnswers: DescribedAnswers = {
  'GET /alvos/classificacoes': list(classification),
  'POST /alvos/classificacoes': classification,
  'PUT /alvos/classificacoes/:id': classification,
};
