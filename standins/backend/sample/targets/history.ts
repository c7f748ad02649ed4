/** History of the sample targets: corrections by planners, and changes by the automation of finished executions. */
import type { Execution } from '../../data/executions';
import type { RecordedEvent, Target } from '../../data/targets';
import type { Staff } from '../people/people';
import { SampleRandom } from '../random';
import { type SampleTime, toIsoTime } from '../time';

/**
 * The names must equal the trait names in `SHOPS` and `BUILDINGS` exactly: the first belongs to
 * shops, the second to buildings. If the Portal has neither, no automation event is added.
 */
const UNDER_REPAIR = ['Em reforma', 'Acesso com agendamento'];

/**
 * Targets and executions must already be in the Portal, as this reads both and changes the targets
 * in place.
 */
export function addTargetHistory({ portal, planner }: Staff, time: SampleTime): void {
  const random = new SampleRandom(`history of ${portal.nome}`);
  const trait = [...portal.classificacoes.values()].find(({ nome }) => UNDER_REPAIR.includes(nome));
  const lastFinished = new Map<string, Execution>();
  for (const execution of portal.execucoes.values()) {
    // A later entry replaces an earlier one for the same target, so iteration order decides which
    // execution stays, not a comparison of dates.
    if (execution.record.finalizado_em) lastFinished.set(execution.record.alvo_id, execution);
  }
  for (const [index, target] of [...portal.alvos.values()].entries()) {
    // some targets were corrected several times, to have a longer history
    for (let round = index % 5; round > 1; round--) {
      // Rounds count down, so each correction finds the previous one's number as its old value.
      // Index 4 gives corrections 80, 60 and 40 days ago, index 2 just one 40 days ago; creation
      // lies at least 95 days back.
      correctPhone(target, random, { nome: planner.nome }, toIsoTime(time.at(-round * 20, 11)));
    }
    const execution = lastFinished.get(target.id);
    // The target already carries the classification; the event only explains where it came from.
    if (execution && trait && target.classificacao_ids.includes(trait.id)) {
      target.eventos.push(createClassificationEvent(random.id(), trait.nome, execution));
    }
    target.eventos.sort((a, b) => (a.ocorrido_em < b.ocorrido_em ? -1 : 1));
  }
}

function correctPhone(
  target: Target,
  random: SampleRandom,
  ator: { nome: string },
  ocorrido_em: string,
): void {
  const valor_anterior = target.contato_telefone;
  // Keeps the area code with its brackets and space: "(11) 3456-7890" gives "(11) ". Without an
  // old number, the new one has no area code.
  const area = valor_anterior?.slice(0, 5) ?? '';
  target.contato_telefone = `${area}3${random.between(100, 999)}-${random.between(1000, 9999)}`;
  target.updated_at = ocorrido_em;
  target.eventos.push({
    id: random.id(),
    tipo: 'ALVO_ALTERADO',
    ocorrido_em,
    ator,
    ator_tipo: 'USUARIO',
    alteracoes: [
      {
        campo: 'contato_telefone',
        label: 'Telefone',
        valor_anterior,
        valor_novo: target.contato_telefone,
      },
    ],
  });
}

/** Records that the automation of a form added a classification to the target. */
function createClassificationEvent(
  id: string,
  classificacao_nome: string,
  { record }: Execution,
): RecordedEvent {
  return {
    id,
    tipo: 'AUTOMACAO_APOS_FINALIZACAO',
    ocorrido_em: record.finalizado_em ?? record.created_at,
    ator_tipo: 'SISTEMA',
    acoes: [
      {
        ordem: 1,
        tipo: 'ASSOCIAR_CLASSIFICACAO',
        status: 'CONCLUIDO',
        formulario_nome: '',
        classificacao_nome,
        execucao_relacionada: null,
        aguardando_convergencia: false,
        convergencia_liberada: false,
        retorno_nova_rodada: false,
        programacao: null,
        condicao: null,
      },
    ],
    efetuado_por_execucao: {
      id: record.id,
      numero: record.numero_execucao,
      formulario_nome: record.formulario_nome,
      pode_acessar: true,
    },
  };
}
