/** Returns "Ciclo de revisão 2"; `lowerCase` is for use within a sentence. */
export function reviewCycleLabel(cycle?: number | null, lowerCase = false): string {
  return `${lowerCase ? 'ciclo' : 'Ciclo'} de revisão ${cycle ?? ''}`.trim();
}
