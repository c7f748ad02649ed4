/*
 * Checks `getReviewRights` through the real `accessRightsOf`, so each case covers the way from a
 * session's permissions and global roles to the final rights.
 */
import { expect, test } from 'vitest';
import type { SessionRecord } from '../../../../client/records/account';
import type { ReviewRecord } from '../../../../form/records/reviewRecords';
import { accessRightsOf } from '../../../core/session/access/access';
import { getReviewRights } from './reviewRights';

const ALL = ['REVISOES_FINALIZAR', 'REVISOES_REATRIBUIR'];

// The last pair is `canDecide` and `canReassign`. The wildcard permission doesn't help the
// submitter or a support user, and a status that is no longer open takes both rights even from a
// reviewer with all permissions.
test.each([
  ['a reviewer', { permissoes: ALL }, 'EM_ANALISE', [true, true]],
  [
    'a user who may reassign reviews, but not decide them',
    { permissoes: ['REVISOES_REATRIBUIR'] },
    'PENDENTE',
    [false, true],
  ],
  ['a reviewer who may not reassign them', { permissoes: ['REVISOES_ALTERAR'] }, 'PENDENTE', [true, false]],
  ['not the worker who submitted it', { id: 'worker', permissoes: ['*'] }, 'PENDENTE', [false, false]],
  ['not a support user', { permissoes: ['*'], papeis_globais: ['SUPORTE'] }, 'PENDENTE', [false, false]],
  ['not a reviewer after the decision', { permissoes: ALL }, 'AJUSTE_SOLICITADO', [false, false]],
])('only permitted users can decide or reassign reviews: %s', (_, user, status, [canDecide, canReassign]) => {
  // `user` is spread last, so a case can replace the default id or roles; only the case with the
  // id `worker` becomes the submitter.
  const session = { user: { id: 'reviewer', papeis_globais: [], ...user } } as unknown as SessionRecord;
  const review = { status, submetedor_efetivo_usuario_id: 'worker' } as ReviewRecord;
  const isSubmitter = session.user.id === 'worker';
  expect(getReviewRights(review, accessRightsOf(session))).toEqual({ isSubmitter, canDecide, canReassign });
});
