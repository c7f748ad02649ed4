/** A short day for each way in which answers reach the server. */
import { toPortalWords } from '../../src/app/core/vocabulary/portalWords';
import { DEFAULT_VOCABULARY } from '../../src/app/core/vocabulary/vocabulary';
import { responseData } from '../../src/client/responses';
import { buildAnswerPayload, emptyAnswerDraft } from '../../src/form/filling/draftValues';
import {
  type ExecutionStructure,
  executionStructure,
  type GeolocationCapture,
} from '../../src/form/records/executionRecords';
import type { FormQuestion } from '../../src/form/records/formRecords';
import { questionVersionKey } from '../../src/offline/evidence/evidenceRecords';
import { isTerminalConflict } from '../../src/offline/localFirst/records/errorCodes';
import { filterCreatedExecutionsForSendQueue } from '../../src/offline/routine/localWork';
import { offlineUnavailableReason } from '../../src/offline/runnerReadiness/unavailableReason';
import { errorCodeOf } from '../../src/text/data/codedErrors';
import { sha256Hex } from '../../src/text/data/digests';
import { type Schema, unchecked } from '../../src/text/data/schema';
import type { Form } from '../../standins/backend/data/forms';
import { expectShown, formatPosition } from './entries';
import { moveExecution, reassignExecution } from './plannerActions';
import { COLLEAGUE, type SimulatedShift, WORKER } from './simulatedShift';

/** What the worker does, in this order. A step that fails or is interrupted is repeated. */
export type Steps = Record<string, () => Promise<unknown>>;

/**
 * An implementation may keep the execution's id in a closure that `plan` or a step fills. The
 * parts therefore have to run in the order `plan`, `morning`, `field`, `afternoon`, with the
 * checks after them.
 */
export interface Scenario {
  /** Prepares the server before the day begins. */
  plan?(): Promise<unknown>;
  /** Steps with a connection. */
  morning: Steps;
  /** Steps without a connection. */
  field: Steps;
  /** Later steps without a connection. */
  afternoon: Steps;
  /** Fails if the form lacks something that the worker has entered when it is opened again. */
  verifyShown?(): Promise<void>;
  /** Entries of the form, files and status that the server must hold in the end. */
  work: readonly string[];
  /** Gives up what the phone hasn't sent of this execution. */
  discard?(): Promise<unknown>;
  /** Returns the reasons for refusals that the worker is shown. */
  readRefused(): Promise<(string | null | undefined)[]>;
}

const PNG = 'image/png';
/** Images of one pixel, from dark to light, with the questions that ask for them. */
export const FILES = [
  {
    question: 'Foto da gôndola',
    type: 'FOTO',
    bytes: onePixelPng('GNgAAAAAgABSK+kcQ'),
    capturedAt: '2030-01-15T12:05:00.000Z',
  },
  {
    question: 'Assinatura do gerente',
    type: 'ASSINATURA',
    bytes: onePixelPng('GNoAAAAggCBd81ytg'),
    capturedAt: '2030-01-15T13:10:00.000Z',
  },
  {
    question: 'Assinatura do repositor',
    type: 'ASSINATURA',
    bytes: onePixelPng('GM4AQAAygDJmcpdfg'),
    capturedAt: '2030-01-15T13:15:00.000Z',
  },
] as const;

/**
 * The pictures differ only in the characters passed in, which are set into otherwise fixed Base64
 * text. FILES above can call this while the module loads because function declarations are
 * hoisted.
 */
function onePixelPng(colour: string): Uint8Array<ArrayBuffer> {
  const picture = `iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAAAAAA6fptVAAAACklEQVR4n${colour}AAAABJRU5ErkJggg==`;
  // Copies the bytes, since a Buffer may be a view of a larger shared pool. The copy has an
  // ArrayBuffer of its own.
  return new Uint8Array(Buffer.from(picture, 'base64'));
}

/**
 * The state after the correction: 'Ana' has been replaced by 'Bia'. The remark 'Bia é nova' comes
 * from textAnswer and appears only where the question permits one.
 */
