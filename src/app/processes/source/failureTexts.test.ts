/*
 * Checks which sentence a failed request leads to, by passing made-up Axios errors to the two
 * explaining functions. The cases cover known codes, a bare 404 with and without a revision id,
 * the server's own message and a missing response.
 */
import { AxiosError, type AxiosResponse } from 'axios';
import { expect, it } from 'vitest';
import { explainProcessLinksLoadFailure, explainProcessLoadFailure } from './failureTexts';

/**
 * The cast allows a response with just the two fields that the explanation reads.
 */
function refusal(status: number, code: string, message = 'O que o servidor diz.') {
  const response = { status, data: { error: { code, message } } } as AxiosResponse;
  return new AxiosError('Request failed', AxiosError.ERR_BAD_REQUEST, undefined, undefined, response);
}

// Both 'NOT_FOUND' rows have the same refusal, so only the revision id accounts for their
// different sentences.
it.each<[unknown, string | null, string]>([
  [refusal(404, 'PROCESS_NOT_FOUND'), null, 'Processo não encontrado neste Portal.'],
  [refusal(404, 'NOT_FOUND'), null, 'Este processo não possui nenhuma revisão em vigor publicada.'],
  [refusal(404, 'NOT_FOUND'), 'r', 'O processo ou a revisão solicitada não foi localizada neste Portal.'],
  [refusal(403, 'FORBIDDEN'), null, 'Acesso negado: permissão PROCESSOS_VISUALIZAR obrigatória no Portal.'],
  [refusal(500, 'INTERNAL_ERROR'), null, 'O que o servidor diz.'],
  [new AxiosError('Network Error'), null, 'Erro ao carregar o processo.'],
])('if a process can’t be loaded, the message is $2', (failure, revisionId, sentence) => {
  expect(explainProcessLoadFailure(failure, revisionId)).toBe(sentence);
});

it('shows why the list of a form’s processes can’t be loaded', () => {
  expect(explainProcessLinksLoadFailure(new Error('Página incompleta.'))).toBe('Página incompleta.');
  expect(explainProcessLinksLoadFailure(refusal(404, 'FORM_NOT_IN_PORTAL'))).toBe(
    'Formulário não encontrado neste Portal.',
  );
});
