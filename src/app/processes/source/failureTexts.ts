/*
 * Turns a failed request into a sentence for the user. Both exported functions pass their own
 * texts for a 404 and for an unexplained failure to one shared lookup.
 */
import { errorText, isHttpClientError, nonEmptyText } from '../../../client/errors';

export const MISSING_PERMISSION =
  'Acesso restrito: você não possui a permissão PROCESSOS_VISUALIZAR no Portal atual.';
/**
 * `useLoadFlowGraph` compares messages with this constant to recognise a missing revision, so both
 * uses below must keep referring to it.
 */
export const NO_REVISION_IN_FORCE = 'Este processo não possui nenhuma revisão em vigor publicada.';

/**
 * Holds HTTP statuses and server codes in one table.
 */
const TEXTS: Partial<Record<string, string>> = {
  403: 'Acesso negado: permissão PROCESSOS_VISUALIZAR obrigatória no Portal.',
  PROCESS_NOT_FOUND: 'Processo não encontrado neste Portal.',
  PROCESS_REVISION_NOT_AVAILABLE: NO_REVISION_IN_FORCE,
  PROCESS_REVISION_NOT_FOUND: 'Revisão não encontrada neste Processo.',
  PROCESS_GRAPH_LIMIT:
    'O processo excede os limites de consulta suportados (máximo de 100 etapas ou 2.000 ações).',
  VALIDATION_ERROR: 'Consulta de processo inválida. Verifique os parâmetros informados.',
};

/** `fallback` is shown if there was no response, or one without a readable message. */
function explainFailure(failure: unknown, notFound: string, fallback: string): string {
  if (!isHttpClientError(failure)) return errorText(failure);
  const { status = 0, data } = failure.response ?? {};
  const { code = '', message } = data?.error ?? {};
  // From specific to general: a 403 wins over any code, and 'PROCESS_NOT_FOUND' wins over the
  // general 404 text, which in turn hides the server's message.
  return TEXTS[status] ?? TEXTS[code] ?? (status === 404 ? notFound : (nonEmptyText(message) ?? fallback));
}

export const explainProcessLinksLoadFailure = (failure: unknown) =>
  explainFailure(
    failure,
    'Formulário não encontrado neste Portal.',
    'Erro ao consultar vínculos de processos deste formulário.',
  );

export const explainProcessLoadFailure = (failure: unknown, revisionId: string | null) =>
  explainFailure(
    failure,
    revisionId ? 'O processo ou a revisão solicitada não foi localizada neste Portal.' : NO_REVISION_IN_FORCE,
    'Erro ao carregar o processo.',
  );
