/*
 * Tests automation after an execution is finished, on sample data. The first test goes through the
 * worker's HTTP calls: it answers a price survey, reads the proposed follow-ups, finishes, and
 * checks the new executions and the timeline. The second calls runAutomation directly, with two
 * forms whose actions wait for each other. Both count the Portal's executions before and after,
 * since a missing or doubled follow-up shows up there.
 */
import { expect, it } from 'vitest';
import type { AutomationAction } from '../../../../src/form/authoring/automationRecords';
import type { ExecutionStructure } from '../../../../src/form/records/executionRecords';
import { createClock } from '../../clock';
import { getPortalByName } from '../../data/backendData';
import type { TimelineEvent } from '../../data/executions';
import { getQuestionByTitle, TestWorker } from '../../field/testWorker';
import { SUPERMARKETS } from '../../sample/portals';
import { createSampleData } from '../../sample/sampleData';
import type { Service } from '../../service';
import { COMING_DAY } from '../../testing/comingDay';
import { runAutomation } from './runAutomation';

interface Proposal {
  acao_id: string;
  formulario_destino_nome: string;
}

it('creates the follow-up executions that the answers call for, but not again if finishing is repeated', async () => {
  const worker = await TestWorker.start();
  const portal = worker.server.backend.data.portals.get(worker.session.user.empresa_id);
  // A function, so that each call reads the Portal's executions afresh, including those created in
  // the meantime.
  const executions = () => [...(portal?.execucoes.values() ?? [])].map(({ record }) => record);
  const survey = executions().find(
    ({ formulario_nome, status, usuario_id }) =>
      formulario_nome === 'Pesquisa de preços' &&
      status === 'PENDENTE' &&
      usuario_id === worker.session.user.id,
  );
  if (!survey) throw new Error('The worker surveys prices.');
  const path = `/execucoes/${survey.id}` as const;
  // Questions are found by title in the survey's own snapshot, because the answer has to name the
  // question's id.
  const answer = (titulo: string, value: object) =>
    worker.call(`POST ${path}/respostas`, {
      pergunta_id: getQuestionByTitle(survey.formulario_snapshot, titulo).id,
      ...value,
    });
  // Asks anew each time, since the proposals depend on the answers given so far.
  const proposals = async () => (await worker.call<Proposal[]>(`GET ${path}/programacoes-automaticas`)).data;

  await answer('Concorrente visitado', { valor_texto: 'Atacadista' });
  for (const product of ['Arroz 5 kg (R$)', 'Feijão 1 kg (R$)', 'Óleo de soja 900 ml (R$)']) {
    await answer(product, { valor_numero: 9.5 });
  }
  // The coffee price is still unanswered, so the condition on it isn't met and just the
  // unconditional action is proposed.
  expect(await proposals()).toMatchObject([{ formulario_destino_nome: 'Produtos próximos do vencimento' }]);
  // 31 is just above the limit of 30 in the condition, which triggers the second action.
  await answer('Café 500 g (R$)', { valor_numero: 31 });
  const [next, visit] = await proposals();
  expect(visit).toMatchObject({ formulario_destino_nome: 'Anotação de visita', data_programada: null });

  const before = executions().length;
  // Sends a date for the first proposal only. The visit has none, so its due date falls back to
  // today.
  const finish = (data_programada: string) =>
    worker.call<ExecutionStructure>(`POST ${path}/finalizar`, {
      programacoes_automaticas: [{ acao_id: next?.acao_id, data_programada }],
    });
  // A date before today is refused, and the count below shows that this attempt created nothing.
  expect(await finish('2020-01-01')).toMatchObject({ status: 422 });
  // Finishing twice has to leave two new executions, not four.
  await finish(COMING_DAY);
  await finish(COMING_DAY);
  expect(executions()).toHaveLength(before + 2);
  // The follow-ups are created in the order of the form's actions, so the last but one is the one
  // with the chosen date.
  expect(executions().at(-2)).toMatchObject({ data_programada_data: COMING_DAY, alvo_id: survey.alvo_id });
  const { data: timeline } = await worker.call<TimelineEvent[]>(`GET ${path}/timeline`);
  // The timeline tells why each action ran: null stands for an action without a condition, and the
  // other shows the limit and the value observed.
  expect(timeline.at(-1)).toMatchObject({
    tipo: 'AUTOMACAO_APOS_FINALIZACAO',
    status: 'CONCLUIDO',
    acoes: [
      { condicao: null },
      { condicao: { descricao: 'Resposta “Café 500 g (R$)” > 30', valor_observado: 31 } },
    ],
  });
});