const ANSWERS = ['Quem recebeu você? Bia, Bia é nova', 'O que falta? Reposição'];
const WITHOUT_MEDIA = [...ANSWERS, 'Tudo em ordem', 'FINALIZADA'];
/**
 * A file is represented by the title of the question that it answers.
 */
const FINISHED = [...FILES.map(({ question }) => question), ...WITHOUT_MEDIA];
/**
 * Gives entries such as 'Foto da gôndola: 2030-01-15T12:05:00.000Z'. Only fillOnPhone expects
 * them, because `created` doesn't pass on capture times.
 */
const CAPTURE_TIMES = FILES.map(({ question, capturedAt }) => `${question}: ${capturedAt}`);

/**
 * A function rather than a constant, so that the time is that of the step and not of loading the
 * module.
 */
const sampleLocation = (): GeolocationCapture => ({
  latitude: -23.5,
  longitude: -46.6,
  precisao_metros: 8,
  capturado_em: new Date().toISOString(),
  status_localizacao: 'CAPTURADA',
  codigo_erro: null,
});

/**
 * Scenarios pick questions by position, so this order must match the order in the simulated
 * backend's form.
 */
type Questions = [
  who: FormQuestion,
  missing: FormQuestion,
  photo: FormQuestion,
  manager: FormQuestion,
  customers: FormQuestion,
  stocker: FormQuestion,
];
/**
 * The cast checks nothing. If a form has fewer questions, the later positions are undefined
 * despite the type.
 */
const questionsOf = ({ secoes }: Form) => secoes.flatMap(({ questions }) => questions) as Questions;

/**
 * Sending a remark depends on the question: 'Bia' becomes the answer 'Bia' with the remark 'Bia é
 * nova', or the answer alone. Spreading `false` adds no property.
 */
const textAnswer = ({ id, permite_observacao }: FormQuestion, valor_texto: string) => ({
  pergunta_id: id,
  valor_texto,
  ...(permite_observacao && { observacao: `${valor_texto} é nova` }),
});

/** An execution from the work package, stored on the phone and sent as a whole. */
export const downloaded = (shift: SimulatedShift) => fillOnPhone(shift, true);

/** An execution whose form asks for no photos or files, for phones that don't store them. */
export const downloadedWithoutMedia = (shift: SimulatedShift) => fillOnPhone(shift, false);

/** An execution that a planner reassigns, returns and moves after the phone has downloaded it. */
export const downloadedAndMoved = (shift: SimulatedShift) => fillOnPhone(shift, true, true);

/**
 * Builds the day for an execution that is planned on the server and downloaded. `hasMedia` adds
 * the photo and signature steps together with their expected entries, and `isMoved` adds the
 * planner's changes to the morning.
 */
