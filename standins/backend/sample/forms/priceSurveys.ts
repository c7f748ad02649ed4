/**
 * Sample automation: a finished price survey creates a check of expiry dates and, if coffee is expensive, a visit. The
 * worker chooses both dates.
 */
import type { Portal } from '../../data/backendData';
import { SampleRandom } from '../random';
import { buildFollowUpAction, getFormByCode } from './maintenance';

const DEAR_COFFEE = 30;

export function automatePriceSurveys(portal: Portal): void {
  const random = new SampleRandom('price surveys');
  const survey = getFormByCode(portal, 'PRECOS');
  const sale = getFormByCode(portal, 'VALIDADE');
  const visit = getFormByCode(portal, 'VISITA');
  const coffee = survey.secoes[0]?.questions.find(({ titulo }) => titulo.startsWith('Café'));
  const chosenDay = { programacao_modo: 'DEFINIR_FINALIZACAO' as const };
  const condicao = {
    fonte: 'RESPOSTA' as const,
    pergunta_id: coffee?.id,
    pergunta_tipo: 'NUMERO' as const,
    operador: 'GT',
    valor_numero: DEAR_COFFEE,
  };
  survey.automacao = {
    id: random.id(),
    ativa: true,
    acoes: [
      buildFollowUpAction(random.id(), sale, chosenDay),
      buildFollowUpAction(random.id(), visit, { ...chosenDay, condicao }),
    ],
  };
}
