/**
 * Content of an exported form. Records that stay in the Portal, such as its category, are included by name, not by id.
 */
import type { AutomationAction } from '../../../../src/form/authoring/automationRecords';
import type { FormSettings, VisibilityType } from '../../../../src/form/authoring/records';
import type { FormSection } from '../../../../src/form/records/formRecords';
import type { Portal } from '../../data/backendData';
import type { StoredFile } from '../../data/files';
import type { Form } from '../../data/forms';
import { Failure } from '../../http/failures';
import { questionsIn } from '../parts';

/**
 * Written into every package and compared for strict equality when one is read. After a change of
 * this value, packages that carry the former one are refused with 422.
 */
export const FORMAT_VERSION = '1';

/**
 * These member names are the file format: the object is written with JSON.stringify and read back
 * with JSON.parse. Renaming or removing a member therefore calls for a new FORMAT_VERSION.
 */
export interface PackageContent {
  versao: string;
  formulario: Omit<FormSettings, 'categoria_id'>;
  categoria: string;
  visibilidade_tipo: VisibilityType;
  /**
   * Sections, questions and options keep their original ids here, so that rules and action
   * conditions still point to them. The import replaces the ids consistently.
   */
  secoes: FormSection[];
  /**
   * Null if the form has no automation. The order of acoes matters, as preview and import both
   * identify an action by its position, counted from 1.
   */
  automacao: { ativa: boolean; acoes: PackedAction[] } | null;
}

/** Without users: who gets the executions is chosen again after the import. */
export interface PackedAction
  extends Omit<
    AutomationAction,
    | 'classificacao_id'
    | 'formulario_destino_id'
    | 'designado_usuario_id'
    | 'designado_usuario_nome'
    | 'convergencia_grupo_id'
    | 'convergencia_participante_formulario_ids'
  > {
  /**
   * Whether this is present decides how the import links the action: by the chosen classification
   * if it is, else by the mapping for the action's position.
   */
  classificacao?: string;
  formulario_destino?: { codigo: string; nome: string };
}

/** By the paths that the questions contain. */
export type PackageImages = Map<string, Pick<StoredFile, 'bytes'>>;

export interface FormPackage {
  content: PackageContent;
  images: PackageImages;
}

/**
 * Settings are picked one by one, so a new setting of a form has to be added here to be exported.
 * The sections are the form's own objects, not copies, so the package must not be modified.
 */
export function createFormPackage(portal: Portal, form: Form): FormPackage {
  const { codigo, nome, descricao, ativo, geolocalizacao_modo, mostrar_pontuacao } = form;
  const { exige_revisao_superior, dispensar_revisao_quando_executor_revisor, automacao } = form;
  const content: PackageContent = {
    versao: FORMAT_VERSION,
    formulario: {
      codigo,
      nome,
      descricao,
      ativo,
      geolocalizacao_modo,
      mostrar_pontuacao,
      exige_revisao_superior,
      dispensar_revisao_quando_executor_revisor,
    },
    categoria: portal.categorias_formularios.get(form.categoria_id)?.nome ?? '',
    visibilidade_tipo: form.visibilidade.tipo,
    secoes: form.secoes,
    automacao: automacao && {
      ativa: automacao.ativa,
      acoes: automacao.acoes.map((action) => toPackedAction(portal, action)),
    },
  };
  return { content, images: collectImages(portal, form) };
}

function toPackedAction(portal: Portal, action: AutomationAction): PackedAction {
  const {
    classificacao_id,
    formulario_destino_id,
    designado_usuario_id: _user,
    convergencia_grupo_id: _group,
    convergencia_participante_formulario_ids: _participants,
    ...packed
  } = action;
  const classification = portal.classificacoes.get(classificacao_id ?? '');
  const destination = portal.formularios.get(formulario_destino_id ?? '');
  // If a lookup finds no record, the spread of undefined adds no member, and the action is
  // exported without that name.
  return {
    ...packed,
    ...(classification && { classificacao: classification.nome }),
    ...(destination && { formulario_destino: { codigo: destination.codigo, nome: destination.nome } }),
  };
}

/**
 * Keys are the paths from the questions, so two questions with the same path share one entry.
 */
function collectImages(portal: Portal, form: Form): PackageImages {
  const images: PackageImages = new Map();
  for (const { id, titulo, imagem_ilustrativa_caminho: path } of questionsIn(form)) {
    if (!path) continue;
    const image = portal.imagens_perguntas.get(path);
    if (!image) {
      // One missing image stops the whole export, so that no package lacks a picture that its
      // questions refer to. The details name the question for the user.
      throw new Failure(409, 'QUESTION_IMAGE_MISSING', 'A imagem de uma pergunta não foi encontrada.', {
        pergunta_id: id,
        pergunta_titulo: titulo,
      });
    }
    images.set(path, image);
  }
  return images;
}
