/*
 * Checks which counters the home page offers for a set of permissions, and that
 * canViewExecutionCards agrees with that choice.
 */
import { expect, test } from 'vitest';
import { toPortalWords } from '../../core/vocabulary/portalWords';
import { DEFAULT_VOCABULARY } from '../../core/vocabulary/vocabulary';
import { canViewExecutionCards, homeDashboardCards } from './dashboardCards';

/**
 * The null stands for a counter without a number and must disappear, whereas the 0 is a real value
 * and must stay.
 */
const COUNTED = {
  execucoesPendentes: 4,
  execucoesEmAndamento: null,
  execucoesFinalizadas: 0,
  revisoesPendentes: 2,
  alvosAtivos: 9,
};
/**
 * Leaves out execucoesEmAndamento, because its value above is null.
 */
const EXECUTIONS = ['execucoesPendentes', 'execucoesFinalizadas'];

test.each([
  [['EXECUCOES_VISUALIZAR_FINALIZADAS'], true, [...EXECUTIONS, 'alvosAtivos']],
  [['*'], true, [...EXECUTIONS, 'revisoesPendentes', 'alvosAtivos']],
  [['EXECUCOES_RESPONDER', 'REVISOES_ALTERAR'], false, ['revisoesPendentes', 'alvosAtivos']],
  [undefined, false, ['alvosAtivos']],
])('with the permissions %j, the home page shows the counters $2', (permissions, seesExecutions, keys) => {
  const cards = homeDashboardCards(COUNTED, permissions, toPortalWords(DEFAULT_VOCABULARY));
  expect(canViewExecutionCards(permissions)).toBe(seesExecutions);
  expect(cards.map(({ key }) => key)).toEqual(keys);
});
