/**
 * A sample process with two forms: a finished repair creates a check three working days later, and a failed check
 * creates another repair.
 */
import type { AutomationAction } from '../../../../src/form/authoring/automationRecords';
import type { Portal } from '../../data/backendData';
import type { Form } from '../../data/forms';
import { SampleRandom } from '../random';
import { addProcess } from './processes';

/**
 * Needs both forms in the portal already, and changes them in place by setting their automation.
 */
export function addMaintenanceProcess(portal: Portal): void {
  const random = new SampleRandom('maintenance');
  const [repair, check] = [getFormByCode(portal, 'MANUTENCAO'), getFormByCode(portal, 'CONFERENCIA')];
  // Found by position, so the first question of the check has to stay the yes/no question that the
  // condition below reads.
  const stillWorks = check.secoes[0]?.questions[0];

  // Created on the repair and aimed at the check, three working days later.
  const orderCheck = buildFollowUpAction(random.id(), check, {
    programacao_modo: 'APOS_PERIODO',
    programacao_quantidade: 3,
    programacao_unidade: 'DIAS_UTEIS',
    anexar_pdf_origem: true,
  });
  // Applies when the question is answered with no, and leads back to the repair.
  const sendBack = buildFollowUpAction(random.id(), repair, {
    retornar_tarefa_anterior: true,
    condicao: {
      fonte: 'RESPOSTA',
      pergunta_id: stillWorks?.id,
      pergunta_tipo: 'SIM_NAO',
      operador: 'EQ',
      valor_booleano: false,
    },
  });
  repair.automacao = { id: random.id(), ativa: true, acoes: [orderCheck] };
  check.automacao = { id: random.id(), ativa: true, acoes: [sendBack] };

  // The stages are named after their forms, and the transitions use those names. They also reuse
  // the ids of the actions and automations above, which ties each arrow of the process to the
  // action behind it.
  addProcess(portal, random, {
    nome: 'Reparo com conferência',
    stages: [repair, check].map((form) => [form.nome, form]),
    transitions: [
      { from: repair.nome, to: check.nome, id: orderCheck.id, automacao_id: repair.automacao.id },
      {
        from: check.nome,
        to: repair.nome,
        id: sendBack.id,
        automacao_id: check.automacao.id,
        modo: 'RETORNO',
      },
    ],
  });
}

/**
 * Throws for an unknown code, so a missing form shows up at once.
 */
export function getFormByCode(portal: Portal, code: string): Form {
  const form = [...portal.formularios.values()].find(({ codigo }) => codigo === code);
  if (!form) throw new Error(`There is no form ${code}.`);
  return form;
}

/**
 * `details` comes last and replaces the defaults, as with `APOS_PERIODO` in place of `DATA_ATUAL`
 * for the check.
 */
export const buildFollowUpAction = (
  id: string,
  form: Form,
  details: Partial<AutomationAction>,
): AutomationAction => ({
  id,
  tipo: 'CRIAR_EXECUCAO',
  ativa: true,
  programacao_modo: 'DATA_ATUAL',
  formulario_destino_id: form.id,
  designado_regra: 'MESMO_DESIGNADO_ORIGEM',
  anexar_pdf_origem: false,
  aguardar_convergencia: false,
  retornar_tarefa_anterior: false,
  ...details,
});
