/** Whoever finishes a price survey says when the next one is due, and when to talk about dear coffee. */
import type { Portal } from '../../data/backendData';
import { SampleRandom } from '../random';
import { createsExecution, formByCode } from './maintenance';

const DEAR_COFFEE = 30;

export function repeatPriceSurveys(portal: Portal): void {
  const random = new SampleRandom('price surveys');
  const [survey, visit] = [formByCode(portal, 'PRECOS'), formByCode(portal, 'VISITA')];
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
      createsExecution(random.id(), survey, chosenDay),
      createsExecution(random.id(), visit, { ...chosenDay, condicao }),
    ],
  };
}