function fillOnPhone(shift: SimulatedShift, hasMedia: boolean, isMoved = false): Scenario {
  const { identity, phone } = shift;
  const form = shift.addForm({ illustrated: true, hasMedia });
  const [who, missing, photo, manager, , stocker] = questionsOf(form);
  // Looks the store up at each use, so that a step works with the stores that the phone's app has
  // at that moment.
  const store = () => phone.app.stores.localFirstRunnerCoordinator;
  // Filled by `plan`. The steps read it when they run, not when they are built, so `plan` must
  // have finished first.
  let id = '';

  const answer = (question: FormQuestion, text: string) => () =>
    store().filling.save(identity, id, textAnswer(question, text));

  const attach =
    (question: FormQuestion, { type, bytes, capturedAt }: (typeof FILES)[number]) =>
    async () => {
      const { media } = store();
      // Recovery comes before the check below, so that a file left over from an interrupted
      // attempt can count as attached and the repeated step doesn't add a second one.
      await media.recoverPendingMedia(identity, id);
      const held = await media.readMediaAttachments(identity, id);
      if (held.some(({ question_id }) => question_id === question.id)) return;
      const { items } = await media.readPendingMedia(identity, id);
      // Failing here makes the worker repeat the step later, instead of storing another copy
      // beside the one that is still pending.
      if (items.length > 0) throw new Error('The photo is still being stored.');
      // The phone names a photo when it takes it. A signature isn't taken with the camera and gets
      // a fixed name.
      const name = type === 'FOTO' ? phone.takePhoto(bytes) : 'assinatura.png';
      const item = { questionId: question.id, mediaType: type, mime: PNG, name, bytes, capturedAt };
      if (type === 'FOTO') {
        const capture = { ...item, captureName: name, size: bytes.length, sha256: await sha256Hex(bytes) };
        // The capture is registered with its size and digest before it is saved. If the app ends
        // between the two calls, the repeated step starts with recoverPendingMedia.
        await media.registerPendingCameraCapture(identity, id, capture);
      }
      await media.saveMediaAttachment(identity, id, item);
    };

  return {
    async plan() {
      id = await shift.planExecution(form);
    },
    morning: {
      async 'gets the day’s work'() {
        await phone.app.downloadWork(identity, { retryPreparations: false });
        await store().reading.verify(identity, id);
      },
      ...(isMoved && {
        // Takes the execution away and gives it back with another target, downloading after each
        // change. An interrupted attempt can start again from the top, because each attempt begins
        // by reassigning the execution to the colleague.
        async 'refreshes the list'() {
          const download = () => phone.app.downloadWork(identity, { retryPreparations: true });
          await reassignExecution(COLLEAGUE)(shift);
          await download();
          // After the first download, the phone must no longer hold an execution that belongs to
          // somebody else.
          if (await store().reading.read(identity, id)) throw new Error('The phone has a colleague’s work.');
          await reassignExecution(WORKER)(shift);
          const target = await moveExecution(shift, id);
          await download();
          const { structure } = await store().reading.verify(identity, id);
          // Compares with the target that moveExecution has returned, so a copy from before the
          // move fails the step.
          if (structure.execution.alvo_id !== target) throw new Error('The phone has the former target.');
        },
      }),
      'stands at the door': () => store().filling.recordStartGeolocation(identity, id, sampleLocation()),
      answers: answer(who, 'Ana'),
    },
    field: {
      corrects: answer(who, 'Bia'),
      ...(hasMedia && { 'takes a photo': attach(photo, FILES[0]) }),
    },
    afternoon: {
      answers: answer(missing, 'Reposição'),
      ...(hasMedia && {
        'lets the manager sign': attach(manager, FILES[1]),
        'lets the stocker sign': attach(stocker, FILES[2]),
      }),
      remarks: () => store().filling.saveFinalObservation(identity, id, 'Tudo em ordem'),
      async finishes() {
        // An earlier attempt may have finished the execution before it was interrupted, so it is
        // finished only if it isn't listed yet. For an empty list `every` is true, and the
        // execution gets finished.
        const finished = await store().reading.finished(identity);
        if (finished.every((entry) => entry.id !== id)) await store().filling.finish(identity, id);
      },
    },
    async verifyShown() {
      const view = await store().reading.read(identity, id);
      // If the phone holds no copy of the execution, there is nothing to compare and the check
      // passes.
      if (view) expectShown([...ANSWERS, 'Tudo em ordem', 'started at -23.5, -46.6'], view.structure);
    },
    work: hasMedia ? [...FINISHED, ...CAPTURE_TIMES, 'started at -23.5, -46.6'] : WITHOUT_MEDIA,
    async readRefused() {
      const { reading } = store();
      const waiting = await reading.pendingFinished(identity);
      // Joins two sources: finished executions that still wait, and conflicts that the phone has
      // kept.
      const entries = [...waiting, ...(await reading.retainedConflicts(identity))];
      // A terminal conflict gets a fixed sentence. For other entries the reason is derived from
      // the conflict code.
      return entries.map(({ state, conflictCode }) =>
        isTerminalConflict(state, conflictCode)
          ? 'Encerrada sem este aparelho.'
          : offlineUnavailableReason(conflictCode).reason,
      );
    },
  };
}

