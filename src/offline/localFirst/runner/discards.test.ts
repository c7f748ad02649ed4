/*
 * Runs a discard through the real coordinator against a phone held in memory. An execution is
 * prepared in the store, gets one photo, one signature and one file, and is marked as cancelled
 * before it is discarded. The phone's disk is then compared with its state before.
 */
import { expect, test } from 'vitest';
import { MemoryPhone } from '../../../../standins/phone/memory/memoryPhone';
import { planExecutionPreparation } from '../store/preparing/preparationPlan';
import { bindingOf, buildDelivery, identity, openPhone, sampleQuestions, uuid } from '../testWork';
import { createLocalFirstRunnerCoordinator } from './coordinator';
import type { LocalFirstDeps } from './localWork';

test('discarding a cancelled execution deletes its photos, signatures and files from the phone', async () => {
  const phone = new MemoryPhone();
  const { store, vaultSession } = await openPhone(phone);
  // With `supported` false, the discard would return early and delete nothing.
  const deps: Partial<LocalFirstDeps> = {
    supported: () => true,
    connected: () => false,
    vaultSession: () => vaultSession,
    changed() {},
    phone,
  };
  const { media, preparation, discards, reading } = createLocalFirstRunnerCoordinator(deps as LocalFirstDeps);
  const id = uuid(100);
  await store.prepare(
    id,
    await planExecutionPreparation({ ...identity, ...(await bindingOf(id)) }, await buildDelivery({ id })),
  );
  const bytes = new Uint8Array([1, 2, 3]);
  // Only the photo has a camera original, so its name comes from `takePhoto`.
  for (const [question, mediaType, name, mime] of [
    [sampleQuestions.photo, 'FOTO', phone.takePhoto(bytes), 'image/jpeg'],
    [sampleQuestions.signature, 'ASSINATURA', 'assinatura.png', 'image/png'],
    [sampleQuestions.file, 'ARQUIVO', 'plano.pdf', 'application/pdf'],
  ] as const) {
    await media.saveMediaAttachment(identity, id, { questionId: question.id, mediaType, name, mime, bytes });
  }
  await preparation.markPackageConflict(identity, id, 'LOCALFIRST_EXECUTION_CANCELLED');
  expect(phone.disk.media.size).toBe(3);

  await discards.discardConfirmedCancelled(identity, id);
  // The discard swallows errors of its media cleanup, so only the disk shows whether it finished.
  expect(phone.disk.media.size).toBe(0);
  expect(phone.disk.captures.size).toBe(0);
  expect(await reading.pendingWorkCount(identity)).toBe(0);
});
