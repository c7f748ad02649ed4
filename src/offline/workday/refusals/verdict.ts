import type { Execution } from '../../../../standins/backend/data/executions';
import { ANSWERS, FILES, REMARK, type Road } from './roads';
import type { Shift } from './shift';

/** Null when all work is on the server, once, or stands in view with a way on; else what has become of it. */
export async function faultOf(shift: Shift, road: Road): Promise<string | null> {
  const held = JSON.stringify([...shift.portal.execucoes.values()].map((each) => contentOf(each, shift)));
  const wanted = JSON.stringify([
    {
      status: road.isWhole ? 'FINALIZADA' : 'EM_ANDAMENTO',
      answers: ANSWERS,
      files: road.isWhole ? FILES.map(({ type }) => type).sort() : [],
      remark: road.isWhole ? REMARK : null,
    },
  ]);
  if (held === wanted) return null;
  const complaints = await shift.phone.during(() => road.complaints());
  return `The server holds ${held}, and the phone says ${JSON.stringify(complaints)}`;
}

function contentOf({ record, midias }: Execution, { questions }: Shift) {
  const texts = questions.flatMap(
    ({ id }) => record.respostas.find(({ pergunta_id }) => pergunta_id === id)?.valor_texto ?? [],
  );
  const files = midias.map(({ arquivo }) => typeOf(arquivo.bytes)).sort();
  return { status: record.status, answers: texts, files, remark: record.observacao_final };
}

/** By its content: what has come in part or under another name isn't there. */
const typeOf = (file: Uint8Array) => FILES.find(({ bytes }) => Buffer.compare(bytes, file) === 0)?.type ?? 'broken';
