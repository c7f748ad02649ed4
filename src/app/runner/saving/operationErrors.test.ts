/*
 * Runs failures of both stages through `stageOperationMessage` and compares the whole sentence.
 * Each row gives only the fields that decide its branch, and the stage picks the summary. A 401 or
 * 403 is checked before the stage, so its text stands without a summary.
 */
import { expect, test } from 'vitest';
import type { NormalisedApiError } from '../../../client/errors';
import { ExecutionOperationError, stageOperationMessage } from './operationErrors';

const ANSWER = 'Não foi possível salvar a resposta.';
const FINISH = 'Não foi possível finalizar a Execução.';

/**
 * The blank title and the null are skipped, so the suffix names only Fachada and Estoque.
 */
const perguntas = [{ titulo: 'Fachada' }, { titulo: ' ' }, null, { titulo: 'Estoque' }];
const photos = { status: 422, code: 'PHOTO_REQUIREMENTS_NOT_MET', message: 'Faltam fotos.' };

// A server's message needs a status below 500 to be shown: “deadlock detected” has 500 and “Sem
// resposta” has none, so both stay hidden.
test.each<['answer' | 'finish', Partial<NormalisedApiError>, string]>([
  ['answer', { status: 403, message: 'Sem acesso.' }, 'Sem acesso.'],
  ['finish', { status: 401 }, 'Sua sessão não permite continuar esta operação.'],
  ['answer', { isNetworkError: true }, `${ANSWER} Verifique sua conexão e tente novamente.`],
  ['answer', { status: 409, message: 'Já respondida.' }, `${ANSWER} Já respondida.`],
  ['answer', { status: 500, message: 'deadlock detected' }, ANSWER],
  [
    'answer',
    { status: 422, code: 'INVALID_MEDIA_TYPE', message: 'x' },
    `${ANSWER} Use imagens JPEG, PNG ou WEBP.`,
  ],
  ['finish', { isNetworkError: true }, `${FINISH} Verifique sua conexão e tente novamente.`],
  [
    'finish',
    { ...photos, details: { perguntas } },
    `${FINISH} Faltam fotos. Revise as evidências obrigatórias de: Fachada, Estoque.`,
  ],
  ['finish', { ...photos, details: { perguntas: 'Fachada' } }, `${FINISH} Faltam fotos.`],
  ['finish', { status: 422, code: 'GEOLOCATION_REQUIRED', message: 'Ligue o GPS.' }, 'Ligue o GPS.'],
  ['finish', { status: 500, message: 'deadlock detected' }, `${FINISH} Tente novamente.`],
  ['finish', { message: 'Sem resposta' }, `${FINISH} Tente novamente.`],
])('if saving or finishing fails (%s) with the error %j, shows “%s”', (stage, api, expected) => {
  // The empty default message makes the 401 row fall back to the fixed sentence.
  expect(stageOperationMessage(new ExecutionOperationError(stage, { message: '', ...api }))).toBe(expected);
});
