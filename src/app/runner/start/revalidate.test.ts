import { expect, test, vi } from 'vitest';
import { form, question, section } from '../../../form/testForm';
import { testRunner } from '../testRunner';

test('an answer that was held back for want of a position is saved once it can be had', async () => {
  const sections = [section('s', [question('who')])];
  const { formulario, ...snapshot } = form(...sections);
  const { runner, server, device, type } = testRunner(sections, {
    status: 'PENDENTE',
    formulario_snapshot: {
      ...snapshot,
      formulario: { ...formulario, geolocalizacao_modo: 'EXIGE_INICIO_E_FINALIZACAO' },
    },
  });
  device.state = { isSwitchedOn: true, isPermitted: false };
  device.userAllows = false;
  type('who', 'Ana');
  await runner.saving.save('who');
  expect(server.texts()).toEqual({});
  expect(runner.store.read().positions.block).toMatchObject({ reason: 'PERMISSION_DENIED' });

  device.userAllows = true;
  expect(await runner.revalidatePosition()).toBe(true);
  await vi.waitFor(() => expect(server.texts()).toEqual({ who: 'Ana' }));
});
