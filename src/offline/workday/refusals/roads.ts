/** A short day on each of the three roads on which work reaches the server. */
import { buildAnswerPayload, emptyAnswerDraft } from '../../../form/filling/draftValues';
import type { ExecutionStructure, GeolocationCapture } from '../../../form/records/executionRecords';
import type { FormQuestion } from '../../../form/records/formRecords';
import { sha256Hex } from '../../../text/data/digests';
import { evidenceSnapshot } from '../../evidence/evidenceRecords';
import type { Shift, Step } from './shift';

/**
 * The steps of a road share the id of its execution, which the first step that creates or receives
 * one sets, so they work only in the order given. Morning and field run through Shift.persist,
 * which may repeat a step.
 */
export interface Road {
  /** With photos, remark and finish. */
  isWhole: boolean;
  /** With a connection. */
  morning: Step[];
  /** Without one. */
  field: Step[];
  /** The sentences that the worker is shown of what the server has refused. */
  complaints(): Promise<(string | null | undefined)[]>;
}

export const REMARK = 'Tudo em ordem';

/** What the server must hold in the end, by the order of the form's questions. */
export const ANSWERS = ['Bia', 'Reposição'];
const PNG = 'image/png';

/** One dark and one light dot. */
export const FILES = [
  { type: 'FOTO', name: 'foto.png', bytes: dot('GNgAAAAAgABSK+kcQ') },
  { type: 'ASSINATURA', name: 'assinatura.png', bytes: dot('GM4AQAAygDJmcpdfg') },
] as const;

/**
 * A function declaration, so that FILES above can already call it. Only the piece passed in
 * differs between the two pictures, which is enough for the verdict to tell them apart by their
 * bytes.
 */
function dot(colour: string): Uint8Array<ArrayBuffer> {
  const picture = `iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAAAAAA6fptVAAAACklEQVR4n${colour}AAAABJRU5ErkJggg==`;
  // The copy gets a buffer of its own, where a small Buffer may be a view into a larger shared
  // one.
  return new Uint8Array(Buffer.from(picture, 'base64'));
}

/**
 * Called inside the steps, so that the time of capture is that of the step and not of the road's
 * making.
 */
const here = (): GeolocationCapture => ({
  latitude: -23.5,
  longitude: -46.6,
  precisao_metros: 8,
  capturado_em: new Date().toISOString(),
  status_localizacao: 'CAPTURADA',
  codigo_erro: null,
});

const textOf = ({ id }: FormQuestion, valor_texto: string) => ({ pergunta_id: id, valor_texto });

/** Kept whole on the phone, and sent whole. */
export function downloaded(shift: Shift): Road {
  const { identity, questions, phone } = shift;
  // Relies on the order in formsOfTheDay: two questions for text, then photo, then signature. The
  // media thus line up with FILES by their place.
  const [who, missing, ...media] = questions as [FormQuestion, FormQuestion, ...FormQuestion[]];
  // Looked up at each use, because after a restart phone.app is a newly loaded program and a store
  // kept from before would belong to the old one.
  const store = () => phone.app.stores.localFirstRunnerCoordinator;
  // Kept outside the app, so it outlives a restart of the phone. It is empty until the morning's
  // first step has been handed an execution.
  let id = '';

  const answer = (question: FormQuestion, text: string): Step => ({
    name: `answers ${question.titulo}`,
    act: () => store().filling.save(identity, id, textOf(question, text)),
  });
  const attach = ({ type, name, bytes }: (typeof FILES)[number], questionId = ''): Step => ({
    name: `attaches ${name}`,
    // An attempt may have failed after the file was kept. Pending media are recovered before the
    // list is read, so that what comes back this way counts as attached and isn't attached a
    // second time.
    async isDone() {
      await store().media.recoverPendingMedia(identity, id);
      const held = await store().media.readMediaAttachments(identity, id);
      return held.some(({ question_id }) => question_id === questionId);
    },
    async act() {
      const item = { questionId, mediaType: type, mime: PNG, bytes, name: String(name) };
      if (type === 'FOTO') {
        // The photo goes by the name that the phone gives it, not by the one in FILES. It must be
        // set before the capture is built, so that the capture and the saved item carry the same
        // name.
        item.name = phone.takePhoto(bytes);
        const sha256 = await sha256Hex(bytes);
        const capture = { ...item, captureName: item.name, size: bytes.length, sha256 };
        // Registered before it is saved: if the app ends between the two, the pending capture is
        // what the recovery in isDone has to go by. A signature has no such stage and is saved at
        // once.
        await store().media.registerPendingCameraCapture(identity, id, capture);
      }
      await store().media.saveMediaAttachment(identity, id, item);
    },
  });

  return {
    isWhole: true,
    morning: [
      {
        name: 'gets the day’s work',
        async act() {
          // A second attempt, say after a failed sync, keeps the execution it has. Handing out
          // another would leave two on the server, and the verdict wants exactly one.
          id ||= await shift.handOut();
          await phone.app.stores.mobileWorkPackageCoordinator.sync(identity);
          await store().reading.verify(identity, id);
        },
      },
      { name: 'stands at the door', act: () => store().filling.recordStartGeolocation(identity, id, here()) },
      answer(who, 'Ana'),
    ],
    field: [
      answer(who, ANSWERS[0] ?? ''),
      answer(missing, ANSWERS[1] ?? ''),
      ...FILES.map((file, place) => attach(file, media[place]?.id)),
      { name: 'remarks', act: () => store().filling.saveFinalObservation(identity, id, REMARK) },
      {
        name: 'finishes',
        // If the app ended after finishing but before saying so, the entry is already among the
        // finished ones, and the step isn't repeated.
        isDone: async () => (await store().reading.finished(identity)).some((entry) => entry.id === id),
        act: () => store().filling.finish(identity, id),
      },
    ],
    async complaints() {
      const { reading } = store();
      // Work that is finished but still waiting and work held back by a conflict are listed apart,
      // so both are asked. An entry without a code still gives an item, which may be null.
      const entries = [
        ...(await reading.pendingFinished(identity)),
        ...(await reading.retainedConflicts(identity)),
      ];
      return entries.map(({ conflictCode }) => conflictCode);
    },
  };
}

