/** Settings that are saved with the form itself, unlike its questions and automation. */
import { FORM_CODE_HINT, FORM_CODE_PATTERN } from '../../../../../form/authoring/formCode';
import type { FormRecord, FormSettings, FormVisibility } from '../../../../../form/authoring/records';
import { countText } from '../../../../../text/numbers';
import type { FieldErrors } from '../../../../core/widgets/forms/focusFormField';

export const toFormSettings = (form: FormRecord): FormSettings => ({
  codigo: form.codigo,
  nome: form.nome,
  descricao: form.descricao,
  categoria_id: form.categoria_id,
  ativo: form.ativo,
  geolocalizacao_modo: form.geolocalizacao_modo,
  mostrar_pontuacao: form.mostrar_pontuacao,
  exige_revisao_superior: form.exige_revisao_superior,
  dispensar_revisao_quando_executor_revisor: form.dispensar_revisao_quando_executor_revisor,
});

export function buildFormSettingsRequest(settings: FormSettings): FormSettings {
  const { exige_revisao_superior, dispensar_revisao_quando_executor_revisor } = settings;
  return {
    ...settings,
    codigo: settings.codigo.trim(),
    nome: settings.nome.trim(),
    descricao: settings.descricao?.trim() || null,
    // a review can only be skipped if it is required
    dispensar_revisao_quando_executor_revisor:
      exige_revisao_superior && dispensar_revisao_quando_executor_revisor,
  };
}

/** Errors in the order of the fields, as the first one is also shown as a notice. */
export function validateFormSettings(settings: FormSettings): FieldErrors {
  const { codigo, nome, categoria_id } = buildFormSettingsRequest(settings);
  const isCode = FORM_CODE_PATTERN.test(codigo);
  return {
    ...(!isCode && { codigo: codigo ? FORM_CODE_HINT : 'Código é obrigatório.' }),
    ...(!categoria_id && { categoria_id: 'Selecione uma categoria.' }),
    ...(nome.length < 2 && { nome: 'Informe um nome com pelo menos 2 caracteres.' }),
  };
}

/** Describes who can execute the form. The number of users or teams is added once they are loaded. */
export function describeFormVisibility(form: FormRecord, visibility: FormVisibility | undefined): string {
  const formatRestriction = (list: unknown[] | undefined, singular: string, plural: string) =>
    `Restrito a ${list ? countText(list.length, singular, plural) : plural}`;
  switch (visibility?.visibilidade_tipo ?? form.visibilidade_tipo) {
    case 'ESTRUTURAS_ESPECIFICAS':
      return formatRestriction(visibility?.estruturas, 'equipe/estrutura', 'equipes/estruturas');
    case 'USUARIOS_ESPECIFICOS':
      return formatRestriction(visibility?.usuarios, 'usuário específico', 'usuários específicos');
    default:
      return 'Liberado para todos os usuários';
  }
}
