/** Loaded late: only the Android app updates itself, and nothing at the start waits for it. */
export const loadUpdateRuntime = () => import('./applicationUpdates');