/** Created on the phone without a connection, and made anew on the server step by step. */
export function created(shift: Shift): Road {
  const { identity, questions, phone, form, target } = shift;
  const [who, missing, ...media] = questions as [FormQuestion, FormQuestion, ...FormQuestion[]];
  const store = () => phone.app.stores.offlineManualCreationCoordinator;
  // Made once for the day and not inside the step, so that a repeated creation carries the same id
  // as the first attempt.
  const clientRequestId = crypto.randomUUID();
  let id = '';

  const answer = (question: FormQuestion, text: string): Step => ({
    name: `answers ${question.titulo}`,
    act: () => store().saveAnswerOffline(identity, id, question.id, textOf(question, text)),
  });
  const attach = ({ type, name, bytes }: (typeof FILES)[number], question?: FormQuestion): Step => ({
    name: `attaches ${name}`,
    // Each attempt to attach makes a new client_upload_id, so a repeat would look like another
    // file. This check by question is what keeps the step to one.
    isDone: async () =>
      (await phone.app.evidence.executionEvidence(id)).some((item) => item.question === question?.id),
    async act() {
      // Without a session there is no owner to file the evidence under. The error leads persist to
      // try again after its pause, when it also signs in if need be.
      const owner = phone.app.evidenceContext();
      if (!owner || !question) throw new Error('Nobody is signed in.');
      // Read anew for the snapshot, because the execution exists only on the phone so far.
      const { execution } = await store().readExecutionStructure(identity, id);
      const evidence = {
        ...owner,
        execution: id,
        awaitsExecution: true as const,
        question: question.id,
        snapshot: evidenceSnapshot(execution, question),
        client_upload_id: crypto.randomUUID(),
        type,
        name,
        mime: PNG,
        size: bytes.length,
        answer: buildAnswerPayload(question, emptyAnswerDraft()),
      };
      await phone.app.evidence.enqueueEvidence(evidence, new Blob([bytes], { type: PNG }));
    },
  });

  return {
    isWhole: true,
    morning: [
      {
        name: 'gets the forms',
        async act() {
          await store().syncOfflineCreationCatalog(identity);
          const forms = await store().readCachedForms(identity);
          const targets = await store().readCachedTargets(identity);
          // An empty catalogue would leave the field without a form or a place to create from, and
          // by then there is no connection to fetch them. Throwing here makes persist repeat the
          // sync in the morning.
          if (forms.length === 0 || targets.length === 0) throw new Error('There is nothing to choose from.');
        },
      },
    ],
    field: [
      {
        name: 'creates an execution',
        async act() {
          const entry = await store().createExecutionOffline(identity, {
            clientRequestId,
            formulario_id: form.id,
            formulario_nome: form.nome,
            alvo_id: target.id,
            alvo_nome: target.nome,
            executor_id: identity.usuarioId,
            designado_nome: 'João',
            data_programada_data: '2030-01-15',
          });
          // The phone's own id, by which the later steps name the execution, since the server
          // doesn't know it yet.
          id = entry.localId;
          if (!entry.hasFormStructure) throw new Error('The form has no questions.');
        },
      },
      answer(who, 'Ana'),
      answer(who, ANSWERS[0] ?? ''),
      answer(missing, ANSWERS[1] ?? ''),
      ...FILES.map((file, place) => attach(file, media[place])),
      { name: 'remarks', act: () => store().saveFinalObservationOffline(identity, id, REMARK) },
      { name: 'finishes', act: () => store().finalizeExecutionOffline(identity, id, here()) },
    ],
    async complaints() {
      const entries = await store().listOfflineExecutions(identity);
      // What is synced has nothing left to complain of. The others give their message, even if it
      // is empty, so the verdict shows how many are still held.
      return entries.filter(({ syncState }) => syncState !== 'SYNCED').map(({ errorMessage }) => errorMessage);
    },
  };
}

