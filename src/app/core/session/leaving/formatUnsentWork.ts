import type { UnsentCounts, UnsentKind } from '../../../../offline/unsentCounts';
import { countText } from '../../../../text/numbers';
import type { PortalWords } from '../../vocabulary/portalWords';

/** Words for each kind of unsent work, in the order in which the text lists them. */
const NAMES: Record<UnsentKind, (words: PortalWords) => [singular: string, plural: string]> = {
  execution: ({ execution, executions }) => [execution, executions],
  answer: () => ['resposta', 'respostas'],
  FOTO: () => ['foto', 'fotos'],
  ASSINATURA: () => ['assinatura', 'assinaturas'],
  ARQUIVO: () => ['arquivo', 'arquivos'],
  other: () => ['envio', 'envios'],
};

const asList = new Intl.ListFormat('pt-BR');

/** Returns text such as "2 chamados e 3 fotos". */
export function formatUnsentWork(work: UnsentCounts, words: PortalWords): string {
  const kinds = Object.keys(NAMES) as UnsentKind[];
  return asList.format(
    kinds.flatMap((kind) => (work[kind] ? countText(work[kind], ...NAMES[kind](words)) : [])),
  );
}
