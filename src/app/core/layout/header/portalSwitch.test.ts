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

test.each([
  ['not known yet', undefined, false],
  ['only the present one', [portal('a')], false],
  ['another one', [portal('a'), portal('b')], true],
  ['another one without a name', [portal('a'), portal('b', ' ')], false],
  ['only others', [portal('b'), portal('c')], false],
])('Portals that a person may enter: %s', (_, portals, canSwitch) => {
  expect(portalSwitchState(session, portals)).toMatchObject({ canSwitch, currentPortal: portal('a') });
});

test('the name of a Portal that the person has left isn’t shown as the present one', () => {
  expect(portalSwitchState({ ...session, portal: portal('b') }, undefined).currentPortal).toBeNull();
});
