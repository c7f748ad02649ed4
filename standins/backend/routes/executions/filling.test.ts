/*
 * Runs the filling of executions through real requests, from the first answer to a review that
 * sends the work back. prepareRepair starts a worker with one repair execution and returns helpers
 * bound to it, which the tests combine. The long first test is a single story: its steps share
 * that execution and depend on their order, as each one removes the obstacle that the previous one
 * ran into. The other tests check the rules for storing, changing and refusing answers.
 */
import { expect, it } from 'vitest';
import type {
  ExecutionAnswer,
  ExecutionRecord,
  MediaItem,
} from '../../../../src/form/records/executionRecords';
import type { FormQuestion } from '../../../../src/form/records/formRecords';
import type { ReviewRecord } from '../../../../src/form/records/reviewRecords';
import { getQuestionByTitle, TestWorker } from '../../field/testWorker';
import { getSamplePictures } from '../../sample/pictures';

/**
 * `finish` sends this position unless it is given another body, and the first test expects its
 * latitude in `latitude_fim`. Passing `{}` finishes without a position.
 */
const CAPTURE = {
  latitude: -23.55,
  longitude: -46.63,
  precisao_metros: 8,
  capturado_em: '2026-03-01T12:00:00.000Z',
  status_localizacao: 'CAPTURADA',
};

/** Prepares an execution that needs photos, signatures and the position to be finished, and is then reviewed. */
async function prepareRepair() {
  const worker = await TestWorker.start();
  const { item, form } = await worker.ready('Manutenção corretiva');
  const path = `/execucoes/${item.id}` as const;
  const question = (titulo: string) => getQuestionByTitle(form, titulo);
  // Posts a new answer and returns only its data, so the status goes unchecked here. Tests that
  // expect a refusal use `worker.call` directly. A question can be answered this way only once per
  // execution.
  const answer = async ({ id }: FormQuestion, value: object = {}) =>
    (await worker.call<ExecutionAnswer>(`POST ${path}/respostas`, { pergunta_id: id, ...value })).data;
  const pictures = await getSamplePictures();
  const upload = (resposta_id: string, tipo: MediaItem['tipo'], client_upload_id?: string) => {
    const body = new FormData();
    const bytes = tipo === 'ASSINATURA' ? pictures.signature : (pictures.photos[0] ?? Buffer.alloc(0));
    body.set('execucao_id', item.id);
    body.set('resposta_id', resposta_id);
    body.set('tipo', tipo);
    // Without this id the server can't recognise a repeated upload, so tests that need a retry to
    // be detected must pass one.
    if (client_upload_id) body.set('client_upload_id', client_upload_id);
    body.set('arquivo', new File([new Uint8Array(bytes)], 'foto'), 'foto');
    return worker.call<MediaItem>('POST /midias/upload', body);
  };
  const finish = (body: object = CAPTURE) =>
    worker.call<{ execution: ExecutionRecord }>(`POST ${path}/finalizar`, body);

  // Gives the answers needed for finishing but uploads no photos. It returns the two answers to
  // which the test then attaches them.
  const fill = async () => {
    const equipment = question('Equipamento');
    const urgency = question('Urgência');
    await answer(equipment, { opcao_id: equipment.options[0]?.id });
    await answer(urgency, { opcao_id: urgency.options[2]?.id });
    const defect = await answer(question('Descreva o defeito'), { valor_texto: 'Não liga' });
    await answer(question('Serviço realizado'), { valor_texto: 'Troca do relé' });
    await answer(question('Tempo de serviço (minutos)'), { valor_numero: 30 });
    // Signature and photo questions are answered without a value; the empty answer is needed
    // because an upload refers to a `resposta_id`.
    const signed = await answer(question('Assinatura de quem acompanhou'));
    await upload(signed.id, 'ASSINATURA');
    // The second signature is sent on purpose: the media list in the first test holds only one
    // ASSINATURA, so a new signature must take the place of the old one.
    await upload(signed.id, 'ASSINATURA');
    return { defect, after: await answer(question('Fotos depois do reparo')) };
  };
  return { worker, path, question, answer, upload, finish, fill };
}

