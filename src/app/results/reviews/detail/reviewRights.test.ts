import { expect, test } from 'vitest';
import type { SessionRecord } from '../../../../client/records/account';
import type { ReviewRecord } from '../../../../form/records/reviewRecords';
import { accessRightsOf } from '../../../core/session/access/access';
import { getReviewRights } from './reviewRights';

const ALL = ['REVISOES_FINALIZAR', 'REVISOES_REATRIBUIR'];

test.each([
  ['a reviewer', { permissoes: ALL }, 'EM_ANALISE', [true, true]],
  [
    'somebody who may only hand reviews on',
    { permissoes: ['REVISOES_REATRIBUIR'] },
    'PENDENTE',
    [false, true],
  ],
  ['whoever submitted it, with all rights', { id: 'worker', permissoes: ['*'] }, 'PENDENTE', [false, false]],
  ['the support', { permissoes: ['*'], papeis_globais: ['SUPORTE'] }, 'PENDENTE', [false, false]],
  ['a reviewer, once it is decided', { permissoes: ALL }, 'AJUSTE_SOLICITADO', [false, false]],
])('what %s may do', (_, user, status, [canDecide, canReassign]) => {
  const session = { user: { id: 'reviewer', papeis_globais: [], ...user } } as unknown as SessionRecord;
  const review = { status, submetedor_efetivo_usuario_id: 'worker' } as ReviewRecord;
  const isSubmitter = session.user.id === 'worker';
  expect(getReviewRights(review, accessRightsOf(session))).toEqual({ isSubmitter, canDecide, canReassign });
});
