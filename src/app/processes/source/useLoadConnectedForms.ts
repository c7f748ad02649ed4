import { useQuery } from '@tanstack/react-query';
import { connectedFormsQuery } from './flowQueries';

/** Number of visible levels in a chain of forms. */
export type Depth = 'complete' | number;

/**
 * Loads a chain of forms. Its direct neighbours are loaded separately, to show them before the whole chain is known.
 */
export function useLoadConnectedForms(formId: string, enabled: boolean, chosenDepth: Depth | null) {
  const chain = useQuery({ ...connectedFormsQuery(formId, 'cadeia'), enabled });
  const { nos = [], ciclos = [] } = chain.data ?? {};
  const deepestLevel = Math.max(1, ...nos.map(({ nivel }) => nivel));
  const depth = chosenDepth ?? (deepestLevel > 1 || ciclos.length > 0 ? 'complete' : 1);
  const isNear = depth === 1;
  const nearest = useQuery({ ...connectedFormsQuery(formId, 'local'), enabled: enabled && isNear });
  return {
    graph: (isNear ? nearest.data : undefined) ?? chain.data ?? null,
    depth,
    deepestLevel,
    queries: isNear ? [nearest, chain] : [chain],
  };
}
