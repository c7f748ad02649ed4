/** Who may carry out an execution at a target, as far as the phone knows: those nearest to the target first. */
import type { CachedExecutor } from '../creationRecords';

/** In the order in which people are offered. */
const ORIGINS = ['RESPONSAVEL_PRINCIPAL', 'RESPONSAVEL_APOIO', 'PROPRIO_USUARIO', 'HIERARQUIA'] as const;
type ExecutorOrigin = (typeof ORIGINS)[number];

export interface EligibleExecutor extends CachedExecutor {
  /** Every reason why this person is offered. */
  origens: ExecutorOrigin[];
  /** The best of them. */
  destaque: ExecutorOrigin;
}

export interface ExecutorQuestion {
  target: {
    id?: string;
    responsavel_usuario_id?: string | null;
    responsavel_apoio_usuario_id?: string | null;
  };
  currentUser: { id?: string; nome?: string; email?: string; codigo_identificacao?: string | null };
}

export function deriveEligibleExecutorsOffline({
  target,
  currentUser,
  visibleExecutors,
}: ExecutorQuestion & { visibleExecutors: readonly CachedExecutor[] }): EligibleExecutor[] {
  const userId = idOf(currentUser);
  const known = new Map<string, CachedExecutor>();
  for (const executor of [...visibleExecutors, asExecutor(currentUser)]) {
    const id = idOf(executor);
    if (id && !known.has(id)) known.set(id, executor);
  }
  const originsOf = (id: string) =>
    ORIGINS.filter(
      (origin) =>
        ({
          RESPONSAVEL_PRINCIPAL: id === target.responsavel_usuario_id?.trim(),
          RESPONSAVEL_APOIO: id === target.responsavel_apoio_usuario_id?.trim(),
          PROPRIO_USUARIO: id === userId,
          HIERARQUIA: id !== userId,
        })[origin],
    );
  return [...known]
    .map(([id, executor]) => {
      const origens = originsOf(id);
      return { ...executor, origens, destaque: origens[0] ?? 'HIERARQUIA' };
    })
    .sort((a, b) => ORIGINS.indexOf(a.destaque) - ORIGINS.indexOf(b.destaque));
}

const idOf = ({ id }: { id?: string }) => String(id ?? '').trim();

function asExecutor(user: ExecutorQuestion['currentUser']): CachedExecutor {
  const { id = '', nome = 'Usuário', email = '', codigo_identificacao: code = null } = user;
  return {
    id,
    nome,
    email,
    codigo: code,
    codigo_identificacao: code,
    identificacao_label: code ? `${code} - ${nome}` : nome,
  };
}
