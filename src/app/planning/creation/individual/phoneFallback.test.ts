/*
 * Checks when the phone may stand in for the server, for creating an execution and for loading
 * lists. The deciding point is whether a response came: a lost connection leads to the phone,
 * whereas an error status is passed on unchanged.
 */
import { QueryClient } from '@tanstack/react-query';
import { AxiosError, type AxiosResponse, CanceledError } from 'axios';
import { describe, expect, it, vi } from 'vitest';
import { createOnServerOrPhone, loadFromServerOrPhone } from './phoneFallback';

const response = (status: number) => ({ status, data: {} }) as AxiosResponse;
/**
 * Has no response, unlike the two errors below, which carry one as the fifth argument.
 */
const lost = new AxiosError('Network Error', AxiosError.ERR_NETWORK);
const refused = new AxiosError('422', undefined, undefined, undefined, response(422));
const broken = new AxiosError('503', undefined, undefined, undefined, response(503));
/**
 * Has no response either, yet must not lead to the phone, as the request was cancelled rather than
 * lost.
 */
const replaced = new CanceledError('another session');
/**
 * Returns a function, so the rejected promise arises only when the code under test calls it.
 */
const failWith = (failure: Error) => () => Promise.reject(failure);

describe('creating an execution', () => {
  it.each([
    ['success', async () => {}, 'server'],
    ['no response', failWith(lost), 'phone'],
    ['status 422', failWith(refused), refused],
    ['status 503', failWith(broken), broken],
    ['the session has ended', failWith(replaced), replaced],
  ])('stores a new execution on the phone only if no response comes: %s', async (_what, send, outcome) => {
    const create = vi.fn(async () => {});
    const creation = createOnServerOrPhone({ send, phone: { isOffline: false, create } });
    // Turning a rejection into a value lets one assertion cover both outcomes, and `toBe` demands
    // the very same error object.
    expect(await creation.catch((failure) => failure)).toBe(outcome);
    expect(create).toHaveBeenCalledTimes(outcome === 'phone' ? 1 : 0);
  });

  it('offline, stores a new execution on the phone without a request, but fails in a browser', async () => {
    const send = vi.fn(failWith(lost));
    const phone = { isOffline: true, create: async () => {} };
    expect(await createOnServerOrPhone({ send, phone })).toBe('phone');
    expect(send).not.toHaveBeenCalled();
    // Without a phone copy the request is attempted even offline, so its own error comes out. This
    // has to follow the check that `send` wasn't called.
    await expect(createOnServerOrPhone({ send, phone: null })).rejects.toBe(lost);
  });
});

describe('the options for a new execution', () => {
  const tellNew = async () => ['new'];

  // An empty copy counts as none: the third row fails with the original error instead of offering
  // an empty list.
  it.each([
    ['a response', tellNew, ['old'], ['new']],
    ['no response, options stored', failWith(lost), ['old'], ['old']],
    ['no response, nothing stored', failWith(lost), [], lost],
    ['status 422', failWith(refused), ['old'], refused],
  ])('offers stored options only offline: %s', async (_what, ask: () => Promise<string[]>, kept, outcome) => {
    const store = vi.fn();
    const query = { client: new QueryClient(), queryKey: ['choices'] };
    const reading = loadFromServerOrPhone(query, ask, { isOffline: false, read: async () => kept, store });
    expect(await reading.catch((failure) => failure)).toEqual(outcome);
    // only the server's response is stored on the phone
    expect(store).toHaveBeenCalledTimes(ask === tellNew ? 1 : 0);
  });
});
