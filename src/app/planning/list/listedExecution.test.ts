/*
 * Checks that listedExecution settles on one target id and one form id when several names are
 * sent, for instance `local_id` before `target_id`.
 */
import { expect, it } from 'vitest';
import { listedExecution } from './listedExecution';

type Sent = Parameters<typeof listedExecution>[0];

it.each([
  [{ alvo_id: 'a1', local_id: 'l1', formulario_id: 'f1', form_id: 'x1' }, 'a1', 'f1'],
  [{ local_id: 'l1', target_id: 't1', formulario_modelo_id: 'm1', form_id: 'x1' }, 'l1', 'm1'],
  [{ target_id: 't1', form_id: 'x1' }, 't1', 'x1'],
])('knows the target and the form of %j', (sent, alvo_id, formulario_id) => {
  expect(listedExecution(sent as Sent)).toMatchObject({ alvo_id, formulario_id });
});
