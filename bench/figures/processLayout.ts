/** Time to compute the layout of a process: positions of its stages, and paths between them. */
import { DEFAULT_VOCABULARY } from '../../src/app/core/vocabulary/vocabulary';
import { buildConnectionPath } from '../../src/app/processes/drawing/connectionPaths';
import { buildFlowGeometry } from '../../src/app/processes/drawing/geometry';
import { placeStages } from '../../src/app/processes/drawing/placement';
import { buildProcessTerms } from '../../src/app/processes/drawing/processTerms';
import { buildRevisionGraph } from '../../src/app/processes/graph/revisionFlow';
import type { ProcessRevisionGraph } from '../../src/form/records/processRecords';
import { measureRounds, median } from '../timing';

const STAGES = 200;
const CONNECTIONS_PER_STAGE = 5;

/**
 * Stages and connections both take their ids from here, so each end of a connection names an
 * existing stage.
 */
const stageId = (index: number) => `etapa-${index}`;

/** Each stage leads to some of the next ones; every tenth stage also leads back. */
const revision: ProcessRevisionGraph = {
  processo: { nome: 'Obra' },
  revisao: { entrada_etapa_id: stageId(0), runtime_version: 3, vigente: true, estado: 'PUBLICADA' },
  nos: Array.from({ length: STAGES }, (_, index) => ({
    id: stageId(index),
    nome: `Conferência do serviço ${index}`,
    formulario_id: `formulario-${index % 20}`,
    entrada: index === 0,
    formulario_ativo: true,
    formulario_excluido: false,
  })),
  arestas: Array.from({ length: STAGES * CONNECTIONS_PER_STAGE }, (_, index) => {
    // Five consecutive connections start at the same stage: 0 to 4 at stage 0, 5 to 9 at stage 1.
    const from = Math.floor(index / CONNECTIONS_PER_STAGE);
    // True for every 50th connection, which is the first one of stages 0, 10, 20 and so on.
    const isReturn = index % (10 * CONNECTIONS_PER_STAGE) === 0;
    // A return goes to the stage at half the index: connection 50 leads from stage 10 to 5. Others
    // go 1 to 12 stages ahead: for connection 51, 357 % 12 is 9, so it leads from 10 to 20. The
    // cap at 199 keeps targets within the process, so the last stage's connections lead to itself,
    // as does the return of stage 0.
    const to = isReturn ? Math.floor(from / 2) : Math.min(STAGES - 1, from + 1 + ((index * 7) % 12));
    return {
      id: `conexao-${index}`,
      etapa_origem_id: stageId(from),
      etapa_destino_id: stageId(to),
      modo: isReturn ? 'RETORNO' : 'NORMAL',
      ordem: index,
      ativa: true,
      automacao_ativa: true,
      automacao_id: `automacao-${from}`,
      convergencia: [],
    };
  }),
  acoes_alvo: [],
  convergencias: [],
  alertas: [],
};

export async function run() {
  const words = buildProcessTerms(DEFAULT_VOCABULARY);
  // Built once outside the rounds, so that the layout's time doesn't include the reading, which is
  // measured separately on the next line.
  const flow = buildRevisionGraph(revision, 'formulario-1');
  const reading = median(await measureRounds(21, () => buildRevisionGraph(revision, 'formulario-1')));
  // The median of 21 rounds isn't moved by a few slow ones.
  const layout = median(
    await measureRounds(21, () => {
      // Each round repeats the whole chain: stages are placed, the geometry is built from their
      // places, and the paths need that geometry. The new map keeps a round from reusing what an
      // earlier one may have put there.
      const geometry = buildFlowGeometry(flow, placeStages(flow, words), new Map());
      for (const connection of flow.arestas) buildConnectionPath(connection, geometry);
    }),
  );
  return [
    { name: `Reading a process of ${STAGES} stages`, value: `${reading.toFixed(1)} ms` },
    {
      name: `Laying it out with its ${STAGES * CONNECTIONS_PER_STAGE} lines (a frame has 16 ms)`,
      value: `${layout.toFixed(1)} ms`,
    },
  ];
}
