/*
 * Tests which records are suggested for an imported form, when an action may be confirmed and
 * which files are accepted. A small set of records plays the part of the Portal, and the previews
 * pass through the real schema, so the functions get them in the shape that they get from a server
 * response.
 */
import { describe, expect, it, test } from 'vitest';
import type { ReferenceOptions } from '../../../form/authoring/automationOptions';
import { type PackageAction, type PackagePreview, packagePreview } from '../../../form/authoring/formPackage';
import { parse } from '../../../text/data/schema';
import { validatePackageFile } from './packageFile';
import {
  assignFormToImportedAction,
  assignUserToImportedAction,
  buildSuggestedMappings,
  canConfirmMapping,
} from './packageMappings';

/**
 * Ana is allowed for f1 only, so a change to f2 must remove her as assignee.
 */
const options: ReferenceOptions = {
  formularios: [
    { id: 'f1', codigo: 'F1', nome: 'Vistoria' },
    { id: 'f2', codigo: 'F2', nome: 'Reparo' },
  ],
  classificacoes: [{ id: 'c1', nome: 'Quiosque' }],
  usuarios: [{ id: 'ana', nome: 'Ana', identificacao_label: 'Ana', formulario_ids: ['f1'] }],
};

/**
 * Needs a specific user, and both its form and its user exist in `options`.
 */
const named = {
  ordem: 1,
  tipo: 'CRIAR_EXECUCAO',
  designadoRegra: 'USUARIO_ESPECIFICO',
  candidato: { id: 'f1' },
  designadoCandidato: { id: 'ana' },
};

/**
 * The given `dependencias` are spread last, so a test can replace the default category, as the one
 * with inactive records does.
 */
function parsePreview(dependencias: object): PackagePreview {
  const categoria = { status: 'FOUND', id: 'k1', sugerida: 'Rotina' };
  const formulario = { codigoNovoSugerido: 'F-3' };
  return parse(packagePreview, {
    formulario,
    dependencias: { categoria, ...dependencias },
  }) as PackagePreview;
}

/**
 * k1 is the only category on offer, so any other id counts as one that can't be selected.
 */
const suggested = (dependencias: object) =>
  buildSuggestedMappings(parsePreview(dependencias), options, [{ id: 'k1' }]);

describe('suggested records for an imported form', () => {
  it('when a form is imported, preselects this Portal’s matching category, forms and users', () => {
    const classificacoes = [{ status: 'FOUND', id: 'c1', sugerida: 'Quiosque' }];
    expect(suggested({ classificacoes, automacoes: [named] })).toEqual({
      codigo: 'F-3',
      categoria_id: 'k1',
      classificacoes: { Quiosque: 'c1' },
      automacoes: [{ ordem: 1, confirmado: false, formulario_destino_id: 'f1', designado_usuario_id: 'ana' }],
    });
  });

  it('when a form is imported, preselects no inactive category, classification or form', () => {
    // The server reports these records as FOUND, but their ids aren't among the offered ones. Both
    // conditions must hold for a preselection, so the ids become empty.
    const gone = {
      categoria: { status: 'FOUND', id: 'inactive', sugerida: 'Antiga' },
      classificacoes: [{ status: 'FOUND', id: 'inactive', sugerida: 'Quiosque' }],
      automacoes: [{ ...named, candidato: { id: 'inactive' } }],
    };
    expect(suggested(gone)).toMatchObject({
      categoria_id: '',
      classificacoes: { Quiosque: '' },
      automacoes: [{ ordem: 1, confirmado: false }],
    });
  });
});

test('an imported automatic action must be confirmed again after its form or assignee was changed', () => {
  const confirmed = {
    ordem: 1,
    confirmado: true,
    formulario_destino_id: 'f1',
    designado_usuario_id: 'ana',
  };
  const [action] = parsePreview({ automacoes: [named] }).dependencias.automacoes as [PackageAction];
  expect(canConfirmMapping(action, confirmed)).toBe(true);
  // The change of form alone withdraws the confirmation; Ana is dropped in addition because she
  // may not execute f2.
  const elsewhere = assignFormToImportedAction(confirmed, 'f2', options.usuarios);
  expect(elsewhere).toEqual({ ordem: 1, confirmado: false, formulario_destino_id: 'f2' });
  const nobody = assignUserToImportedAction(confirmed, '');
  expect(nobody.confirmado).toBe(false);
  expect([elsewhere, nobody].map((mapping) => canConfirmMapping(action, mapping))).toEqual([false, false]);
  // The same mapping without a user can be confirmed here, as only the rule USUARIO_ESPECIFICO
  // demands one.
  expect(canConfirmMapping({ ...action, designadoRegra: 'MESMO_DESIGNADO_ORIGEM' }, nobody)).toBe(true);
});

// Covers both sides of the size limit, one byte apart. The first name also shows that the
// extension may be in capitals, the last that `.htm` is not enough.
test.each([
  ['modelo.XML', 15 * 1024 ** 2, ''],
  ['modelo.html', 15 * 1024 ** 2 + 1, 'O arquivo excede o limite máximo de 15 MB.'],
  ['modelo.htm', 1, 'Selecione um arquivo válido com extensão .html ou .xml.'],
])('importing the file %s of %i bytes shows the error "%s"', (name, size, error) => {
  expect(validatePackageFile({ name, size })).toBe(error);
});
