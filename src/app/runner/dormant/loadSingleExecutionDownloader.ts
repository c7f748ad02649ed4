/**
 * Loads the code that, without the daily work package, downloads the worker's executions one by one, and starts some
 * for that.
 */
export async function loadSingleExecutionDownloader() {
  const [{ createAutomaticPreparation }, { buildStartGeolocationPayload }] = await Promise.all([
    import('../../../offline/dormant/automaticPreparation/automaticPreparation'),
    import('../../core/location/start/startPayload'),
  ]);
  return createAutomaticPreparation(buildStartGeolocationPayload);
}
