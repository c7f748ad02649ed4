/** Maps what a package refers to (category, classifications, forms, users) to records of this Portal. */
import type { ReferenceOptions } from '../../../form/authoring/automationOptions';
import type {
  ActionMapping,
  PackageAction,
  PackageMappings,
  PackagePreview,
  PackageReference,
} from '../../../form/authoring/formPackage';
import { filterUsersAllowedForForm } from '../assigneeRules';

type Users = ReferenceOptions['usuarios'];

/** Preselects the records that the server has found in this Portal, if they can still be selected. */
export function buildSuggestedMappings(
  { codigoNovoSugerido, dependencias }: PackagePreview,
  { formularios, classificacoes, usuarios }: ReferenceOptions,
  categories: { id: string }[],
): PackageMappings {
  return {
    codigo: codigoNovoSugerido,
    categoria_id: findSuggestedRecordId(categories, dependencias.categoria),
    classificacoes: Object.fromEntries(
      dependencias.classificacoes.map((reference) => [
        reference.sugerida,
        findSuggestedRecordId(classificacoes, reference),
      ]),
    ),
    automacoes: dependencias.automacoes.map(({ ordem, candidato, designadoCandidato }) => {
      const unmapped: ActionMapping = {
        ordem,
        confirmado: false,
        designado_usuario_id: designadoCandidato.id,
      };
      const target = formularios.find(({ id }) => id === candidato.id);
      return assignFormToImportedAction(unmapped, target?.id ?? '', usuarios);
    }),
  };
}

function findSuggestedRecordId(offered: { id: string }[], { status, id }: PackageReference): string {
  return status === 'FOUND' && offered.some((option) => option.id === id) ? id : '';
}

/**
 * Changes the form of an action. The action must then be confirmed again, and an assignee who can't execute the form is
 * removed.
 */
export function assignFormToImportedAction(
  mapping: ActionMapping,
  formId: string,
  users: Users,
): ActionMapping {
  const person = filterUsersAllowedForForm(users, formId).find(
    ({ id }) => id === mapping.designado_usuario_id,
  );
  return {
    ordem: mapping.ordem,
    confirmado: false,
    ...(formId && { formulario_destino_id: formId }),
    ...(formId && person && { designado_usuario_id: person.id }),
  };
}

export function assignUserToImportedAction(mapping: ActionMapping, userId: string): ActionMapping {
  return {
    ...mapping,
    confirmado: mapping.confirmado && userId !== '',
    designado_usuario_id: userId || undefined,
  };
}

export function canConfirmMapping({ designadoRegra }: PackageAction, mapping: ActionMapping): boolean {
  const needsPerson = designadoRegra === 'USUARIO_ESPECIFICO';
  return Boolean(mapping.formulario_destino_id && (mapping.designado_usuario_id || !needsPerson));
}
