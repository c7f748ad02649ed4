/** The screen that shows what became of an execution, with the way back to where this visit came from. */
export function resultPath(executionId: string, returnTo: string): string {
  const path = `/execucoes/${encodeURIComponent(executionId)}`;
  return returnTo ? `${path}?returnTo=${encodeURIComponent(returnTo)}` : path;
}