it('creates a joint follow-up execution only after both executions that it waits for are finished', async () => {
  // Only the data and the clock are supplied, hence the cast. Code reached from here that needs
  // more of the service would fail.
  const service = {
    data: await createSampleData('normal', Date.now()),
    clock: createClock(Date.now),
  } as Service;
  const portal = getPortalByName(service.data, SUPERMARKETS);
  const all = () => [...portal.execucoes.values()];
  const formOf = (code: string) => [...portal.formularios.values()].find(({ codigo }) => codigo === code);
  const [prices, audit, visit] = ['PRECOS', 'PADRAO-LOJA', 'VISITA'].map(formOf);
  if (!prices || !audit || !visit) throw new Error('The shops have these forms.');
  for (const form of [prices, audit]) {
    // Both forms get the same group and the same destination form, which together decide which
    // waiting actions belong together. Each lists both forms as participants, so neither can be
    // released alone.
    const action: AutomationAction = {
      id: form.codigo,
      tipo: 'CRIAR_EXECUCAO',
      ativa: true,
      programacao_modo: 'DATA_ATUAL',
      formulario_destino_id: visit.id,
      designado_regra: 'MESMO_DESIGNADO_ORIGEM',
      aguardar_convergencia: true,
      convergencia_grupo_id: 'g',
      convergencia_participante_formulario_ids: [prices.id, audit.id],
    };
    form.automacao = { id: form.codigo, ativa: true, acoes: [action] };
  }
  const planned = all().filter(({ record }) => record.status === 'PENDENTE');
  const first = planned.find(({ record }) => record.formulario_id === prices.id);
  const second = planned.find(({ record }) => record.formulario_id === audit.id);
  if (!first || !second) throw new Error('Both are planned somewhere.');
  // both executions get the same target, where no others are open
  for (const { record } of all()) if (record.alvo_id === first.record.alvo_id) record.status = 'CANCELADA';
  // Moving the second execution makes the two wait for each other, as only executions at one
  // target do.
  second.record.alvo_id = first.record.alvo_id;
  // Needed if the second execution was at this target already, because the loop above would then
  // have cancelled it. If it counted as ended, the first one wouldn't wait.
  second.record.status = 'PENDENTE';
  const before = all().length;
  const finish = (execution: typeof first) => {
    // The status has to be set before the automation runs, which looks at it to decide whether the
    // group is complete.
    execution.record.status = 'FINALIZADA';
    runAutomation(service, portal, execution);
    return execution.eventos.at(-1);
  };
  expect(finish(first)).toMatchObject({ acoes: [{ status: 'AGUARDANDO_CONVERGENCIA' }] });
  expect(all()).toHaveLength(before);
  expect(finish(second)).toMatchObject({ acoes: [{ status: 'CONCLUIDO', convergencia_liberada: true }] });
  // The first execution's event was written while it waited. Releasing the group updates that
  // event too, not only the one of the execution that finished last.
  expect(first.eventos.at(-1)).toMatchObject({
    acoes: [{ status: 'CONCLUIDO', convergencia_liberada: true }],
  });
  // One execution for both causes, not one for each.
  expect(all()).toHaveLength(before + 1);
  expect(all().at(-1)?.eventos[0]).toMatchObject({
    execucoes_origem: [{ id: first.record.id }, { id: second.record.id }],
  });
});
