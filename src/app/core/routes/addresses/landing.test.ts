/*
 * Checks which start page the same user gets in a browser and on a phone: a sample session with
 * chosen permissions becomes access rights, which both functions receive.
 */
import { expect, test } from 'vitest';
import { sampleSession } from '../../../../client/testBrowser';
import { accessRightsOf } from '../../session/access/access';
import { mobileDefaultRoute, webLandingRoute } from './landing';

const personWith = (permissoes: string[], papeis_globais: string[] = []) =>
  accessRightsOf(sampleSession({ user: { ...sampleSession().user, permissoes, papeis_globais } }));

// Order decides the third row: the browser list has executions before reviews, the phone list has
// them the other way round. The phone list lacks the audit, so that row falls back to the profile.
test.each([
  [['DASHBOARD_VISUALIZAR', 'ATIVIDADES_VISUALIZAR'], '/dashboard', '/minha-rotina'],
  [['REVISOES_FINALIZAR'], '/execucoes/revisoes', '/execucoes/revisoes'],
  [['REVISOES_FINALIZAR', 'EXECUCOES_EXPORTAR'], '/execucoes', '/execucoes/revisoes'],
  [['LOCAIS_GERENCIAR'], '/alvos', '/alvos'],
  [['AUDITORIA_VISUALIZAR'], '/auditoria', '/meu-perfil'],
  [[], '/meu-perfil', '/meu-perfil'],
])('with the permissions %j, users start at %s in a browser and %s on a phone', (permissions, web, phone) => {
  const person = personWith(permissions);
  expect([webLandingRoute(person), mobileDefaultRoute(person)]).toEqual([web, phone]);
});

test('a support user starts at the audit log in a browser, and at the reviews on a phone', () => {
  const support = personWith(['*'], ['SUPORTE']);
  // The browser path follows from the role, before any list is searched.
  expect([webLandingRoute(support), mobileDefaultRoute(support)]).toEqual([
    '/auditoria',
    '/execucoes/revisoes',
  ]);
});
