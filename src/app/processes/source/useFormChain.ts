import { useQuery } from '@tanstack/react-query';
import { formChainQuery } from './flowQueries';

/** How many steps of a chain are shown. */
export type Depth = 'complete' | number;

/** Forms that lead to each other. Until the whole chain is known, the nearest ones are asked for with it. */
export function useFormChain(formId: string, enabled: boolean, chosenDepth: Depth | null) {
  const chain = useQuery({ ...formChainQuery(formId, 'cadeia'), enabled });
  const { nos = [], ciclos = [] } = chain.data ?? {};
  const deepestLevel = Math.max(1, ...nos.map(({ nivel }) => nivel));
  const depth = chosenDepth ?? (deepestLevel > 1 || ciclos.length > 0 ? 'complete' : 1);
  const isNear = depth === 1;
  const nearest = useQuery({ ...formChainQuery(formId, 'local'), enabled: enabled && isNear });
  return {
    graph: (isNear ? nearest.data : undefined) ?? chain.data ?? null,
    depth,
    deepestLevel,
    queries: isNear ? [nearest, chain] : [chain],
  };
}
