import { useState } from 'react';
import { randomUuid } from '../../../text/data/identifiers';
import { formValueFingerprint } from '../../core/widgets/forms/formState';

/**
 * The key by which the server recognises a creation that is sent again because its answer was lost. The same
 * creation keeps its key as long as the page is open, also when people meanwhile tried another one.
 */
export function useCreationKeys(): (creation: object) => string {
  const [keys] = useState(() => new Map<string, string>());
  return (creation) => {
    const content = formValueFingerprint(creation);
    const key = keys.get(content) ?? randomUuid();
    keys.set(content, key);
    return key;
  };
}