/** Opened with a connection, after somebody had begun it elsewhere: each answer travels by itself. */
export function answered(shift: Shift): Road {
  const { identity, questions, phone } = shift;
  const [who, missing] = questions as [FormQuestion, FormQuestion];
  const store = () => phone.app.stores.offlineOutboxCoordinator;
  let id = '';

  const answer = (question: FormQuestion, text: string): Step => ({
    name: `answers ${question.titulo}`,
    async act() {
      // Asked before each save, because it decides between the two methods: with a known
      // response_id the answer replaces that response by PUT, without one it is a new POST. It
      // matters most for the first question, which gets 'Ana' and later 'Bia'.
      const preparation = await store().getPreparation(identity, id, question.id, 2);
      await store().saveAnswerOffline(identity, {
        executionId: id,
        questionId: question.id,
        responseId: preparation?.response_id ?? null,
        method: preparation?.response_id ? 'PUT' : 'POST',
        payload: textOf(question, text),
      });
    },
  });

  return {
    isWhole: false,
    morning: [
      {
        name: 'opens what was begun at a desk',
        async act() {
          // A retry finds the id set and only opens the execution again, so the day keeps to one.
          if (!id) {
            id = await shift.handOut();
            await shift.beginAtDesk(id);
          }
          await openWithConnection(shift, id);
        },
      },
    ],
    field: [answer(who, 'Ana'), answer(missing, ANSWERS[1] ?? ''), answer(who, ANSWERS[0] ?? '')],
    async complaints() {
      const operations = await store().getOperationsForExecution(identity, id);
      // Each operation stands for itself here, so one execution can bring several messages.
      // Confirmed ones are left out.
      return operations
        .filter(({ state }) => state !== 'CONFIRMED')
        .map(({ last_error_message }) => last_error_message);
    },
  };
}

/** As the runner does; ends when the phone is ready to go on without a connection. */
async function openWithConnection({ phone, identity }: Shift, id: string): Promise<void> {
  const { ApiClient, loadRunnerStructureWithFallback, stores } = phone.app;
  const { offlineOutboxCoordinator: store } = stores;
  // The first data is the body of the response, the second the envelope that the server puts
  // around its content.
  const get = async <Data>(path: string, headers = {}) =>
    (await ApiClient.get<{ data: Data }>(`/execucoes/${id}/${path}`, { headers })).data.data;
  // Turns the loader's callbacks into one promise. Only 'ready' and 'unavailable' settle it; other
  // states are passed over and the wait goes on. A rejection of the loader itself ends it too, and
  // whatever is reported after the first outcome has no effect.
  await new Promise<void>((resolve, reject) => {
    loadRunnerStructureWithFallback({
      id,
      offline: false,
      onAvailability: (availability) => {
        if (availability.state === 'ready') resolve();
        if (availability.state === 'unavailable') reject(new Error(availability.reason));
      },
      getOnline: () => get<ExecutionStructure>('estrutura'),
      // The loader is told of no network error and no status, so a failure isn't explained to it
      // as a lost line.
      isNetworkError: () => false,
      status: () => undefined,
      local: {
        read: async () => (await store.readRunnerStructure(identity, id)) as ExecutionStructure,
        cache: (structure, preparations) => store.cacheRunnerStructure(identity, structure, preparations),
        block: () => store.blockRunnerStructure(identity, id),
        verify: () => store.verifyRunnerOfflineReady(identity, id),
        // The grant is read for each question, so a request carries the one that is active at that
        // moment.
        prepare: async (questionId) =>
          get(`respostas/offline-preparacao?pergunta_id=${questionId}&protocol=2`, {
            'X-Tovalin-Offline-Grant': await store.getActiveGrant(identity),
          }),
      },
    }).catch(reject);
  });
}
