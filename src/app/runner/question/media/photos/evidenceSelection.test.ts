/*
 * Checks how a selection of three photos is cut to the limit of a question, and the exact message
 * that results.
 */
import { expect, test } from 'vitest';
import { limitEvidenceSelection } from './evidenceSelection';

// The second row is the boundary: 5 minus 2 leaves exactly 3 places, so nothing is ignored and the
// message stays empty.
test.each([
  [0, 9, 3, ''],
  [5, 2, 3, ''],
  [
    5,
    4,
    1,
    'Você selecionou 3 arquivos. 1 arquivo foi adicionado e 2 arquivos não foram adicionados. O limite desta pergunta é de 5 evidências.',
  ],
  [
    1,
    1,
    0,
    'Você selecionou 3 arquivos. 0 arquivos foram adicionados e 3 arquivos não foram adicionados. O limite de 1 evidência já foi atingido.',
  ],
])(
  'with a limit of %i photos (0: no limit) and %i already added, accepts %i of 3 new ones',
  (maximum, pendingCount, taken, message) => {
    const selected = ['a', 'b', 'c'];
    // `remainingCapacity` is returned as well, but `toMatchObject` ignores properties that aren't
    // listed.
    const result = limitEvidenceSelection({ selected, maximum, persistedCount: 0, pendingCount });
    expect(result).toMatchObject({
      accepted: selected.slice(0, taken),
      ignored: selected.slice(taken),
      message,
    });
  },
);
