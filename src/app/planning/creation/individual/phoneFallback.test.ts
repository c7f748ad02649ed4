import { QueryClient } from '@tanstack/react-query';
import { AxiosError, type AxiosResponse, CanceledError } from 'axios';
import { describe, expect, it, vi } from 'vitest';
import { createOnServerOrPhone, loadFromServerOrPhone } from './phoneFallback';

const response = (status: number) => ({ status, data: {} }) as AxiosResponse;
const lost = new AxiosError('Network Error', AxiosError.ERR_NETWORK);
const refused = new AxiosError('422', undefined, undefined, undefined, response(422));
const broken = new AxiosError('503', undefined, undefined, undefined, response(503));
const replaced = new CanceledError('another session');
const failWith = (failure: Error) => () => Promise.reject(failure);

describe('a new execution', () => {
  it.each([
    ['reaches the server', async () => {}, 'server'],
    ['stays on the phone when no response comes', failWith(lost), 'phone'],
    ['is refused', failWith(refused), refused],
    ['meets a fault of the server', failWith(broken), broken],
    ['belongs to a session that is over', failWith(replaced), replaced],
  ])('%s', async (_what, send, outcome) => {
    const create = vi.fn(async () => {});
    const creation = createOnServerOrPhone({ send, phone: { isOffline: false, create } });
    expect(await creation.catch((failure) => failure)).toBe(outcome);
    expect(create).toHaveBeenCalledTimes(outcome === 'phone' ? 1 : 0);
  });

  it('isn’t tried without a connection, nor kept by a browser', async () => {
    const send = vi.fn(failWith(lost));
    const phone = { isOffline: true, create: async () => {} };
    expect(await createOnServerOrPhone({ send, phone })).toBe('phone');
    expect(send).not.toHaveBeenCalled();
    await expect(createOnServerOrPhone({ send, phone: null })).rejects.toBe(lost);
  });
});

describe('what there is to choose from', () => {
  const tellNew = async () => ['new'];

  it.each([
    ['the server’s', tellNew, ['old'], ['new']],
    ['the phone’s when no response comes', failWith(lost), ['old'], ['old']],
    ['nothing when the phone has none either', failWith(lost), [], lost],
    ['nothing when the server refuses', failWith(refused), ['old'], refused],
  ])('%s', async (_what, ask: () => Promise<string[]>, kept, outcome) => {
    const store = vi.fn();
    const query = { client: new QueryClient(), queryKey: ['choices'] };
    const reading = loadFromServerOrPhone(query, ask, { isOffline: false, read: async () => kept, store });
    expect(await reading.catch((failure) => failure)).toEqual(outcome);
    // only the server's response is stored on the phone
    expect(store).toHaveBeenCalledTimes(ask === tellNew ? 1 : 0);
  });
});
