/** Creates a new form from an exported one. Nothing is stored until everything is validated. */
import { randomUUID } from 'node:crypto';
import type { AutomationAction, AutomationCondition } from '../../../../src/form/authoring/automationRecords';
import { isRecord } from '../../../../src/text/data/records';
import type { Portal } from '../../data/backendData';
import type { Form } from '../../data/forms';
import { toStoredFile } from '../../executions/filling/media';
import { Body } from '../../http/body';
import { Failure } from '../../http/failures';
import type { Service } from '../../service';
import { parseAction } from '../automation';
import { copySections, createIdMapper, type IdMapper, setQuestionImage } from '../copies';
import { assertCodeUnused, buildForm, parseFormSettings } from '../settings';
import type { FormPackage, PackageContent, PackedAction } from './content';

/**
 * The mappings hold the user's choices: the code, the category, a classification for each name and
 * a target for each action. The function links the actions first, then copies the sections, and
 * adds the form to the Portal last.
 */
export function importFormPackage(
  { data, clock }: Service,
  portal: Portal,
  { content, images }: FormPackage,
  mappings: Body,
): Form {
  // Comes before parseFormSettings, which would refuse a wrong category with a more general error.
  assertCategoryExists(portal, mappings.optionalText('categoria_id'));
  // The user can replace just these two settings; the others come from the package.
  const codes = { codigo: mappings.value('codigo'), categoria_id: mappings.value('categoria_id') };
  const settings = parseFormSettings(portal, codes, content.formulario);
  // parseFormSettings checks the pattern of the code but not whether another form has it.
  assertCodeUnused(portal, settings.codigo);

  // Conditions and sections must share this mapper. A condition is copied before its question, and
  // the id it receives is the one that the question's copy gets later.
  const idOfCopy = createIdMapper();
  const form = buildForm(settings, clock.timestamp());
  // Just the type is taken over. The lists of teams and users stay empty, as the package doesn't
  // contain them.
  form.visibilidade.tipo = content.visibilidade_tipo;
  form.automacao = importAutomation(content.automacao, (action, ordem) => {
    const condicao = action.condicao && copyCondition(action.condicao, idOfCopy);
    const copy = { ...action, id: randomUUID(), ...(condicao && { condicao }) };
    return copy.classificacao === undefined
      ? linkAction(copy, getActionMapping(mappings, ordem))
      : linkClassification(portal, copy, mappings.value('classificacoes'));
  });
  // Runs after the actions were linked, because setQuestionImage writes to the Portal at once and
  // a refused mapping must not leave images behind. A question whose path isn't in the package
  // stays without an image.
  form.secoes = copySections(content.secoes, idOfCopy, form.updated_at, (question, path) => {
    const image = images.get(path);
    if (image) setQuestionImage(portal, question, toStoredFile(clock, image.bytes));
  });
  portal.formularios.set(form.id, form);
  return form;

  /**
   * Links an imported action to forms and users of this Portal. If something is missing, the action stays inactive
   * until a user completes it.
   */
  function linkAction({ formulario_destino: _, ...action }: PackedAction, mapping: Body): AutomationAction {
    // Actions of other types need no destination form or user, so they are imported without a
    // mapping.
    if (action.tipo !== 'CRIAR_EXECUCAO') return action;
    const formulario_destino_id = mapping.optionalText('formulario_destino_id');
    const designado_usuario_id = mapping.optionalText('designado_usuario_id');
    const lacksUser = action.designado_regra === 'USUARIO_ESPECIFICO' && !designado_usuario_id;
    // The action is linked as chosen only if the user confirmed it, chose a form and, where the
    // rule names a specific user, chose that user as well. Otherwise it is kept but switched off
    // below.
    if (mapping.value('confirmado') === true && formulario_destino_id && !lacksUser) {
      const linked = { ...action, formulario_destino_id, designado_usuario_id };
      return parseAction(data, portal, form, new Body(linked));
    }
    // A chosen form that exists is kept even for an inactive action, so that part of the choice
    // isn't lost. An unknown id is left out.
    const isKnown = formulario_destino_id !== null && portal.formularios.has(formulario_destino_id);
    return { ...action, ativa: false, ...(isKnown && { formulario_destino_id }) };
  }
}

function assertCategoryExists(portal: Portal, id: string | null): void {
  if (id === null) throw new Failure(422, 'CATEGORY_MAPPING_REQUIRED', 'Escolha a categoria do formulário.');
  if (!portal.categorias_formularios.has(id)) {
    throw new Failure(422, 'CATEGORY_NOT_FOUND', 'A categoria escolhida não existe neste Portal.');
  }
}

function importAutomation(
  automation: PackageContent['automacao'],
  importAction: (action: PackedAction, ordem: number) => AutomationAction | null,
): Form['automacao'] {
  if (!automation) return null;
  // The number is the position in the package, not in the result. If the second of three actions
  // is dropped, the third is still looked up as 3, as in the preview.
  const acoes = automation.acoes.flatMap((action, index) => importAction(action, index + 1) ?? []);
  // An automation that lost all its actions is stored as inactive.
  return { id: randomUUID(), ativa: automation.ativa && acoes.length > 0, acoes };
}

function getActionMapping(mappings: Body, ordem: number): Body {
  // The number is compared strictly, and the first matching entry wins. Without an entry the
  // mapping is empty, so an action that needs a destination becomes inactive.
  const mapping = mappings.list('automacoes').find((entry) => isRecord(entry) && entry.ordem === ordem);
  return new Body(mapping ?? {});
}

/** If the user chose no classification for it, the action isn't imported. */
function linkClassification(
  portal: Portal,
  { classificacao = '', formulario_destino: _, ...action }: PackedAction,
  choices: unknown,
): AutomationAction | null {
  // Names come from the package, so they are looked up in a Map of own entries. Plain property
  // access would find inherited members for a name such as constructor.
  const chosen = new Map(isRecord(choices) ? Object.entries(choices) : []).get(classificacao);
  if (chosen === '') return null;
  // A name without any entry is refused here, unlike one for which the user declined a
  // classification.
  if (typeof chosen !== 'string' || !portal.classificacoes.has(chosen)) {
    throw new Failure(422, 'CLASSIFICATION_NOT_FOUND', `Escolha o que corresponde a “${classificacao}”.`);
  }
  return { ...action, classificacao_id: chosen };
}

/**
 * Replaces the ids that are present and leaves the other members as they are, so an absent or null
 * id stays so.
 */
function copyCondition(condition: AutomationCondition, idOfCopy: IdMapper): AutomationCondition {
  const { pergunta_id, opcao_id, opcao_ids } = condition;
  return {
    ...condition,
    ...(pergunta_id && { pergunta_id: idOfCopy(pergunta_id) }),
    ...(opcao_id && { opcao_id: idOfCopy(opcao_id) }),
    ...(opcao_ids && { opcao_ids: opcao_ids.map(idOfCopy) }),
  };
}
