/** Starts executions, stores their answers one by one, and finishes them. */
import type { IncomingHttpHeaders } from 'node:http';
import type { AnswerPayload } from '../../../../src/form/records/executionRecords';
import { type Caller, signedIn } from '../../access';
import type { Execution } from '../../data/executions';
import { parseChosenDates, scheduleProposals } from '../../executions/automation/dueDates';
import {
  assertNotAnswered,
  findQuestion,
  parseAnswer,
  parseFinalObservation,
  saveAnswer,
} from '../../executions/filling/answers';
import { assertLocationProvided, findFinishError, finishExecution } from '../../executions/filling/finishing';
import { parseLocation, startExecution } from '../../executions/filling/starting';
import {
  assertCanFill,
  assertExecutionOpen,
  canFinishExecution,
  findExecution,
  isPortalUser,
  isPortalUserWith,
} from '../../executions/rights';
import { buildExecutionStructure } from '../../executions/structure';
import { prepareOfflineAnswer, prepareOfflineStart, saveOfflineAnswer } from '../../field/offlineAnswers';
import { readPhoneGrant } from '../../field/phoneGrant';
import type { Api } from '../../http/api';
import { Body } from '../../http/body';
import { conflict, forbidden, notFound } from '../../http/failures';
import type { Service } from '../../service';

/**
 * Both routes that store answers take the same path: find the execution, find the question in its
 * record, parse the value against that question, then branch into offline or online saving.
 * Finishing has its own right and its own sequence of checks in `finish`.
 */
export function addFillingRoutes(api: Api): void {
  const { service } = api;
  const { data, clock } = service;

  // Finding an execution and being allowed to fill it are separate checks. Start and finish don't
  // use this helper, because they test other rights.
  function findToFill(caller: Caller, id: string): Execution {
    const execution = findExecution(data, caller, id);
    assertCanFill(caller, execution);
    return execution;
  }

  /** Stores an answer that was given without a connection. Returns null for any other answer. */
  function saveIfOffline(
    caller: Caller,
    execution: Execution,
    payload: AnswerPayload,
    headers: IncomingHttpHeaders,
    body: unknown,
    isNew: boolean,
  ): object | null {
    // The presence of `offline` in the body decides the path. The phone's grant is read from the
    // headers only after that, so answers given online don't need one.
    const operation = new Body(body).value('offline');
    if (operation === undefined) return null;
    const phone = readPhoneGrant(service, headers);
    return saveOfflineAnswer(service, caller, execution, { phone, payload, operation, isNew });
  }

  api.guarded('POST /execucoes/:id/iniciar', isPortalUserWith('EXECUCOES_INICIAR'), (caller, request) => {
    const execution = findExecution(data, caller, request.params.id);
    // The body may be absent. The position is parsed before the status is looked at, so a
    // malformed one is reported first.
    const capture = parseLocation(new Body(request.body ?? {}));
    const { status } = execution.record;
    // Cancelled is told apart first, because the next line treats any status other than PENDENTE
    // as already started.
    if (status === 'CANCELADA') throw conflict('Esta execução foi cancelada.', 'EXECUTION_CANCELLED');
    if (status !== 'PENDENTE') throw conflict('Esta execução já foi iniciada.', 'EXECUTION_ALREADY_STARTED');
    startExecution(service, caller, execution, { capture });
    return { data: execution.record };
  });

  api.guarded('GET /execucoes/:id/respostas', signedIn, (caller, { params }) => ({
    data: findExecution(data, caller, params.id).record.respostas,
  }));

  api.guarded('GET /execucoes/:id/respostas/offline-preparacao', isPortalUser, (caller, request) => {
    const phone = readPhoneGrant(service, request.headers);
    const execution = findToFill(caller, request.params.id);
    const { pergunta_id, protocol, pending_start, start_contract } = request.query;
    // The phone's wish to start counts only while the execution is still pending. If it was
    // started in the meantime, even a request with `start_contract=1` gets the preparation of an
    // ordinary answer.
    const isStart = pending_start === '1' && execution.record.status === 'PENDENTE';
    if (isStart && start_contract === '1') {
      return { data: prepareOfflineStart(execution, phone, pergunta_id) };
    }
    // Anything but '2', also a missing value, means protocol 1.
    return { data: prepareOfflineAnswer(execution, phone, pergunta_id, protocol === '2' ? 2 : 1, isStart) };
  });

  api.guarded('POST /execucoes/:id/respostas', isPortalUser, (caller, { params, headers, body }, reply) => {
    const execution = findToFill(caller, params.id);
    const { record } = execution;
    const question = findQuestion(record, new Body(body).value('pergunta_id'));
    const payload = parseAnswer(question, body);
    // Set early because both ways of saving below answer with 201. An error thrown later still
    // brings its own status, such as 409 for a second answer.
    reply.code(201);
    // Offline answers leave here, before the checks for an open execution and an existing answer.
    // Those two lines apply to online answers only; what is accepted offline is up to
    // saveOfflineAnswer.
    const confirmed = saveIfOffline(caller, execution, payload, headers, body, true);
    if (confirmed) return { data: confirmed };
    assertExecutionOpen(execution);
    assertNotAnswered(record, question.id);
    // The first answer starts a pending execution, without a position. This has to follow the
    // checks, or a refused answer would start it as well.
    if (record.status === 'PENDENTE') startExecution(service, caller, execution, { capture: null });
    return { data: saveAnswer(clock, record, question, payload) };
  });

  api.guarded(
    'PUT /execucoes/:id/respostas/:respostaId',
    isPortalUser,
    (caller, { params, headers, body }) => {
      const execution = findToFill(caller, params.id);
      const { record } = execution;
      // Only answers of this execution are searched. The question comes from the stored answer and
      // not from the body, so a change can't move an answer to another question.
      const held = record.respostas.find(({ id }) => id === params.respostaId);
      if (!held) throw notFound();
      const question = findQuestion(record, held.pergunta_id);
      const payload = parseAnswer(question, body);
      const confirmed = saveIfOffline(caller, execution, payload, headers, body, false);
      // without `data` around it: phones accept both forms
      if (confirmed) return confirmed;
      assertExecutionOpen(execution);
      return { data: saveAnswer(clock, record, question, payload) };
    },
  );

  api.guarded('GET /execucoes/:id/programacoes-automaticas', isPortalUser, (caller, { params }) => {
    const execution = findExecution(data, caller, params.id);
    // Proposals are shown only to those who may finish the execution, since the chosen dates are
    // sent along with the request to finish.
    if (!canFinishExecution(caller, execution)) throw forbidden();
    return { data: scheduleProposals(caller.portal, execution) };
  });

  api.guarded('POST /execucoes/:id/finalizar', isPortalUser, (caller, { params, body }) => {
    const execution = findExecution(data, caller, params.id);
    // A retry skips `finish` entirely and its body is ignored. The response is built from the
    // stored record either way, so both requests get the same kind of answer.
    if (!hasAlreadyFinished(caller, execution)) finish(service, caller, execution, new Body(body ?? {}));
    return { data: buildExecutionStructure(execution.record, true) };
  });
}

