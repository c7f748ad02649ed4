/*
 * Checks which question is asked for different user counts, with profiles that pass through the
 * `accessProfile` schema first.
 */
import { expect, it } from 'vitest';
import { type AccessProfile, accessProfile } from '../../../client/records/people/accessProfile';
import { parse } from '../../../text/data/schema';
import { profileInactivationText } from './profileInactivationText';

it.each([
  [{ usuarios_ativos_count: 3, usuarios: 5 }, 'vinculado a 3 usuário(s)'],
  [{ usuarios: 2 }, 'vinculado a 2 usuário(s)'],
  [{ usuarios_ativos_count: 0, usuarios: 5 }, 'Inativar perfil?'],
  [{}, 'Inativar perfil?'],
])('the question before deactivating a profile with %j contains "%s"', (counts, text) => {
  // Parsing matters here: the text reads only `usuarios_ativos_count`, so the case with just
  // `usuarios: 2` depends on the schema to supply it.
  const profile = parse(accessProfile, { id: 'p', ...counts }) as AccessProfile;
  expect(profileInactivationText(profile)).toContain(text);
});