/** An execution created offline, which is later created and filled on the server step by step. */
export function created(shift: SimulatedShift): Scenario {
  const { identity, phone } = shift;
  // Here `plan` is a list of expected entries, not the function of the same name in Scenario. It
  // is taken out so that the spread below passes on only `morning` and `readRefused`.
  const { form, create, store, plan, ...scenario } = setupCreation(shift, WORKER);
  const [who, missing, photo, manager, , stocker] = questionsOf(form);
  // Holds the phone's local id once the first step in the field has run. The later steps need it.
  let id = '';

  const answer = (question: FormQuestion, text: string) => () =>
    store().saveAnswerOffline(identity, id, question.id, textAnswer(question, text));

  const attach =
    (question: FormQuestion, { type, bytes }: (typeof FILES)[number]) =>
    async () => {
      const { evidence, evidenceContext } = phone.app;
      // Makes the step repeatable: each attempt would otherwise queue the file again under a new
      // upload id.
      if ((await evidence.executionEvidence(id)).some((item) => item.question === question.id)) return;
      const owner = evidenceContext();
      if (!owner) throw new Error('Nobody is signed in.');
      // The snapshot key is computed from the execution as the phone stores it, so the structure
      // has to be read first.
      const { execution } = await store().readExecutionStructure(identity, id);
      const item = {
        ...owner,
        execution: id,
        awaitsExecution: true as const,
        question: question.id,
        snapshot: questionVersionKey(execution, question),
        client_upload_id: crypto.randomUUID(),
        type,
        name: 'foto.png',
        mime: PNG,
        size: bytes.length,
        answer: buildAnswerPayload(question, emptyAnswerDraft()),
      };
      await evidence.enqueueEvidence(item, new Blob([bytes], { type: PNG }));
    };

  return {
    ...scenario,
    field: {
      async 'creates an execution'() {
        // Can be repeated after an interruption, since `create` passes the same key again and
        // finds its execution by that key.
        id = await create();
      },
      answers: answer(who, 'Ana'),
      'takes a photo': attach(photo, FILES[0]),
    },
    afternoon: {
      corrects: answer(who, 'Bia'),
      'answers more': answer(missing, 'Reposição'),
      'lets the manager sign': attach(manager, FILES[1]),
      'lets the stocker sign': attach(stocker, FILES[2]),
      remarks: () => store().saveFinalObservationOffline(identity, id, 'Tudo em ordem'),
      finishes: () => store().finalizeExecutionOffline(identity, id, sampleLocation()),
    },
    async verifyShown() {
      // The form must show the planned time and target besides the answers, as nothing but the
      // phone's own data describes them yet.
      const entered = [...plan, ...ANSWERS, 'Tudo em ordem', 'finished at -23.5, -46.6'];
      expectShown(entered, await store().readExecutionStructure(identity, id));
    },
    work: [...plan, ...FINISHED, 'finished at -23.5, -46.6'],
    discard: () => store().cancelExecution(identity, id),
  };
}

/** An execution created offline for a colleague, who will fill it. */
export function planned(shift: SimulatedShift): Scenario {
  // Nothing on this phone fills the execution, so its id isn't kept, the afternoon is empty and
  // the expected status remains 'PENDENTE'.
  const { create, morning, plan, readRefused } = setupCreation(shift, COLLEAGUE);
  const field = { 'creates an execution': create };
  return {
    morning,
    field,
    afternoon: {},
    work: [...plan, 'assigned to Luana Ribeiro', 'PENDENTE'],
    readRefused,
  };
}

/**
 * Supplies the parts that both kinds of created execution share. The morning step has to fill the
 * phone's cache before `create` can choose from it without a connection.
 */
