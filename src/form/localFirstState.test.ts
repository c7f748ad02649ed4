import { expect, test } from 'vitest';
import { type LocalFirstState, localFirstQueueStateLabel, localFirstReadOnlyNotice } from './localFirstState';

test.each<[LocalFirstState, string | null, string, RegExp | null]>([
  ['EM_PREENCHIMENTO_LOCAL', null, 'Aguardando envio', null],
  ['AGUARDANDO_SINCRONIZACAO', null, 'Aguardando envio', /aguardando envio/],
  ['SINCRONIZANDO', 'LOCALFIRST_EXECUTION_CANCELLED', 'Enviando', /^Execução cancelada no servidor/],
  [
    'CONFLITO',
    'LOCALFIRST_EXECUTION_REMOVED',
    'Excluída no servidor · dados preservados',
    /precisa ser verificado/,
  ],
  ['CONFLITO', 'WORK_PACKAGE_LOCAL_CONFLICT', 'Envio bloqueado', /precisa ser verificado/],
  [
    'ERRO_RECUPERAVEL',
    'WORK_PACKAGE_ASSIGNMENT_REMOVED',
    'Falha no envio · dados preservados',
    /^A atribuição/,
  ],
])('%s with the code %s', (state, conflictCode, label, notice) => {
  expect(localFirstQueueStateLabel(state, conflictCode)).toBe(label);
  if (notice) expect(localFirstReadOnlyNotice(state, conflictCode)).toMatch(notice);
  else expect(localFirstReadOnlyNotice(state, conflictCode)).toBeNull();
});