it('finishes an execution only with all required answers, photos and the position', async () => {
  const { worker, path, upload, finish, fill } = await prepareRepair();
  // Nothing is answered yet. The position is sent along, so the missing answers are what stops the
  // request.
  expect(await finish()).toMatchObject({ status: 422, code: 'REQUIRED_ANSWERS_MISSING' });
  const { defect, after } = await fill();
  // With this photo in place, only the question about photos after the repair may be reported
  // below.
  await upload(defect.id, 'FOTO', 'photo-1');
  expect(await finish()).toMatchObject({
    code: 'PHOTO_REQUIREMENTS_NOT_MET',
    details: { perguntas: [{ titulo: 'Fotos depois do reparo' }] },
  });
  expect(await upload(after.id, 'FOTO', 'photo-2')).toMatchObject({ status: 201 });
  // The same upload id again is a retry: status 200 instead of 201 and no new item. That is why
  // the list below has two photos and not three.
  expect(await upload(after.id, 'FOTO', 'photo-2')).toMatchObject({ status: 200 });
  // Answers and photos are complete by now, which leaves the position as the only thing missing.
  expect(await finish({})).toMatchObject({ status: 422, code: 'GEOLOCATION_REQUIRED' });
  const { data: media } = await worker.call<MediaItem[]>(`GET ${path}/midias`);
  expect(media.map(({ tipo }) => tipo).sort()).toEqual(['ASSINATURA', 'FOTO', 'FOTO']);

  const { data: finished } = await finish();
  expect(finished.execution).toMatchObject({ status: 'AGUARDANDO_REVISAO', latitude_fim: CAPTURE.latitude });
  // A repeated request must get the same response as the first, as if the first response had been
  // lost.
  expect((await finish()).data).toEqual(finished);

  // The reviewer signs in on the same server, otherwise the finished execution wouldn't be among
  // the reviews.
  const reviewer = await TestWorker.start('patricia@sabia.example', worker.server);
  const { data: reviews } = await reviewer.call<{ id: string; numero_execucao: number }[]>(
    'GET /execucoes/minha-rotina/revisoes',
  );
  // A review has its own id, so it is found by the number of the execution.
  const review = reviews.find(
    ({ numero_execucao }) => numero_execucao === finished.execution.numero_execucao,
  );
  const portal = worker.server.backend.data.portals.get(worker.session.user.empresa_id);
  const reason = [...(portal?.motivos_revisao.values() ?? [])].find(
    ({ codigo }) => codigo === 'RESPOSTA-INCOMPLETA',
  );
  const sentBack = await reviewer.call(`POST /execucoes/revisoes/${review?.id}/solicitar-ajuste`, {
    comentario: null,
    motivo_id: reason?.id,
  });
  expect(sentBack).toMatchObject({ status: 200, data: { status: 'AJUSTE_SOLICITADO', rodada: 1 } });

  // After the request for changes, the execution can be finished again, and this time without a
  // position, although the same empty body was refused in the first round.
  expect((await finish({})).data.execution.status).toBe('AGUARDANDO_REVISAO');
  // The second round reuses the review: its id stays, `rodada` goes from 1 to 2, and the reason
  // given in round 1 is cleared.
  expect(portal?.execucoes.get(finished.execution.id)?.revisao).toMatchObject({
    id: review?.id,
    status: 'PENDENTE',
    rodada: 2,
    motivo_codigo_snapshot: null,
  } satisfies Partial<ReviewRecord>);
});

it('refuses a second answer to the same question, but allows changes to the first one', async () => {
  const { worker, path, question, answer } = await prepareRepair();
  const defect = question('Descreva o defeito');
  const first = await answer(defect, { valor_texto: 'Não liga' });
  const again = { pergunta_id: defect.id, valor_texto: 'Faz barulho' };
  // Posting never overwrites: even a different text is refused, and changes have to go through PUT
  // with the id of the answer.
  expect(await worker.call(`POST ${path}/respostas`, again)).toMatchObject({
    status: 409,
    code: 'ANSWER_EXISTS',
  });
  const replace = (valor_texto: string | null) =>
    worker.call<ExecutionAnswer>(`PUT ${path}/respostas/${first.id}`, { valor_texto });
  // Sending the same text again counts as no change and leaves `updated_at` alone.
  expect((await replace('Não liga')).data.updated_at).toBe(first.updated_at);
  // Null empties the answer but doesn't delete it, so its id remains valid.
  expect((await replace(null)).data).toMatchObject({ id: first.id, valor_texto: null });
  // No test step started the execution; storing the first answer did, so an explicit start comes
  // too late.
  expect(await worker.call(`POST ${path}/iniciar`, {})).toMatchObject({ code: 'EXECUTION_ALREADY_STARTED' });
});

// The values fail for different reasons: a number of minutes that is refused although 30 is
// accepted, an option that the question doesn't have, a text that is too long, and a valid text
// with an observation that this question doesn't allow.
it.each([
  ['Tempo de serviço (minutos)', { valor_numero: 2 }],
  ['Equipamento', { opcao_id: '00000000-0000-4000-8000-000000000000' }],
  ['Descreva o defeito', { valor_texto: 'x'.repeat(20_001) }],
  ['Descreva o defeito', { valor_texto: 'Não liga', observacao: 'Não permitida aqui' }],
])('refuses an invalid answer to the question "%s"', async (titulo, value) => {
  const { worker, path, question } = await prepareRepair();
  const body = { pergunta_id: question(titulo).id, ...value };
  expect(await worker.call(`POST ${path}/respostas`, body)).toMatchObject({
    status: 422,
    code: 'VALIDATION_ERROR',
  });
});
