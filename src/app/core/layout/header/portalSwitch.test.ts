/*
 * Checks `portalSwitchState` against a session whose user and Portal are both 'a'. The table
 * varies only the list of Portals and expects the name of 'a' to show in each case.
 */
import { expect, test } from 'vitest';
import { sampleSession } from '../../../../client/testBrowser';
import { portalSwitchState } from './portalSwitch';

const portal = (empresa_id: string, nome = `Portal ${empresa_id}`) => ({
  empresa_id,
  nome,
  cnpj: '',
  principal: false,
  atual: false,
});
const session = sampleSession({ user: { ...sampleSession().user, empresa_id: 'a' }, portal: portal('a') });

// Named 'a' and 'b' give two options. The blank name ' ' is filtered out, which leaves one, while
// 'b' and 'c' are two options without the current 'a'.
test.each([
  ['their Portals aren’t loaded yet', undefined, false],
  ['they may only enter the current Portal', [portal('a')], false],
  ['they may enter another Portal', [portal('a'), portal('b')], true],
  ['the other Portal has no name', [portal('a'), portal('b', ' ')], false],
  ['only other Portals are listed', [portal('b'), portal('c')], false],
])('whether users can switch to another Portal if %s (expected: $2)', (_, portals, canSwitch) => {
  expect(portalSwitchState(session, portals)).toMatchObject({ canSwitch, currentPortal: portal('a') });
});

test('shows no Portal name in the header if the session names another Portal than the current one', () => {
  expect(portalSwitchState({ ...session, portal: portal('b') }, undefined).currentPortal).toBeNull();
});
