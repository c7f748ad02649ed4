/*
 * Checks the rules for automatic actions against the shared sample references: which fields are
 * reported as wrong, which actions count as duplicates, and how changing one setting adjusts
 * others. Most cases start from one valid draft and override a few fields, so a failure points at
 * the overridden ones. The convergence cases go further and pass the result of one change into the
 * next, as a user would while editing.
 */
import { describe, expect, it, test } from 'vitest';
import { toPortalWords } from '../../../../core/vocabulary/portalWords';
import { DEFAULT_VOCABULARY } from '../../../../core/vocabulary/vocabulary';
import { type AutomationActionDraft, changeActionSchedule, changeActionType } from './actionDraft';
import { findDuplicatedActions, validateAutomationAction } from './actionValidation';
import {
  changeFormOfNewExecution,
  getAwaitedFormIds,
  toggleAwaitedForm,
  toggleReturnToEarlierTask,
  toggleWaitForRelatedTasks,
} from './convergence';
import { references } from './testReferences';

/**
 * A complete draft: the first row of the table below overrides nothing and expects no errors. The
 * other rows rely on this to report only what they break.
 */
const creates: AutomationActionDraft = {
  id: 'a',
  ativa: true,
  tipo: 'CRIAR_EXECUCAO',
  runs: 'SEMPRE',
  formulario_destino_id: 'conferencia',
  designado_regra: 'MESMO_DESIGNADO_ORIGEM',
};
/**
 * Deliberately lacks a count, so that the table can test both a missing count and one of 2.5.
 */
const inDays = { programacao_modo: 'APOS_PERIODO', programacao_unidade: 'DIAS' } as const;
const named = { designado_regra: 'USUARIO_ESPECIFICO', designado_usuario_id: 'ana' } as const;

// Each row gives the overrides and the fields expected to fail. Ana is accepted for conferencia
// but not for visita, so the same person fails once the form changes. Without a type, only tipo
// and runs are reported, because the checks for new executions are skipped.
test.each<[Partial<AutomationActionDraft>, string[]]>([
  [{}, []],
  [{ tipo: undefined, runs: undefined }, ['tipo', 'runs']],
  [
    { formulario_destino_id: undefined, designado_regra: undefined },
    ['formulario_destino_id', 'designado_regra'],
  ],
  [named, []],
  [{ ...named, formulario_destino_id: 'visita' }, ['designado_usuario_id']],
  [{ ...inDays, programacao_quantidade: 2.5 }, ['programacao_quantidade']],
  [inDays, ['programacao_quantidade']],
  [{ programacao_modo: 'APOS_PERIODO', programacao_quantidade: 3 }, ['programacao_unidade']],
  [{ retornar_tarefa_anterior: true }, ['retornar_tarefa_anterior']],
  [{ tipo: 'ASSOCIAR_CLASSIFICACAO' }, ['classificacao_id']],
  [{ tipo: 'INATIVAR_ALVO', runs: 'CONDICAO' }, ['fonte']],
])('an automatic action with %j has errors in the fields %j', (details, missing) => {
  const errors = validateAutomationAction(
    { ...creates, ...details },
    references,
    toPortalWords(DEFAULT_VOCABULARY),
  );
  // Compares the order too, which follows the order in which the validation adds its errors.
  expect(Object.keys(errors)).toEqual(missing);
});

it('finds duplicate actions of an automation, even if they are planned for different days', () => {
  const condicao = { fonte: 'RESPOSTA', opcao_ids: ['x', 'y'] } as const;
  const conditional: AutomationActionDraft = {
    ...creates,
    runs: 'CONDICAO',
    condicao: { ...condicao, opcao_ids: ['x', 'y'], pergunta_tipo: 'ESCOLHA_UNICA' },
  };
  // Actions 1 and 2 differ only in schedule, in being active and in false against an unset flag,
  // none of which counts. Action 3 attaches the PDF, so it stands alone. Actions 4 and 5 match
  // although their options are in another order and the question's type differs.
  const actions = [
    { ...creates, id: '1' },
    { ...changeActionSchedule(creates, 'APOS_PERIODO'), id: '2', ativa: false, anexar_pdf_origem: false },
    { ...creates, id: '3', anexar_pdf_origem: true },
    { ...conditional, id: '4' },
    {
      ...conditional,
      id: '5',
      condicao: { ...condicao, opcao_ids: ['y', 'x'], pergunta_tipo: 'LISTA_SUSPENSA' },
    },
  ];
  // The order is that of discovery: action 2 adds 1 and itself, then action 5 adds 4 and itself.
  expect([...findDuplicatedActions(actions)]).toEqual(['1', '2', '4', '5']);
});