function setupCreation(shift: SimulatedShift, email: string) {
  const { identity, phone } = shift;
  const form = shift.addForm();
  const store = () => phone.app.stores.offlineManualCreationCoordinator;
  // Chosen once per scenario, so repeated attempts to create the execution carry the same key.
  const key = crypto.randomUUID();
  const { codigo_externo, nome, ...position } = shift.target;

  // Takes the first cached form and target, then looks for the executor among those cached for
  // that pair. A missing piece throws, which makes the calling step fail.
  async function readChoices() {
    const [form] = await store().readCachedForms(identity);
    const [target] = await store().readCachedTargets(identity);
    if (!form || !target) throw new Error('There is nothing to choose from.');
    const currentUser = { id: identity.usuarioId };
    const request = { formId: form.formulario_id, target, currentUser };
    const executors = await store().readCachedTargetExecutors(identity, request);
    const executor = executors.find(({ id }) => id === shift.accountIdOf(email));
    if (!executor) throw new Error(`${email} can’t be chosen.`);
    return { form, target, executor };
  }

  return {
    form,
    store,
    plan: [
      'planned for 2030-01-15T17:30:00.000Z',
      `${codigo_externo} ${nome} at ${formatPosition(position)}`,
    ],
    morning: {
      async 'gets the forms'() {
        const { structures } = await store().syncOfflineCreationCatalog(identity);
        if (structures === 0) throw new Error('The form has no questions.');
        // Tries the choices while there is still a connection, so that a gap in the cache shows up
        // in the morning and not in the field.
        await readChoices();
      },
    },
    async create(): Promise<string> {
      const choices = await readChoices();
      // The date and time are local. 14:30 here corresponds to 17:30 UTC in the expected entries,
      // a difference of three hours.
      const plan = {
        formulario_id: choices.form.formulario_id,
        alvo_id: choices.target.id,
        executor_id: choices.executor.id,
        data_programada_data: '2030-01-15',
        data_programada_hora: '14:30',
      };
      const words = toPortalWords(DEFAULT_VOCABULARY);
      // with a connection, the server would create it
      phone.app.recordConnectivity(false);
      await phone.app.createExecution(plan, choices, key, identity, words);
      // Restores what the phone really has, not simply `true`, because this step usually runs
      // without a connection.
      phone.app.recordConnectivity(phone.isConnected);
      const entries = await store().listOfflineExecutions(identity);
      // The key links the request to the stored entry, whose local id the later steps use.
      const created = entries.find(({ clientRequestId }) => clientRequestId === key);
      if (!created?.hasFormStructure) throw new Error('The form has no questions.');
      return created.localId;
    },
    async readRefused() {
      const entries = await store().listOfflineExecutions(identity);
      // An entry with two refused answers gives two sentences. Without refused answers it gives
      // its error message, which may be missing.
      return filterCreatedExecutionsForSendQueue(entries).flatMap(({ errorMessage, refusedAnswers = [] }) =>
        refusedAnswers.length > 0 ? refusedAnswers.map(({ sentence }) => sentence) : errorMessage,
      );
    },
  };
}

/** An execution started in a browser and opened online on the phone, which sends each answer by itself. */
export function answered(shift: SimulatedShift): Scenario {
  // `plan` is taken out in order to be wrapped: the version below also starts the execution on the
  // server, before the phone opens it.
  const { plan, ...scenario } = answerOneByOne(shift, shift.addForm(), openOnline);
  return {
    ...scenario,
    async plan() {
      const id = await plan();
      await shift.sendRequestAs(WORKER, `POST /execucoes/${id}/iniciar`);
    },
  };
}

/** An execution that nobody has begun. Its first answer starts it on the server. */
export function started(shift: SimulatedShift): Scenario {
  const { phone, identity } = shift;
  // A second copy of the id, since answerOneByOne keeps its own in a closure. The callback below
  // fills it when the morning step runs.
  let id = '';
  const verify = () => phone.app.stores.offlineOutboxCoordinator.verifyRunnerOfflineReady(identity, id);
  const day = answerOneByOne(shift, shift.addForm({ hasMedia: false }), async (_, planned) => {
    id = planned;
    await phone.app.downloadWork(identity, { retryPreparations: true });
    await verify();
  });
  // after a conflict, the form is read-only on this phone
  const stopAfterConflict = (failure: unknown) => {
    // Only this code counts as an expected end of the work. Other failures are thrown again, so
    // the step still fails.
    if (errorCodeOf(failure) !== 'START2_CONFLICT') throw failure;
  };
  // Wraps each step and keeps the order. The steps in the field aren't wrapped, so a conflict
  // there is still a failure.
  const afternoon = Object.entries(day.afternoon).map(([step, act]) => [
    step,
    () => act().catch(stopAfterConflict),
  ]);
  return {
    ...day,
    afternoon: Object.fromEntries(afternoon),
    verifyShown: () => day.verifyShown().catch(stopAfterConflict),
    // Replaces the list of operations as the source: a successful verification means no reasons, a
    // failed one gives exactly one.
    readRefused: () =>
      verify().then(
        () => [],
        (failure) => [offlineUnavailableReason(failure).reason],
      ),
  };
}