/** Recognises the retry of a request whose response was lost. */
const hasAlreadyFinished = ({ account }: Caller, { record }: Execution) =>
  record.executor_real_usuario_id === account.id &&
  (record.status === 'FINALIZADA' || record.status === 'AGUARDANDO_REVISAO');

/**
 * Checks and parses everything before it writes anything, so a refused request leaves the
 * execution as it was. New checks belong above the first change to the record. Missing rights are
 * reported first, then malformed input, a closed execution, a missing position and finally unmet
 * requirements of the form.
 */
function finish(service: Service, caller: Caller, execution: Execution, body: Body): void {
  if (!canFinishExecution(caller, execution)) throw forbidden();
  const { record } = execution;
  const capture = parseLocation(body);
  const observation = parseFinalObservation(body.value('observacao_final'));
  const schedules = parseChosenDates(service.clock, body.value('programacoes_automaticas'));
  assertExecutionOpen(execution);
  assertLocationProvided(execution, capture);
  // Unlike the assertions above, this returns the failure, so it has to be thrown here.
  const obstacle = findFinishError(execution);
  if (obstacle) throw obstacle;

  // An execution without any answer can still be pending and must be started before it is
  // finished. The position in the request belongs to the finish, so the start gets none.
  if (record.status === 'PENDENTE') startExecution(service, caller, execution, { capture: null });
  // A missing field keeps the observation stored earlier, for example in a previous review round,
  // while a field that was sent replaces it.
  if (body.has('observacao_final')) record.observacao_final = observation;
  // finishExecution isn't given the schedules as an argument, so they must be on the execution
  // before the call.
  execution.programacoes = schedules;
  finishExecution(service, caller, execution, { capture });
}
