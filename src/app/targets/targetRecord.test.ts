/*
 * Checks the texts shown for a target and the rules for its responsible users: which link stands
 * for a user, who is listed first, how the principal changes, and how two users' edits are merged.
 * The later tables write links in a shorthand that `links` expands, so that one row shows whole
 * lists before and after a change.
 */
import { describe, expect, it } from 'vitest';
import { codeAndNameOrDash } from '../../text/cells';
import { lowerFirst } from '../../text/words/casing';
import { toPortalWords } from '../core/vocabulary/portalWords';
import { DEFAULT_VOCABULARY } from '../core/vocabulary/vocabulary';
import { cityStateText } from './targetRecord';
import {
  activeTargetResponsibles,
  addCoResponsible,
  displayedTargetResponsibles,
  mergeResponsibles,
  type ResponsibleChoice,
  responsibleIdsPrincipalFirst,
  responsiblesLabel,
  setPrincipalResponsible,
} from './targetResponsibles';

describe('texts of a target', () => {
  it('keeps the capital letters inside a Portal’s own word for a target', () => {
    const words = {
      ...DEFAULT_VOCABULARY,
      alvo: { singular: 'Ponto de Venda', plural: 'Pontos de Venda' },
    };
    // Only the first letter changes: lower-casing the whole text would also give "venda".
    expect(toPortalWords(words, lowerFirst)).toMatchObject({
      target: 'ponto de Venda',
      responsibles: 'responsáveis',
    });
  });

  it('shows a user as code and name, or as a dash if both are missing', () => {
    expect(codeAndNameOrDash(' 12 ', 'Ana')).toBe('12 - Ana');
    // A name of only spaces counts as missing, just like null.
    expect(codeAndNameOrDash(null, ' ')).toBe('—');
    expect(cityStateText({ cidade: null, estado: 'SP' })).toBe('SP');
  });
});

describe('the responsibles of a target', () => {
  const ana = { usuario_id: 'u1', papel: 'CORRESPONSAVEL', nome: 'Ána', codigo_identificacao: '7' };
  const bia = { usuario_id: 'u2', papel: 'PRINCIPAL', nome: 'Bia', codigo_identificacao: null };

  it('lists the principal first among a target’s responsible users', () => {
    const target = { responsaveis: [ana, bia] };
    expect(activeTargetResponsibles(target).map((person) => person.nome)).toEqual(['Bia', 'Ána']);
    expect(displayedTargetResponsibles(target)).toEqual([bia, ana]);
    // The label takes the plural because someone besides Bia is left, and "+1" counts the others
    // without her.
    expect(responsiblesLabel(target, 'Gestor', 'Gestores')).toBe('Gestores: Bia +1');
    expect(responsiblesLabel({ responsaveis: [] })).toBeNull();
  });

  it('lists a responsible user with two roles only once', () => {
    // Ana's link as principal replaces her earlier one in the first function, while the second
    // keeps her first link, as the same object. That leaves the second list without a principal,
    // so the names decide its order.
    const target = { responsaveis: [ana, { ...ana, papel: 'PRINCIPAL' }, { ...bia, papel: 'APOIO' }] };
    expect(activeTargetResponsibles(target)[0]).toMatchObject({ usuario_id: 'u1', papel: 'PRINCIPAL' });
    expect(displayedTargetResponsibles(target)[0]).toBe(ana);
  });

  it('shows the id of a responsible user who has neither a name nor a code', () => {
    const nameless = { ...bia, usuario_id: 'u9', nome: '' };
    expect(responsiblesLabel({ responsaveis: [nameless] })).toBe('Responsável: u9');
  });
});

describe('choosing the principal', () => {
  // "Ap" becomes user A as PRINCIPAL. An empty text matches nothing, and `?? []` turns that null
  // into an empty list, which the row where all users were removed needs.
  const links = (text: string): ResponsibleChoice[] =>
    (text.match(/\S+/g) ?? []).map((entry) => ({
      usuario_id: entry.charAt(0),
      papel: ({ p: 'PRINCIPAL', c: 'CORRESPONSAVEL', s: 'APOIO' } as const)[
        entry.charAt(1) as 'p' | 'c' | 's'
      ],
    }));

  // Selecting the current principal again, as in the second row, only takes the role away. In the
  // fourth, A loses "p" but isn't added as co-responsible, since "As" still links A; B's "c" gives
  // way to "p".
  it.each([
    ['Ap Bc Cs', 'B', 'Ac Bp Cs'],
    ['Ac Bp Cs', 'B', 'Ac Bc Cs'],
    ['Ap Bc Cs', 'C', 'Ac Bc Cs Cp'],
    ['Ap As Bc', 'B', 'As Bp'],
    ['Ap', 'D', 'Ac Dp'],
  ])('for a target with the roles "%s", selecting %s as principal gives "%s"', (before, userId, after) => {
    expect(setPrincipalResponsible(links(before), userId)).toEqual(links(after));
  });

  it('doesn’t add a responsible user twice, and lists the principal first', () => {
    // The support role alone already counts as a link, so A gets no second one.
    expect(addCoResponsible(links('As'), 'A')).toEqual(links('As'));
    expect(responsibleIdsPrincipalFirst(links('Ac Bs Bp'))).toEqual(['B', 'A']);
  });

  // The columns are the links when editing began, those stored now, those chosen in the form, and
  // the merged result. In the first row A and B were edited, so their chosen links count, and C
  // comes from the stored ones. B ends up last because its link is taken out before B is made
  // principal again.
  it.each([
    ['a colleague added C', 'Ap Bc', 'Ap Bc Cc', 'Ac Bp', 'Ac Cc Bp'],
    ['a colleague removed B', 'Ap Bc', 'Ap', 'Ap Bc Cc', 'Ap Cc'],
    ['a colleague removed the principal', 'Ap Bc', 'Bc', 'Ac Bp', 'Bp'],
    ['a colleague removed the new principal', 'Ap Bc', 'Ap', 'Ac Bp', 'Ac Bp'],
    ['a colleague selected another principal', 'Ap Bc Cc', 'Ac Bp Cc', 'Ac Bc Cp', 'Ac Bc Cp'],
    ['a colleague selected the removed user', 'Ap Bc', 'Ac Bp', 'Ap', 'Ac'],
    ['a colleague removed all users', 'Ap', '', 'Ap Bc', 'Bc'],
    ['no colleague changed anything', 'Ap As', 'Ap As', 'Ac', 'Ac'],
  ])('merges two users’ edits of a target’s responsibles if %s', (_what, before, now, chosen, saved) => {
    expect(mergeResponsibles(links(now), links(before), links(chosen))).toEqual(links(saved));
  });
});
