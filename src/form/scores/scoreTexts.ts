/** Texts for an execution's score: the server's result, or the phone's preview of it. */
import { formatNumberPtBr, formatPointsFraction } from '../../text/numbers';
import type { ScoreSummary } from '../records/executionRecords';

interface ScoreTexts {
  title: string;
  primaryLine: string;
  helperText?: string;
}

/**
 * Both variants show the same figures. The preview calls its grade estimated and is the one with a
 * helper text, so that workers don't take it for the final result.
 */
export function formatScoreResult(summary: ScoreSummary, isDefinitive: boolean): ScoreTexts {
  const points = formatPointsFraction(summary.pontuacao_obtida, summary.pontuacao_maxima_possivel);
  // A missing grade is shown as 0, so a summary without a score still gives a complete line.
  const grade = formatNumberPtBr(summary.nota_normalizada_10 ?? 0, 2);
  if (isDefinitive) {
    return { title: 'Resultado definitivo', primaryLine: `${points} · Nota: ${grade} / 10` };
  }
  return {
    title: 'Prévia local da pontuação',
    primaryLine: `${points} · Nota estimada: ${grade} / 10`,
    helperText: 'O resultado definitivo é confirmado pelo servidor após finalizar e sincronizar.',
  };
}
