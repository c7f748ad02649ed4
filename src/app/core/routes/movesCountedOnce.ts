import { createPath, type DataRouter } from 'react-router';

/**
 * As with links, a move to the address that was chosen last adds no step to the way back. A screen stays in view, and
 * can be tapped again, until the next one has its files.
 */
export function movesCountedOnce(router: DataRouter): DataRouter {
  const navigate = router.navigate as (to: unknown, options?: object) => Promise<void>;
  router.navigate = (to: unknown, options?: object) =>
    navigate(to, to === createPath(router.state.location) ? { ...options, replace: true } : options);
  return router;
}
