/*
 * Checks the refusal texts for unlinking and linking members, with partial records that hold just
 * the fields the functions read. The first table covers Portuguese agreement, the second each
 * reason for refusing a candidate.
 */
import { expect, it } from 'vitest';
import type { TeamCandidate, TeamMember } from '../../../../client/records/people/team';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { memberLinkRefusalText, memberRemovalRefusalText } from './memberTexts';

/**
 * A masculine noun, paired with a feminine one below, so that a wrong agreement in "ativo" or
 * "esse" shows up. The cast allows leaving out the other words.
 */
const targets = { Targets: 'Alvos', targets: 'alvos', target: 'alvo' } as PortalWords;
const shops = { Targets: 'Lojas', targets: 'lojas', target: 'loja' } as PortalWords;

// The row with 0 targets is still blocked and falls back to the general word. The last has 3
// targets but no block, so the flag decides and not the count.
it.each([
  [true, 1, targets, 'responsável por 1 alvo ativo. Reassocie esse alvo antes'],
  [true, 3, shops, 'responsável por 3 lojas ativas. Reassocie essas lojas antes'],
  [true, 0, targets, 'responsável por Alvos. Reassocie esses alvos antes'],
  [false, 3, shops, null],
])('removing a team member (blocked: %s, targets: %i) shows the error $3', (isHeld, count, words, text) => {
  const member = { desvinculacao_bloqueada_por_alvos: isHeld, alvos_ativos_responsavel_count: count };
  const refusal = memberRemovalRefusalText(member as TeamMember, words);
  // `toContain` can't take null, so the unblocked case needs its own assertion.
  if (text) expect(refusal).toContain(text);
  else expect(refusal).toBeNull();
});

// Each row changes one field of a candidate who could be linked, so a failure points to a single
// rule.
it.each([
  ['in no team', {}, true],
  ['blocked on the platform', { usuario_ativo: false }, false],
  ['inactive in the Portal', { portal_ativo: false }, false],
  ['in another team', { vinculos_operacionais_total: 1 }, false],
  ['refused by the server', { disponivel_para_vinculo: false }, false],
])('whether a user who is %s can be added to a team (expected: $2)', (_who, changes, isFree) => {
  const free = { disponivel_para_vinculo: true, usuario_ativo: true, portal_ativo: true };
  // `changes` is spread last so that it overrides the defaults.
  const candidate = { ...free, vinculos_operacionais_total: 0, ...changes } as TeamCandidate;
  expect(memberLinkRefusalText(candidate) === null).toBe(isFree);
});
