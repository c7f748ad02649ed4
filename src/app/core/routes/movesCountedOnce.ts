import { createPath, type DataRouter, type To } from 'react-router';

/**
 * As with links, a move to the address that was chosen last adds no step to the way back. A screen stays in view, and
 * can be tapped again, until the next one has its files.
 */
export function movesCountedOnce(router: DataRouter): DataRouter {
  const navigate = router.navigate as (to: To | number | null, options?: object) => Promise<void>;
  router.navigate = (to: To | number | null, options?: object) => {
    const { location } = router.state;
    // what a screen changes of its own address comes in parts
    const address = to && typeof to === 'object' ? createPath({ pathname: location.pathname, ...to }) : to;
    return navigate(to, address === createPath(location) ? { ...options, replace: true } : options);
  };
  return router;
}
