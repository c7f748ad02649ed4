import { randomUuid } from '../../../text/data/identifiers';
import { formValueFingerprint } from '../widgets/forms/formState';

/** Where the keys of unanswered requests are kept, by what was asked. */
export interface KeyPlace {
  get(request: string): string | undefined;
  set(request: string, key: string): unknown;
  delete(request: string): unknown;
}

/**
 * The keys by which the server recognises what is sent again because nobody heard its answer. The same request keeps its
 * key until somebody does, also when people meanwhile try another one. Whoever sends it after that wants it once more.
 */
export class RequestKeys {
  constructor(private readonly unanswered: KeyPlace = new Map()) {}

  async under<Answer>(
    request: unknown,
    send: (key: string, isRepeated: boolean) => Promise<Answer>,
  ): Promise<Answer> {
    const content = formValueFingerprint(request);
    const known = this.unanswered.get(content);
    const key = known ?? randomUuid();
    this.unanswered.set(content, key);
    const answer = await send(key, known !== undefined);
    this.unanswered.delete(content);
    return answer;
  }
}
