/** The processes that use a form. The list must be complete, as only listed processes can be opened. */
import type { FormProcessLink, FormProcessLinks } from '../../../form/records/processRecords';
import { groupBy } from '../../../text/data/groupBy';

/**
 * `offset` counts links, not pages.
 */
type ReadPage = (limit: number, offset: number) => Promise<FormProcessLinks>;

/** Throws if the pages don't fit together, for example if a stage was added between two requests. */
export async function loadAllFormProcessLinks(
  readPage: ReadPage,
  limit = 100,
  maximumPages = 50,
): Promise<FormProcessLinks> {
  // The first page sets the total that all later pages must confirm, and is used again as page 1
  // of the loop.
  const first = await readPage(limit, 0);
  const total = getTotalLinkCount(first);
  const itens: FormProcessLink[] = [];
  for (let number = 1; ; number += 1) {
    // Checked before the request, so no page beyond the limit is loaded. The defaults allow 50
    // pages of 100, which is 5000 links.
    if (number > maximumPages) {
      throw new Error(`Limite operacional de paginação excedido (${maximumPages * limit} vínculos).`);
    }
    const page = number === 1 ? first : await readPage(limit, itens.length);
    // Must run before the links are added, as it expects the number received before this page.
    const fault = findPagingError(page, number, total, itens.length, limit);
    if (fault) throw new Error(fault);
    itens.push(...page.itens);
    // Also ends the loop after one empty page if the total is 0. A larger number can't occur here,
    // because the check above refuses it.
    if (itens.length === total) break;
  }
  assertNoDuplicateLinks(itens);
  // The server's number can be higher, since grouping skips links without a process id; the larger
  // one is kept.
  const processos = Math.max(first.totais.processos, groupLinksByProcess({ itens }).length);
  return { ...first, totais: { ...first.totais, processos, etapas: itens.length }, itens };
}

const getTotalLinkCount = ({ pagina, totais }: FormProcessLinks) => pagina.total ?? totais.etapas;

/**
 * Returns the first problem, or undefined if the page fits. The total is compared first, because
 * the later checks rely on it.
 */
function findPagingError(
  page: FormProcessLinks,
  number: number,
  total: number,
  offset: number,
  limit: number,
): string | undefined {
  const received = page.itens.length;
  const reached = offset + received;
  const totalNow = getTotalLinkCount(page);
  if (totalNow !== total) {
    return `Inconsistência de paginação: total de registros divergiu entre páginas (inicial: ${total}, página ${number}: ${totalNow}).`;
  }
  if (total === 0) {
    return received > 0
      ? `Inconsistência de paginação: recebidos ${received} itens quando total esperado era 0.`
      : undefined;
  }
  if (received === 0) {
    return `Página de dependências incompleta: recebidos 0 itens com offset ${offset}, esperado total de ${total} vínculos.`;
  }
  if (reached > total) {
    return `Inconsistência de paginação: total de itens recebidos (${reached}) excedeu o total esperado (${total}).`;
  }
  // Only the last page may be short. With a limit of 100 and a total of 250, a third page of 50
  // reaches 250 and passes, but a second page of 80 stops at 180 and is refused.
  if (received < limit && reached < total) {
    return `Página intermediária incompleta: recebidos ${received} itens (menor que limite ${limit}), mas total esperado é ${total} (acumulado: ${reached}).`;
  }
  return undefined;
}

function assertNoDuplicateLinks(links: FormProcessLink[]): void {
  // links without a stage are ignored, as they can't be told apart
  const itens = links.filter(({ etapa }) => etapa.id);
  // The same stage may occur in another process or revision, so all three ids form the key.
  const places = groupBy(itens, ({ processo, revisao, etapa }) => `${processo.id}:${revisao.id}:${etapa.id}`);
  const repeated = [...places].filter(([, same]) => same.length > 1).map(([place]) => place);
  if (repeated.length === 0) return;
  // Names at most three places, to keep the message short.
  const named = `${repeated.slice(0, 3).join(', ')}${repeated.length > 3 ? '...' : ''}`;
  throw new Error(
    `Inconsistência de paginação: detectadas ${repeated.length} duplicidade(s) canônica(s) Processo/Revisão/Etapa (${named}). Quantidade única (${places.size}) difere do total informado (${itens.length}).`,
  );
}

export interface LinkedProcess {
  id: string;
  nome: string;
  situacao: string;
  /** Number of stages that use the form. */
  stageCount: number;
}

export function groupLinksByProcess({ itens }: Pick<FormProcessLinks, 'itens'>): LinkedProcess[] {
  const named = itens.filter(({ processo }) => processo.id);
  // The first link of each group supplies the process fields; the size of the group is the stage
  // count.
  return [...groupBy(named, ({ processo }) => processo.id).values()].flatMap((links) =>
    links.slice(0, 1).map(({ processo }) => ({ ...processo, stageCount: links.length })),
  );
}
