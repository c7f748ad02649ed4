import { createPath, type DataRouter, type To } from 'react-router';

/**
 * Replaces the history entry when the same address is opened again, as browsers do for links. The former screen stays
 * until the next one has loaded, so users often tap twice, and would have to go back twice.
 */
export function withoutRepeatedHistoryEntries(router: DataRouter): DataRouter {
  const navigate = router.navigate as (to: To | number | null, options?: object) => Promise<void>;
  router.navigate = (to: To | number | null, options?: object) => {
    const { location } = router.state;
    // completes the address, as a screen may pass only the part that changes, such as the query
    const address = to && typeof to === 'object' ? createPath({ pathname: location.pathname, ...to }) : to;
    return navigate(to, address === createPath(location) ? { ...options, replace: true } : options);
  };
  return router;
}
