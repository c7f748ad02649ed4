/*
 * Runs decideMediaRemoval over small variations of two base requests, one for a photo kept on the
 * phone and one for a photo on the server, and checks each outcome.
 */
import { expect, test } from 'vitest';
import { decideMediaRemoval } from './removalDecision';

/**
 * Passes every check on the way to LOCAL_REMOVE, so a row that changes one field shows the effect
 * of that field alone.
 */
const onPhone = {
  mediaId: 'photo',
  isLocalCustody: true,
  localFirst: true,
  editable: true,
  canRespond: true,
  hasOfflineIdentity: true,
  offline: true,
  localFirstState: 'EM_PREENCHIMENTO_LOCAL',
  localTargetExists: true,
  localTargetStaged: false,
} as const;
const onServer = { ...onPhone, isLocalCustody: false, localFirst: false };

test.each([
  ['a photo of the phone, without a connection', onPhone, 'LOCAL_REMOVE'],
  [
    'one that the server has taken already',
    { ...onPhone, localTargetStaged: true },
    'SYNCED_MEDIA_REMOVAL_REQUIRES_ONLINE',
  ],
  [
    'one of a finished execution',
    { ...onPhone, localFirstState: 'SINCRONIZANDO' },
    'MEDIA_REMOVAL_NOT_EDITABLE',
  ],
  ['one that is gone', { ...onPhone, localTargetExists: false }, 'LOCAL_MEDIA_NOT_FOUND'],
  ['a photo of the server, without a connection', onServer, 'SYNCED_MEDIA_REMOVAL_REQUIRES_ONLINE'],
  ['a photo of the server', { ...onServer, offline: false }, 'SERVER_REMOVE'],
  ['a photo, by a reader', { ...onServer, offline: false, canRespond: false }, 'MEDIA_REMOVAL_NOT_EDITABLE'],
] as const)('removing %s', (_, request, outcome) => {
  const decision = decideMediaRemoval(request);
  // A denial is compared by its code, so its wording may change freely.
  expect(decision.kind === 'DENY' ? decision.code : decision.kind).toBe(outcome);
});