/**
 * Builds a day in which each answer is saved as an operation of its own. `prepare` receives the
 * planned id and decides how the form gets onto the phone.
 */
function answerOneByOne(
  shift: SimulatedShift,
  form: Form,
  prepare: (shift: SimulatedShift, id: string) => Promise<void>,
) {
  const { identity, phone } = shift;
  const [who, missing] = questionsOf(form);
  const store = () => phone.app.stores.offlineOutboxCoordinator;
  let id = '';

  const answer = (question: FormQuestion, text: string) => async () => {
    const preparation = await store().getPreparation(identity, id, question.id, 2);
    // A known response id means that the server already has an answer, which PUT replaces. Without
    // one, POST creates it.
    const responseId = preparation?.response_id ?? null;
    await store().saveAnswerOffline(identity, {
      executionId: id,
      questionId: question.id,
      responseId,
      method: responseId ? 'PUT' : 'POST',
      payload: textAnswer(question, text),
    });
  };

  return {
    async plan() {
      id = await shift.planExecution(form);
      // Returned for callers that act on the execution right after planning it, as `answered`
      // does.
      return id;
    },
    morning: {
      'opens it on the phone': () => prepare(shift, id),
    },
    field: { answers: answer(who, 'Ana') },
    afternoon: { 'answers more': answer(missing, 'Reposição'), corrects: answer(who, 'Bia') },
    async verifyShown() {
      const operations = await store().getOperationsForExecution(identity, id);
      expectShown(ANSWERS, await store().readRunnerStructure(identity, id), operations);
    },
    work: [...ANSWERS, 'EM_ANDAMENTO'],
    discard: () => phone.app.stores.answerOutbox.discardUnsentAnswers(identity, id),
    async readRefused() {
      // A confirmed operation is left out even if it still carries a message from an earlier
      // attempt.
      const operations = await store().getOperationsForExecution(identity, id);
      // one reason may apply to several operations, so that the others have none
      return operations.flatMap(({ state, last_error_message: reason }) =>
        state === 'CONFIRMED' || !reason ? [] : reason,
      );
    },
  };
}

/** Opens the execution as the runner does, and waits until it is available offline. */
async function openOnline({ phone, identity }: SimulatedShift, id: string): Promise<void> {
  const { ApiClient, openFromServer, stores } = phone.app;
  const { offlineOutboxCoordinator: store } = stores;
  const get = <Data>(path: string, description: Schema<Data>, headers = {}) =>
    responseData(ApiClient.get(`/execucoes/${id}/${path}`, { headers }), description);
  // Turns the callbacks into one result: 'ready' resolves, 'unavailable' rejects with its reason,
  // and other states keep waiting. A failure of openFromServer itself rejects too. Only the first
  // outcome counts.
  await new Promise<void>((resolve, reject) => {
    openFromServer({
      id,
      onAvailability: (availability) => {
        if (availability.state === 'ready') resolve();
        if (availability.state === 'unavailable') reject(new Error(availability.reason));
      },
      getOnline: () => get('estrutura', executionStructure),
      local: {
        read: async () => (await store.readRunnerStructure(identity, id)) as ExecutionStructure,
        cache: (...told) => store.cacheRunnerStructure(identity, ...told),
        block: () => store.blockRunnerStructure(identity, id),
        verify: () => store.verifyRunnerOfflineReady(identity, id),
        // Asks for the preparation of one question at a time, and reads the grant anew for each
        // request instead of reusing an earlier one.
        prepare: async (questionId) =>
          get(`respostas/offline-preparacao?pergunta_id=${questionId}&protocol=2`, unchecked, {
            'X-Tovalin-Offline-Grant': await store.getActiveGrant(identity),
          }),
      },
    }).catch(reject);
  });
}
