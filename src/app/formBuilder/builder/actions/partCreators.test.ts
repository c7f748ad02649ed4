/*
 * Checks that one attempt to create a section never spans two sessions, and that the next attempt
 * continues where it stopped.
 */
import type { AxiosResponse } from 'axios';
import { beforeEach, expect, test, vi } from 'vitest';
import { ApiClient } from '../../../../client/apiClient';
import { SessionStore } from '../../../../client/session/sessionStore';
import { sampleSession, stubBrowser } from '../../../../client/testBrowser';
import type { FormBuilderData } from '../../../../form/authoring/structure';
import type { NewSection } from './newParts';
import { prepareSectionCreation } from './partCreators';

beforeEach(stubBrowser);

const form = { form: { id: 'form' }, sections: [] } as unknown as FormBuilderData;
const withQuestion = { values: {}, questions: [{ values: {}, options: [] }] } as unknown as NewSection;

test('stops creating a section if another session begins before all its questions are created', async () => {
  const signIn = (session_id: string) => SessionStore.set(sampleSession({ session_id }));
  const made = { data: { data: { id: 'made' } } } as AxiosResponse;
  const post = vi.spyOn(ApiClient, 'post').mockResolvedValue(made);
  // The session in which the creator is prepared doesn't matter: the attempt below runs in the
  // second one.
  signIn('first');
  const createSection = prepareSectionCreation(() => withQuestion);
  signIn('second');
  // The session changes during the request for the section, so the question's request is never
  // sent.
  post.mockImplementationOnce(async () => {
    signIn('third');
    return made;
  });
  await expect(createSection(form)).rejects.toThrow('Você saiu do Portal');
  expect(post).toHaveBeenCalledOnce();
  // The retry runs wholly in the third session. It reuses the section's id and sends only the
  // question, which makes two requests in all.
  await expect(createSection(form)).resolves.toBe('made');
  expect(post).toHaveBeenCalledTimes(2);
});
