/** "Ciclo de revisão 2", or in small letters in the middle of a sentence. */
export function reviewCycleLabel(cycle?: number | null, lowerCase = false): string {
  return `${lowerCase ? 'ciclo' : 'Ciclo'} de revisão ${cycle ?? ''}`.trim();
}
