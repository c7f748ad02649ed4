/**
 * Loads the code for phones without the daily work package. It downloads the worker's executions one by one, and starts
 * some of them, as the download requires that.
 */
export async function loadSingleExecutionDownloader() {
  const [{ createRoutinePreparationStep }, { buildStartGeolocationPayload }] = await Promise.all([
    import('../../../offline/dormant/automaticPreparation/automaticPreparation'),
    import('../../core/location/start/startPayload'),
  ]);
  return createRoutinePreparationStep(buildStartGeolocationPayload);
}
