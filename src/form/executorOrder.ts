/** Sorts the users who may carry out an execution: those closest to its target come first. */

const ORIGINS = ['RESPONSAVEL_PRINCIPAL', 'RESPONSAVEL_APOIO', 'PROPRIO_USUARIO', 'HIERARQUIA'] as const;

/** Why a user is offered as executor. */
export type ExecutorOrigin = (typeof ORIGINS)[number];

export interface ExecutorPlace {
  target: { responsavel_usuario_id?: string | null; responsavel_apoio_usuario_id?: string | null };
  /** The user who chooses the executor. */
  userId: string | undefined;
}

/** Returns every reason why the user is offered, the best one first. */
export function executorOrigins(id: string, { target, userId }: ExecutorPlace): ExecutorOrigin[] {
  const applies: Record<ExecutorOrigin, boolean> = {
    RESPONSAVEL_PRINCIPAL: id === target.responsavel_usuario_id?.trim(),
    RESPONSAVEL_APOIO: id === target.responsavel_apoio_usuario_id?.trim(),
    PROPRIO_USUARIO: id === userId,
    HIERARQUIA: id !== userId,
  };
  return ORIGINS.filter((origin) => applies[origin]);
}

/** Users who are equally close keep their order. */
export function nearestExecutorsFirst<Person extends { id: string }>(people: Person[], place: ExecutorPlace) {
  const rank = ({ id }: Person) => ORIGINS.indexOf(executorOrigins(id, place)[0] ?? 'HIERARQUIA');
  return people.toSorted((a, b) => rank(a) - rank(b));
}
