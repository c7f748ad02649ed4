/*
 * Checks the start pages for a browser and a phone against a hand-built auth value instead of one
 * derived by the session code. Each case sets permissions and global roles, then compares both
 * paths at once.
 */
import { expect, test } from 'vitest';
import {
  grantsPermission,
  hasGlobalRole,
  sessionHasExactPermission,
} from '../../../client/session/permissions';
import { sampleSession } from '../../../client/testBrowser';
import type { AuthContextValue } from '../session/authContext';
import { mobileDefaultRoute, webLandingRoute } from './landing';

function personWith(permissoes: string[], papeis_globais: string[] = []) {
  const session = sampleSession({ user: { ...sampleSession().user, permissoes, papeis_globais } });
  // The permissions must be in the session as well as behind `hasPermission`, because
  // `menuPages.ts` decides on reviews and the audit from the session itself. The cast allows
  // members to be left out, so a page check that reads another one would get undefined here.
  return {
    session,
    isProprietario: papeis_globais.includes('PROPRIETARIO'),
    isSuporte: papeis_globais.includes('SUPORTE'),
    isPortalAdmin: false,
    canOperateExecutions: !hasGlobalRole(session),
    hasPermission: (code: string) => grantsPermission(permissoes, code),
    hasExactLocalPermission: (code: string) => sessionHasExactPermission(session, code),
  } as AuthContextValue;
}

test.each([
  [['DASHBOARD_VISUALIZAR', 'ATIVIDADES_VISUALIZAR'], '/dashboard', '/minha-rotina'],
  [['REVISOES_FINALIZAR'], '/execucoes/revisoes', '/execucoes/revisoes'],
  [['REVISOES_FINALIZAR', 'EXECUCOES_EXPORTAR'], '/execucoes', '/execucoes/revisoes'],
  [['LOCAIS_GERENCIAR'], '/alvos', '/alvos'],
  [['AUDITORIA_VISUALIZAR'], '/auditoria', '/meu-perfil'],
  [[], '/meu-perfil', '/meu-perfil'],
])('somebody with %j lands on %s in a browser and on %s on the phone', (permissions, web, phone) => {
  const person = personWith(permissions);
  expect([webLandingRoute(person), mobileDefaultRoute(person)]).toEqual([web, phone]);
});

test('a global role leads to the audit, and never to a routine', () => {
  // Even with `*`, the global role makes `canOperateExecutions` false, which rules out the routine
  // on the phone.
  const support = personWith(['*'], ['SUPORTE']);
  expect([webLandingRoute(support), mobileDefaultRoute(support)]).toEqual([
    '/auditoria',
    '/execucoes/revisoes',
  ]);
});
