/*
 * Checks the labels of the send queue. An error code can change the label just in the state
 * CONFLITO; the rows that pair a code with another state show that it is ignored there.
 */
import { expect, test } from 'vitest';
import { type LocalFirstState, localFirstQueueStateLabel } from './localFirstState';

test.each<[LocalFirstState, string | null, string]>([
  ['AGUARDANDO_SINCRONIZACAO', null, 'Aguardando envio'],
  ['SINCRONIZANDO', 'LOCALFIRST_EXECUTION_CANCELLED', 'Enviando'],
  ['CONFLITO', 'LOCALFIRST_EXECUTION_REMOVED', 'Excluída no servidor · dados preservados'],
  ['CONFLITO', 'WORK_PACKAGE_LOCAL_CONFLICT', 'Envio bloqueado'],
  ['ERRO_RECUPERAVEL', 'WORK_PACKAGE_ASSIGNMENT_REMOVED', 'Falha no envio · dados preservados'],
])('the send queue shows the state %s with the error code %s as “%s”', (state, conflictCode, label) => {
  expect(localFirstQueueStateLabel(state, conflictCode)).toBe(label);
});