describe('settings that depend on each other', () => {
  it('changing the type of an automatic action clears all its settings except when it runs', () => {
    const { id, ativa, runs } = creates;
    // The result also has condicao set to undefined, which toEqual treats as absent.
    expect(changeActionType(creates, 'ATIVAR_ALVO')).toEqual({ id, ativa, runs, tipo: 'ATIVAR_ALVO' });
  });

  it('changing the form of an automatic action removes an assignee who can’t fill the new form', () => {
    // The draft's rule isn't USUARIO_ESPECIFICO, so this also shows that the person is checked
    // whatever the rule is.
    const moved = (person: string) =>
      changeFormOfNewExecution({ ...creates, designado_usuario_id: person }, 'visita', references)
        .designado_usuario_id;
    expect([moved('ana'), moved('beto')]).toEqual([undefined, 'beto']);
  });

  it('an automatic action can wait for related tasks or return to an earlier one, but not both', () => {
    const waiting = toggleWaitForRelatedTasks(
      { ...creates, retornar_tarefa_anterior: true },
      true,
      references,
    );
    // Turning one setting on must turn the other off, so the test goes both ways, starting the
    // second change from the result of the first.
    expect(waiting).toMatchObject({ aguardar_convergencia: true, retornar_tarefa_anterior: false });
    expect(toggleReturnToEarlierTask(waiting, true)).toMatchObject({
      aguardar_convergencia: false,
      convergencia_grupo_id: undefined,
      retornar_tarefa_anterior: true,
    });
  });
});

describe('waiting for related tasks', () => {
  // Shared by the tests below, so the functions under test must return new drafts instead of
  // changing this one.
  const waiting = toggleWaitForRelatedTasks(creates, true, references);

  it('an automatic action that waits for related tasks joins its form’s group, or creates one', () => {
    expect(waiting).toMatchObject({
      convergencia_grupo_id: 'g1',
      convergencia_participante_formulario_ids: ['reparo', 'limpeza'],
    });
    // The sample data has no group for visita, so the action gets a name for a new group instead
    // of an id, and waits only for reparo.
    expect(changeFormOfNewExecution(waiting, 'visita', references)).toMatchObject({
      convergencia_grupo_id: undefined,
      convergencia_grupo_nome: 'Tarefas relacionadas → VISITA — visita',
      convergencia_participante_formulario_ids: ['reparo'],
    });
  });

  it('an automatic action without a group joins the group of the form that it has to wait for', () => {
    const alone = changeFormOfNewExecution(waiting, 'visita', references);
    // Adding limpeza moves the action into the existing group g2, whose name replaces the one made
    // up for the new group.
    const joined = toggleAwaitedForm(alone, 'limpeza', true, references);
    expect(joined).toMatchObject({ convergencia_grupo_id: 'g2', convergencia_grupo_nome: 'Mutirão' });
    expect(getAwaitedFormIds(joined, references)).toEqual(['reparo', 'limpeza']);
  });

  it('finds the forms that an automatic action waits for, even if the server names only its group', () => {
    const { convergencia_participante_formulario_ids: _, convergencia_grupo_id, ...named } = waiting;
    // The first draft has neither the participants nor the group's id, and the second gets the id
    // back. Both must lead to the same forms.
    for (const stored of [named, { ...named, convergencia_grupo_id }]) {
      expect(getAwaitedFormIds(stored, references)).toEqual(['reparo', 'limpeza']);
    }
  });
});
