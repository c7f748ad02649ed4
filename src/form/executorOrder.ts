/** Sorts the users who may carry out an execution: those responsible for its target come first. */

const REASONS = ['RESPONSAVEL_PRINCIPAL', 'RESPONSAVEL_APOIO', 'PROPRIO_USUARIO', 'HIERARQUIA'] as const;

export type ExecutorReason = (typeof REASONS)[number];

export interface ExecutorContext {
  target: { responsavel_usuario_id?: string | null; responsavel_apoio_usuario_id?: string | null };
  /** The user who chooses the executor. */
  userId: string | undefined;
}

/** Returns all reasons to suggest the user, the strongest first. */
export function listReasonsToSuggestExecutor(
  id: string,
  { target, userId }: ExecutorContext,
): ExecutorReason[] {
  const applies: Record<ExecutorReason, boolean> = {
    RESPONSAVEL_PRINCIPAL: id === target.responsavel_usuario_id?.trim(),
    RESPONSAVEL_APOIO: id === target.responsavel_apoio_usuario_id?.trim(),
    PROPRIO_USUARIO: id === userId,
    HIERARQUIA: id !== userId,
  };
  return REASONS.filter((origin) => applies[origin]);
}

/** Users who are suggested for the same reason keep their order. */
export function sortExecutorsByResponsibility<Person extends { id: string }>(
  people: Person[],
  context: ExecutorContext,
) {
  const rank = ({ id }: Person) =>
    REASONS.indexOf(listReasonsToSuggestExecutor(id, context)[0] ?? 'HIERARQUIA');
  return people.toSorted((a, b) => rank(a) - rank(b));
}
