/** Error of a failed preparation. Describes the stage and the cause in one line for support. */
import { type NormalisedApiError, normaliseError } from '../../../client/errors';
import { CodedError, errorCodeOf } from '../../../text/data/codedErrors';

/**
 * The keys define `PreparationStage`, so adding a stage means adding its label here. The labels
 * appear in the message for support.
 */
export const PREPARATION_STAGE_LABELS = {
  LOCAL_ACCESS: 'acesso local',
  STRUCTURE: 'estrutura',
  SNAPSHOT: 'congelamento do formulário',
  GRANT: 'autorização offline',
  PREFLIGHT: 'preflight',
  QUESTION: 'preparação de pergunta',
  SQLCIPHER_COMMIT: 'gravação SQLCipher',
  SQLCIPHER_VERIFY: 'releitura SQLCipher',
};

export type PreparationStage = keyof typeof PREPARATION_STAGE_LABELS;

/**
 * Both count from 1, because the message leaves the position out if either is 0.
 */
export interface QuestionPosition {
  questionNumber: number;
  totalQuestions: number;
}

/** Only error codes that match this pattern are shown, as others may contain any text. */
const KNOWN_CODE = /^(LOCALFIRST|OFFLINE|START2|GRANT|NETWORK|ERR|EXECUTION|AUTH)_[A-Z\d_]{1,55}$/;

/**
 * The code of the error itself is constant. What went wrong is in `causeCode` and `httpStatus`,
 * and `cause` keeps the original error so that callers can still decide by its code.
 */
export class LocalFirstPreparationFailure extends CodedError {
  override readonly name = 'LocalFirstPreparationFailure';
  readonly causeCode: string;
  readonly httpStatus?: number;
  readonly questionNumber?: number;
  readonly totalQuestions?: number;

  constructor(
    readonly stage: PreparationStage,
    override readonly cause: unknown,
    position?: QuestionPosition,
  ) {
    super('LOCALFIRST_PREPARATION_FAILED');
    const failure = normaliseError(cause);
    this.causeCode = toKnownErrorCode(failure, cause);
    if (isHttpStatus(failure.status)) this.httpStatus = failure.status;
    // Without a position this adds nothing, and both numbers stay undefined.
    Object.assign(this, position);
  }
}

/**
 * A network error wins over any code. An error message is the last resort and passes only if it
 * looks like a code: `OFFLINE_LOCKED` is kept, while a sentence becomes `UNCLASSIFIED_ERROR`.
 */
function toKnownErrorCode({ isNetworkError, code }: NormalisedApiError, cause: unknown): string {
  if (isNetworkError) return 'NETWORK_ERROR';
  const received = code || errorCodeOf(cause) || (cause instanceof Error ? cause.message : '');
  return KNOWN_CODE.test(received) ? received : 'UNCLASSIFIED_ERROR';
}

const isHttpStatus = (status: number | undefined) =>
  status !== undefined && Number.isInteger(status) && status >= 100 && status <= 599;

/**
 * Runs one step of a preparation, and adds the stage to its error. In nested stages, the error names the innermost one.
 */
export async function runPreparationStage<Result>(
  stage: PreparationStage,
  step: () => Promise<Result>,
  position?: QuestionPosition,
): Promise<Result> {
  // The `await` is needed: if the promise were returned directly, its rejection would bypass the
  // catch and stay without a stage.
  try {
    return await step();
  } catch (failure) {
    throw failure instanceof LocalFirstPreparationFailure
      ? failure
      : new LocalFirstPreparationFailure(stage, failure, position);
  }
}

/**
 * For question 3 of 12 refused with status 409, the line contains `preparação de pergunta 3/12`,
 * then the cause code and `(HTTP 409)`.
 */
export function describeLocalFirstPreparationFailure(failure: LocalFirstPreparationFailure): string {
  const { stage, causeCode, questionNumber, totalQuestions } = failure;
  const position = questionNumber && totalQuestions ? ` ${questionNumber}/${totalQuestions}` : '';
  const { outcome, hint } = explainFailureCause(failure);
  const label = PREPARATION_STAGE_LABELS[stage];
  return `LOCAL-FIRST · ${label}${position} · ${causeCode} (${outcome}). ${hint} Dados locais preservados.`;
}

function explainFailureCause({ causeCode, httpStatus }: LocalFirstPreparationFailure) {
  // A status proves that the server has answered, so it decides the hint before the cause code is
  // considered.
  if (httpStatus) {
    return { outcome: `HTTP ${httpStatus}`, hint: 'Verifique a autorização e a resposta do servidor.' };
  }
  return causeCode === 'NETWORK_ERROR'
    ? {
        outcome: 'sem resposta HTTP',
        hint: 'Verifique a conexão, o TLS, os redirecionamentos e as origens (CORS) aceitas pelo servidor.',
      }
    : { outcome: 'falha local', hint: 'Verifique o acesso à cópia local e a integridade dela.' };
}
