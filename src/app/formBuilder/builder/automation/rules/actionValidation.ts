/*
 * Validates a single action and detects duplicates within a list of them. Validation starts with
 * the fields that all actions share and hands over to narrower checks for new executions and for
 * conditions, merging their errors into one object keyed by field name. Detection compares
 * fingerprints made only from what an action does and when its condition holds, so it works on
 * drafts that are still incomplete.
 */
import { phrase } from '../../../../../text/words/agreement';
import { formValueFingerprint } from '../../../../core/saving/edits/edits';
import type { PortalWords } from '../../../../core/vocabulary/portalWords';
import type { FieldErrors } from '../../../../core/widgets/forms/focusFormField';
import { filterUsersAllowedForForm } from '../../../assigneeRules';
import { type AutomationActionDraft, type AutomationReferences, isClassificationAction } from './actionDraft';
import { validateCondition } from './conditions';

export const INVALID_COUNT_TEXT = 'Informe um número inteiro maior que zero.';

/**
 * Returns an empty object for a valid action. A failed check adds its entry and a passed one
 * spreads false, which adds nothing. Entries appear in the order of the checks, and the tests
 * compare that order.
 */
export function validateAutomationAction(
  action: AutomationActionDraft,
  references: AutomationReferences,
  words: PortalWords,
): FieldErrors {
  // An action set to run under a condition but without one is validated as an empty condition, so
  // the user is told to choose a source.
  const { tipo, runs, condicao = {}, classificacao_id } = action;
  return {
    ...(!tipo && { tipo: 'Selecione a ação.' }),
    ...(tipo === 'CRIAR_EXECUCAO' && validateNewExecution(action, references, words)),
    ...(isClassificationAction(action) &&
      !classificacao_id && { classificacao_id: `Selecione ${phrase('a', words.classification)}.` }),
    ...(!runs && { runs: 'Selecione quando executar.' }),
    ...(runs === 'CONDICAO' && validateCondition(condicao, references.questions)),
  };
}

function validateNewExecution(
  action: AutomationActionDraft,
  { options }: AutomationReferences,
  { form }: PortalWords,
): FieldErrors {
  // The default makes an unfilled count fail the test for a positive whole number below, just as
  // 2.5 does.
  const { formulario_destino_id: destinationId, programacao_quantidade: count = 0 } = action;
  // Checks eligibility, not just presence: a person who was valid for one form is reported again
  // if they can't fill the current destination.
  const isPersonMissing =
    action.designado_regra === 'USUARIO_ESPECIFICO' &&
    !filterUsersAllowedForForm(options.usuarios, destinationId).some(
      ({ id }) => id === action.designado_usuario_id,
    );
  return {
    ...(!destinationId && { formulario_destino_id: `Selecione ${phrase('a', form)} destino.` }),
    ...(action.programacao_modo === 'APOS_PERIODO' &&
      !(Number.isInteger(count) && count > 0) && { programacao_quantidade: INVALID_COUNT_TEXT }),
    // the blank text only marks the field in red, as its label already says what is missing
    ...(action.programacao_modo === 'APOS_PERIODO' &&
      !action.programacao_unidade && { programacao_unidade: ' ' }),
    ...(action.retornar_tarefa_anterior &&
      action.runs !== 'CONDICAO' && {
        retornar_tarefa_anterior:
          'Use com condição configurada para iniciar uma nova rodada do mesmo processo.',
      }),
    ...(!action.designado_regra && { designado_regra: 'Selecione como resolver o Designado.' }),
    ...(isPersonMissing && {
      designado_usuario_id: `Selecione um usuário elegível para ${phrase('a', form)} destino.`,
    }),
  };
}

/** Returns the ids of actions with the same effect and condition, whatever their schedule. */
export function findDuplicatedActions(actions: readonly AutomationActionDraft[]): Set<string> {
  // Remembers the first action with each fingerprint, since it turns out to be a duplicate only
  // when a second one appears. For actions 1, 2 and 3 where 1 and 3 match, the result is 1 and 3.
  const firstByFingerprint = new Map<string, string>();
  const duplicated = new Set<string>();
  for (const action of actions) {
    const fingerprint = actionFingerprint(action);
    const first = firstByFingerprint.get(fingerprint);
    if (first === undefined) firstByFingerprint.set(fingerprint, action.id);
    else duplicated.add(first).add(action.id);
  }
  return duplicated;
}

/**
 * The id, the schedule and whether the action is active are left out, so two actions planned for
 * different days still match. Flags are made boolean because unset and false mean the same. Option
 * ids are compared as a set: ['y', 'x'] and ['x', 'y'] give the same text, and toSorted leaves the
 * draft's own array as it was. A field added to actions has to be listed here if it changes their
 * effect.
 */
function actionFingerprint({ condicao, ...action }: AutomationActionDraft): string {
  return formValueFingerprint([
    action.tipo,
    action.formulario_destino_id,
    action.classificacao_id,
    action.designado_regra,
    action.designado_usuario_id,
    Boolean(action.anexar_pdf_origem),
    Boolean(action.aguardar_convergencia),
    Boolean(action.retornar_tarefa_anterior),
    action.convergencia_grupo_id ?? action.convergencia_grupo_nome,
    // the question's type may have changed between the two actions
    condicao && { ...condicao, pergunta_tipo: null, opcao_ids: condicao.opcao_ids?.toSorted() },
  ]);
}
