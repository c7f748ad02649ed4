import { expect, it } from 'vitest';
import type { ExecutionStructure } from '../../../../src/form/records/executionRecords';
import type { TimelineEvent } from '../../data/executions';
import { questionNamed, TestWorker } from '../../field/testWorker';
import { COMING_DAY } from '../../testing/comingDay';

interface Proposal {
  acao_id: string;
  formulario_destino_nome: string;
}

it('asks for the days of what follows, as it is answered now, and orders that work once', async () => {
  const worker = await TestWorker.start();
  const portal = worker.server.backend.data.portals.get(worker.session.user.empresa_id);
  const executions = () => [...(portal?.execucoes.values() ?? [])].map(({ record }) => record);
  const survey = executions().find(
    ({ formulario_nome, status, usuario_id }) =>
      formulario_nome === 'Pesquisa de preços' &&
      status === 'PENDENTE' &&
      usuario_id === worker.session.user.id,
  );
  if (!survey) throw new Error('The worker surveys prices.');
  const path = `/execucoes/${survey.id}` as const;
  const answer = (titulo: string, value: object) =>
    worker.call(`POST ${path}/respostas`, {
      pergunta_id: questionNamed(survey.formulario_snapshot, titulo).id,
      ...value,
    });
  const proposals = async () => (await worker.call<Proposal[]>(`GET ${path}/programacoes-automaticas`)).data;

  await answer('Concorrente visitado', { valor_texto: 'Atacadista' });
  for (const product of ['Arroz 5 kg (R$)', 'Feijão 1 kg (R$)', 'Óleo de soja 900 ml (R$)']) {
    await answer(product, { valor_numero: 9.5 });
  }
  expect(await proposals()).toMatchObject([{ formulario_destino_nome: 'Produtos próximos do vencimento' }]);
  await answer('Café 500 g (R$)', { valor_numero: 31 });
  const [next, visit] = await proposals();
  expect(visit).toMatchObject({ formulario_destino_nome: 'Anotação de visita', data_programada: null });

  const before = executions().length;
  const finish = (data_programada: string) =>
    worker.call<ExecutionStructure>(`POST ${path}/finalizar`, {
      programacoes_automaticas: [{ acao_id: next?.acao_id, data_programada }],
    });
  expect(await finish('2020-01-01')).toMatchObject({ status: 422 });
  await finish(COMING_DAY);
  await finish(COMING_DAY);
  expect(executions()).toHaveLength(before + 2);
  expect(executions().at(-2)).toMatchObject({ data_programada_data: COMING_DAY, alvo_id: survey.alvo_id });
  const { data: timeline } = await worker.call<TimelineEvent[]>(`GET ${path}/timeline`);
  expect(timeline.at(-1)).toMatchObject({
    tipo: 'AUTOMACAO_APOS_FINALIZACAO',
    status: 'CONCLUIDO',
    acoes: [
      { condicao: null },
      { condicao: { descricao: 'Resposta “Café 500 g (R$)” > 30', valor_observado: 31 } },
    ],
  });
});
