/** How the references of a package are tied to what this Portal has. */
import type { ReferenceOptions } from '../../../form/authoring/automationOptions';
import type {
  ActionMapping,
  PackageAction,
  PackageMappings,
  PackagePreview,
  PackageReference,
} from '../../../form/authoring/formPackage';
import { designable } from '../designations';

type Users = ReferenceOptions['usuarios'];

/** What the server has found here, as far as it can still be chosen. */
export function suggestedMappings(
  { codigoNovoSugerido, dependencias }: PackagePreview,
  { formularios, classificacoes, usuarios }: ReferenceOptions,
  categories: { id: string }[],
): PackageMappings {
  return {
    codigo: codigoNovoSugerido,
    categoria_id: foundIn(categories, dependencias.categoria),
    classificacoes: Object.fromEntries(
      dependencias.classificacoes.map((reference) => [
        reference.sugerida,
        foundIn(classificacoes, reference),
      ]),
    ),
    automacoes: dependencias.automacoes.map(({ ordem, candidato, designadoCandidato }) => {
      const unmapped: ActionMapping = {
        ordem,
        confirmado: false,
        designado_usuario_id: designadoCandidato.id,
      };
      const target = formularios.find(({ id }) => id === candidato.id);
      return withDestination(unmapped, target?.id ?? '', usuarios);
    }),
  };
}

function foundIn(offered: { id: string }[], { status, id }: PackageReference): string {
  return status === 'FOUND' && offered.some((option) => option.id === id) ? id : '';
}

/** Another form asks for another confirmation, and perhaps for another person. */
export function withDestination(mapping: ActionMapping, formId: string, users: Users): ActionMapping {
  const person = designable(users, formId).find(({ id }) => id === mapping.designado_usuario_id);
  return {
    ordem: mapping.ordem,
    confirmado: false,
    ...(formId && { formulario_destino_id: formId }),
    ...(formId && person && { designado_usuario_id: person.id }),
  };
}

export function withPerson(mapping: ActionMapping, userId: string): ActionMapping {
  return {
    ...mapping,
    confirmado: mapping.confirmado && userId !== '',
    designado_usuario_id: userId || undefined,
  };
}

export function mayBeConfirmed({ designadoRegra }: PackageAction, mapping: ActionMapping): boolean {
  const needsPerson = designadoRegra === 'USUARIO_ESPECIFICO';
  return Boolean(mapping.formulario_destino_id && (mapping.designado_usuario_id || !needsPerson));
}
