/**
 * Decides whether a phone can fill an execution offline, by the phone's own rules: the download would stop at an
 * execution that is marked as ready but can't be prepared.
 */
import type { ExecutionRights } from '../../../../src/form/access/executionAccess';
import { isOfflineProtocol2Eligible } from '../../../../src/form/offlineEligibility';
import { parseFormSnapshot, type RawFormSnapshot } from '../../../../src/form/records/formRecords';
import { memoiseByObject } from '../../../../src/text/data/memoiseByObject';
import type { Portal } from '../../data/backendData';
import type { Execution } from '../../data/executions';
import { listQuestions } from '../../executions/filling/answers';
import { MB } from '../../http/uploads';
import { fitsWorkPackage } from '../frozenFormFacts';

const MAX_QUESTIONS = 250;
const MAX_IMAGES = 128;
const MAX_IMAGE_BYTES = 64 * MB;

/** Code that says why the phone can only show the execution; null if it can be filled offline. */
export function getOnlineOnlyReason(
  portal: Portal,
  rights: ExecutionRights,
  { record }: Execution,
): string | null {
  const form = record.formulario_snapshot;
  // A process id other than null counts as not waiting, even while the status is still PENDENTE.
  const isWaiting = record.status === 'PENDENTE' && record.processo_id === null;
  const isAllowed = rights.canStart && rights.canRespond && rights.canFinalize;
  // The first check that fails decides the code. A started execution whose form is also too large
  // is therefore reported as not authorised, not as over budget.
  if (!isWaiting || !isAllowed) return 'WORK_PACKAGE_OPERATION_NOT_AUTHORIZED';
  if (requiresDateAtFinish(portal, record.formulario_id)) return 'LOCALFIRST_AUTOMATION_UNSUPPORTED';
  if (!areQuestionsSupported(form)) return 'OFFLINE_QUESTION_UNSUPPORTED';
  return isWithinPhoneLimits(portal, form) ? null : 'LOCALFIRST_GEO_OR_BUDGET_UNSUPPORTED';
}

function requiresDateAtFinish(portal: Portal, formId: string): boolean {
  const automation = portal.formularios.get(formId)?.automacao;
  const asks = automation?.acoes.some(
    ({ ativa, tipo, programacao_modo }) =>
      ativa && tipo === 'CRIAR_EXECUCAO' && programacao_modo === 'DEFINIR_FINALIZACAO',
  );
  // `asks` is undefined if the form or its automation doesn't exist, so both values are compared
  // with true to get a plain boolean.
  return automation?.ativa === true && asks === true;
}

/**
 * The result is kept by form object, so it may depend on the form alone. That is why the status is
 * a fixed EM_ANDAMENTO here, and why checks that need the Portal or the worker's rights are made
 * elsewhere.
 */
const areQuestionsSupported = memoiseByObject(
  (form: RawFormSnapshot) =>
    listQuestions(form).length <= MAX_QUESTIONS &&
    isOfflineProtocol2Eligible({
      execution: { status: 'EM_ANDAMENTO', formulario_snapshot: form },
      sections: parseFormSnapshot(form).secoes,
    }),
);

function isWithinPhoneLimits({ imagens_perguntas }: Portal, form: RawFormSnapshot): boolean {
  const paths = listQuestions(form).flatMap(({ imagem_ilustrativa_caminho: path }) => path || []);
  // Sizes are added per distinct path, while the count includes repeats: three questions that show
  // the same 2 MB image count as 3 images but 2 MB. A path without a stored image adds 0 bytes.
  const sizes = [...new Set(paths)].map((path) => imagens_perguntas.get(path)?.bytes.length ?? 0);
  return (
    fitsWorkPackage(form) &&
    paths.length <= MAX_IMAGES &&
    sizes.reduce((total, size) => total + size, 0) <= MAX_IMAGE_BYTES
  );
}
