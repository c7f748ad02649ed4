/** Who may carry out an execution at a target is offered in one order everywhere: those nearest to the target first. */

const ORIGINS = ['RESPONSAVEL_PRINCIPAL', 'RESPONSAVEL_APOIO', 'PROPRIO_USUARIO', 'HIERARQUIA'] as const;

/** Why somebody is offered. */
export type ExecutorOrigin = (typeof ORIGINS)[number];

export interface ExecutorPlace {
  target: { responsavel_usuario_id?: string | null; responsavel_apoio_usuario_id?: string | null };
  /** Who is choosing. */
  userId: string | undefined;
}

/** Every reason why this person is offered, the best one first. */
export function executorOrigins(id: string, { target, userId }: ExecutorPlace): ExecutorOrigin[] {
  const applies: Record<ExecutorOrigin, boolean> = {
    RESPONSAVEL_PRINCIPAL: id === target.responsavel_usuario_id?.trim(),
    RESPONSAVEL_APOIO: id === target.responsavel_apoio_usuario_id?.trim(),
    PROPRIO_USUARIO: id === userId,
    HIERARQUIA: id !== userId,
  };
  return ORIGINS.filter((origin) => applies[origin]);
}

/** People who are equally near keep their order. */
export function nearestExecutorsFirst<Person extends { id: string }>(people: Person[], place: ExecutorPlace) {
  const rank = ({ id }: Person) => ORIGINS.indexOf(executorOrigins(id, place)[0] ?? 'HIERARQUIA');
  return people.toSorted((a, b) => rank(a) - rank(b));
}
