/** Whoever finishes a price survey says when to look for what must be sold soon, and when to talk about dear coffee. */
import type { Portal } from '../../data/backendData';
import { SampleRandom } from '../random';
import { createsExecution, formByCode } from './maintenance';

const DEAR_COFFEE = 30;

export function followPriceSurveys(portal: Portal): void {
  const random = new SampleRandom('price surveys');
  const survey = formByCode(portal, 'PRECOS');
  const sale = formByCode(portal, 'VALIDADE');
  const visit = formByCode(portal, 'VISITA');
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
      createsExecution(random.id(), sale, chosenDay),
      createsExecution(random.id(), visit, { ...chosenDay, condicao }),
    ],
  };
}
