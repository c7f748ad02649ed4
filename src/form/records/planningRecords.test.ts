/*
 * Checks which scope `scopeOffer` picks at first and which ones it keeps as allowed.
 */
import { expect, it } from 'vitest';
import { parse } from '../../text/data/schema';
import { scopeOffer } from './planningRecords';

// TODAS isn't allowed in the first case, so the first allowed scope, EQUIPE, opens the list.
it.each([
  [
    { recommended: 'TODAS', allowed: ['EQUIPE', 'PROPRIAS'] },
    { initial: 'EQUIPE', allowed: ['EQUIPE', 'PROPRIAS'] },
  ],
  [
    { recommended: 'EQUIPE', allowed: ['PROPRIAS', 'EQUIPE', 'MUNDO'] },
    { initial: 'EQUIPE', allowed: ['PROPRIAS', 'EQUIPE'] },
  ],
  [{ recommended: 'TODAS' }, { initial: 'PROPRIAS', allowed: ['PROPRIAS'] }],
])('a list opens with the recommended scope (own, team, all) only if allowed: %j', (sent, offer) => {
  expect(parse(scopeOffer, sent)).toEqual(offer);
});
