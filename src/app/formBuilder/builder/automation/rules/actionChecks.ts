/*
 * Checks a draft action before it is accepted and finds actions that repeat each other. The checks
 * build one object of error texts keyed by field name, where a valid field has no entry, so an
 * empty object means that nothing is wrong. Duplicates are found separately, across a whole list,
 * by reducing each action to a text that is equal for actions with the same meaning.
 */
import { phrase } from '../../../../../text/words/agreement';
import { formValueFingerprint } from '../../../../core/saving/edits/edits';
import type { PortalWords } from '../../../../core/vocabulary/portalWords';
import type { FieldErrors } from '../../../../core/widgets/forms/focusFormField';
import { designable } from '../../../designations';
import { type ActionDraft, isAboutClassification, type References } from './actionDraft';
import { conditionErrors } from './conditions';

export const COUNT_MISTAKE = 'Informe um número inteiro maior que zero.';

/**
 * Each check yields either false, which adds nothing when spread, or an object with one or more
 * errors. Only the checks that suit the chosen type run, so a draft without a type isn't also told
 * that its form is missing.
 */
export function actionErrors(action: ActionDraft, references: References, words: PortalWords): FieldErrors {
  const { tipo, runs, condicao = {}, classificacao_id } = action;
  return {
    ...(!tipo && { tipo: 'Selecione a ação.' }),
    ...(tipo === 'CRIAR_EXECUCAO' && newExecutionErrors(action, references, words)),
    ...(isAboutClassification(action) &&
      !classificacao_id && { classificacao_id: `Selecione ${phrase('a', words.classification)}.` }),
    ...(!runs && { runs: 'Selecione quando executar.' }),
    ...(runs === 'CONDICAO' && conditionErrors(condicao, references.questions)),
  };
}

function newExecutionErrors(
  action: ActionDraft,
  { options }: References,
  { form }: PortalWords,
): FieldErrors {
  // A count that isn't filled reads as 0, so it fails the same test as 0, -1 or 2.5.
  const { formulario_destino_id: destinationId, programacao_quantidade: count = 0 } = action;
  // True when no person is chosen, and also when the chosen one isn't among those that designable
  // returns for the destination.
  const isPersonMissing =
    action.designado_regra === 'USUARIO_ESPECIFICO' &&
    !designable(options.usuarios, destinationId).some(({ id }) => id === action.designado_usuario_id);
  return {
    ...(!destinationId && { formulario_destino_id: `Selecione ${phrase('a', form)} destino.` }),
    ...(action.programacao_modo === 'APOS_PERIODO' &&
      !(Number.isInteger(count) && count > 0) && { programacao_quantidade: COUNT_MISTAKE }),
    // the blank text only marks the field in red: its label already says what is missing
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
export function duplicatedActions(actions: readonly ActionDraft[]): Set<string> {
  // Maps each meaning to the id of the first action that has it. With equal actions a, b and c, a
  // is only remembered, b adds both a and b, and c adds a again, which the set ignores, and then
  // itself.
  const firstByMeaning = new Map<string, string>();
  const duplicated = new Set<string>();
  for (const action of actions) {
    const meaning = meaningOf(action);
    const first = firstByMeaning.get(meaning);
    if (first === undefined) firstByMeaning.set(meaning, action.id);
    else duplicated.add(first).add(action.id);
  }
  return duplicated;
}

/**
 * Unset flags count as false, and the option ids are sorted in a copy, so neither a missing flag
 * nor the order of picking makes two actions differ. A group without an id is told apart by its
 * name.
 */
function meaningOf({ condicao, ...action }: ActionDraft): string {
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
    condicao && { ...condicao, opcao_ids: condicao.opcao_ids?.toSorted() },
  ]);
}
