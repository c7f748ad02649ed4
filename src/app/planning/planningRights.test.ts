/*
 * Runs a support user's session through the access rights and the planning rights, to show that
 * the global role outweighs a wildcard permission.
 */
import { expect, test } from 'vitest';
import { sampleSession } from '../../client/testBrowser';
import { accessRightsOf } from '../core/session/access/access';
import { getPlanningRights } from './planningRights';

test('support users may only view, import and export executions, even with the permission “*”', () => {
  const { user } = sampleSession();
  const support = sampleSession({ user: { ...user, permissoes: ['*'], papeis_globais: ['SUPORTE'] } });
  // `filling` is an object, hence truthy, and would count as an allowed right; its own rights are
  // checked separately.
  const { filling, ...planning } = getPlanningRights(accessRightsOf(support));
  const namesOfAllowed = (rights: object) =>
    Object.entries(rights).flatMap(([name, isAllowed]) => (isAllowed ? name : []));
  expect(namesOfAllowed(planning)).toEqual(['seesTargets', 'seesForms', 'imports', 'exports']);
  expect(namesOfAllowed(filling)).toEqual([]);
});
