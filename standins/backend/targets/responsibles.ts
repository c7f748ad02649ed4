/*
 * Lists the people offered as responsible for a target. Accounts are first marked with whether the
 * caller may link them, then kept if they are selectable or already linked, and finally given
 * their portal code and sorted by name.
 */
import type { ResponsibleCandidate } from '../../../src/client/records/target';
import { ROUTINE_TEXT_COLLATOR } from '../../../src/text/collation';
import type { Caller } from '../access';
import type { BackendData } from '../data/backendData';
import { currentResponsibleLinks, type Target } from '../data/targets';
import { personRecord } from './record';
import { targetAccessOf } from './targetAccess';

/** Returns the users whom the caller may make responsible, and the target's current ones even if the caller may not. */
export function responsibleCandidates(
  data: BackendData,
  caller: Caller,
  target: Target | null,
): ResponsibleCandidate[] {
  const { mayLink } = targetAccessOf(data, caller);
  // For a new target this is `new Set(null)`, which is empty, so only selectable users remain.
  const linked = new Set(target && currentResponsibleLinks(target).map(({ usuario_id }) => usuario_id));
  return [...data.accounts.values()]
    .map((account) => ({ account, selecionavel: mayLink(account.id) }))
    .filter(({ account, selecionavel }) => selecionavel || linked.has(account.id))
    .map(({ account, selecionavel }) => ({
      id: account.id,
      ...personRecord(caller.portal, account),
      selecionavel,
    }))
    .sort((a, b) => ROUTINE_TEXT_COLLATOR.compare(a.nome, b.nome));
}
