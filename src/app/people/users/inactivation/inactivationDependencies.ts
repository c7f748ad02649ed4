/** Describes what must be resolved before a user can be deactivated. */
import type {
  Dependency,
  InactivationReport,
  Reference,
  ReferencePageOrigin,
} from '../../../../client/records/people/inactivation';
import { countText } from '../../../../text/numbers';
import { inflect } from '../../../../text/words/agreement';
import type { PortalWords } from '../../../core/vocabulary/portalWords';

/**
 * One area that blocks the deactivation, with texts that are ready for display. Only `references`
 * still holds records, which `referenceText` puts into words.
 */
export interface DependencyCategory {
  title: string;
  summary: string;
  /** Page on which to resolve the dependency. Undefined if the signed-in user may not see the details. */
  href?: string;
  /** Note on what only an administrator with more rights can resolve. */
  administrative?: string;
  /**
   * Set only for form automations and automated processes, the two areas whose dependencies bring
   * a list of references.
   */
  references?: CategoryReferences;
}

/**
 * The start of a longer list. `moreUserReferencesQuery` uses the length of `first` as the offset
 * of the next page, so shortening or extending `first` would make the pages overlap or leave a
 * gap.
 */
export interface CategoryReferences {
  origin: ReferencePageOrigin;
  first: Reference[];
  /** Number of references that aren't in `first`. */
  remaining: number;
}

/** Adds up the quantities. Those hidden from the signed-in user count as 0. */
const sumQuantities = (...dependencies: Dependency[]) =>
  dependencies.reduce(
    (sum, { detalhes_restritos, quantidade }) => sum + (detalhes_restritos ? 0 : quantidade),
    0,
  );

/**
 * Returns the link if the signed-in user may see the details of at least one dependency. An empty
 * list gives undefined, so callers must pass at least one dependency to get a link.
 */
const hrefIfAllowed = (href: string, dependencies: Dependency[]) =>
  dependencies.some(({ detalhes_restritos }) => !detalhes_restritos) ? href : undefined;

/** Lists what blocks the deactivation, grouped by area. */
export function listInactivationDependencies(
  { dependencias }: InactivationReport,
  words: PortalWords,
): DependencyCategory[] {
  const { estrutura, alvos, execucoes, automacoes_formularios, processos_planejados } = dependencias;
  const { Execution, Executions, review, reviews } = words;
  // Non-blocking dependencies must neither add to a quantity nor decide about a link, so they are
  // dropped before either is worked out.
  const blocking = (dependencies: Dependency[]) => dependencies.filter(({ bloqueadora }) => bloqueadora);
  const categories: DependencyCategory[] = [];

  if (estrutura.bloqueadora) {
    // The area is known to block here, so 0 doesn't mean that there is nothing to do. It also
    // results from a hidden quantity, and the summary then uses a sentence without a number.
    const count = sumQuantities(estrutura);
    categories.push({
      title: 'Estrutura',
      href: hrefIfAllowed('/equipes', [estrutura]),
      summary: count
        ? `${countText(count, 'vínculo estrutural', 'vínculos estruturais')} com equipes ou funções operacionais ativas.`
        : 'Há vínculos operacionais ativos que precisam ser regularizados.',
    });
  }

  if (alvos.bloqueadora) {
    const count = sumQuantities(alvos);
    categories.push({
      title: words.Targets,
      href: hrefIfAllowed('/alvos', [alvos]),
      summary: count
        ? `${countText(count, words.Target, words.Targets)} com responsabilidades vigentes.`
        : `Há responsabilidades vigentes em ${words.targets} que precisam ser regularizadas.`,
    });
  }

  // Filtering by state keeps the count to what blocks: with quantities of 3 and 2 in blocking
  // states and 4 in another, the summary says 5.
  const openStates = blocking(Object.values(execucoes.por_estado));
  // The area can be marked as blocking while none of its states is. The sum of no states is 0,
  // which gives the sentence without a number, and the link then depends on the area itself, as an
  // empty list would never yield one.
  if (execucoes.bloqueadora || openStates.length > 0) {
    const count = sumQuantities(...openStates);
    // The noun comes from the portal's vocabulary, so the participle is inflected to go with it
    // instead of being fixed in the text.
    const settled = (form: string) => inflect(form, Execution);
    categories.push({
      title: words.Executions,
      href: hrefIfAllowed('/execucoes', openStates.length > 0 ? openStates : [execucoes]),
      summary: count
        ? `${countText(count, `${Execution} operacional precisa ser ${settled('regularizada')}`, `${Executions} operacionais precisam ser ${settled('regularizadas')}`)}.`
        : `Há ${Executions} operacionais que precisam ser ${settled('regularizadas')}.`,
    });
  }

  // A user can be tied to reviews as the reviewer or as the executor who awaits one. Either is
  // enough to add the category, and either can open the link.
  const openReviews = blocking([execucoes.revisor, execucoes.aguardando_revisao_como_executor]);
  if (openReviews.length > 0) {
    const count = sumQuantities(execucoes.revisor);
    const settled = (form: string) => inflect(form, review);
    categories.push({
      title: words.Reviews,
      href: hrefIfAllowed('/execucoes/revisoes', openReviews),
      summary: count
        ? `${countText(count, `${review} pendente precisa ser ${settled('regularizada')}`, `${reviews} pendentes precisam ser ${settled('regularizadas')}`)}.`
        : `Há ${reviews} pendentes que precisam ser ${settled('regularizadas')}.`,
    });
  }

  if (automacoes_formularios.bloqueadora) {
    // The administrative note needs both values: with manual regularization only but 0 dispatches,
    // it is left out.
    const { somente_regularizacao_manual, disparos_operacionais } = automacoes_formularios;
    const count = sumQuantities(automacoes_formularios);
    categories.push({
      title: `Automações de ${words.Forms}`,
      href: hrefIfAllowed('/formularios', [automacoes_formularios]),
      summary: count
        ? `${countText(count, 'dependência de automação exige', 'dependências de automação exigem')} regularização.`
        : 'Há dependências de automações que precisam ser regularizadas.',
      references: getVisibleReferences('AUTOMACOES_FORMULARIOS', automacoes_formularios),
      administrative:
        somente_regularizacao_manual && disparos_operacionais > 0
          ? 'Revise os despachos no módulo. Se um despacho não oferecer uma opção de regularização, será necessário tratamento administrativo.'
          : undefined,
    });
  }

  // The administrative note depends on its own flag and not on the count, so it can appear beside
  // a summary without a number.
  if (processos_planejados.bloqueadora) {
    const count = sumQuantities(processos_planejados);
    categories.push({
      title: 'Processos Automatizados',
      href: hrefIfAllowed('/formularios', [processos_planejados]),
      summary: count
        ? `${countText(count, 'designação pendente requer', 'designações pendentes requerem')} regularização em processos automatizados.`
        : 'Há designações operacionais que precisam ser regularizadas.',
      references: getVisibleReferences('PROCESSOS_AUTOMATIZADOS', processos_planejados),
      administrative: processos_planejados.tratamento_administrativo_pendente
        ? 'Há despachos sem evidência suficiente para regularização automática. O tratamento é administrativo.'
        : undefined,
    });
  }
  // The order is that of the blocks above, whatever the quantities. An empty list means that no
  // area blocks the deactivation.
  return categories;
}

/**
 * A dependency that brings its first references along with the number of those left out.
 */
interface Referring extends Dependency {
  referencias: Reference[];
  referencias_restantes: number;
}

/**
 * Passes `origin` on with the references because the query for further pages sends it to the
 * server and compares it with the answer.
 */
function getVisibleReferences(
  origin: ReferencePageOrigin,
  { detalhes_restritos, referencias, referencias_restantes }: Referring,
): CategoryReferences {
  // Reports nothing remaining as well, so that the number of hidden references doesn't show and no
  // further page is offered.
  if (detalhes_restritos) return { origin, first: [], remaining: 0 };
  return { origin, first: referencias, remaining: referencias_restantes };
}

/**
 * Accepts false so that callers can write `condition && text`. A part that is empty takes its
 * separator with it: '' and 'Entrada' give just 'Entrada'.
 */
const joinNonEmpty = (separator: string, ...parts: (string | false)[]) =>
  parts.filter(Boolean).join(separator);

/** Names the form or process that refers to the user, and whether it is a setting or already in progress. */
export function referenceText(origin: ReferencePageOrigin, reference: Reference) {
  const { formulario_codigo, formulario_nome, acao, origem } = reference;
  const form = joinNonEmpty(' · ', formulario_codigo, formulario_nome);
  const context = origem === 'CONFIGURACAO_ATIVA' ? 'Configuração ativa' : 'Despacho operacional';
  // An automation is headed by its form. For a process, the form moves to the detail, as the
  // process itself is the heading.
  if (origin === 'AUTOMACOES_FORMULARIOS') {
    return { heading: form || 'Formulário', detail: joinNonEmpty(' — ', reference.automacao, acao), context };
  }
  const { formulario_destino_nome: destination, etapa_nome: stage } = reference;
  // The destination is named only if its name differs from that of the form. Form F1 'Entrada',
  // destination F2 'Saída', stage 'Triagem' and an empty action give 'F1 · Entrada — Destino: F2 ·
  // Saída — Etapa: Triagem'.
  const detail = joinNonEmpty(
    ' — ',
    form,
    destination &&
      destination !== formulario_nome &&
      `Destino: ${joinNonEmpty(' · ', reference.formulario_destino_codigo, destination)}`,
    stage && `Etapa: ${stage}`,
    acao,
  );
  return { heading: reference.processo_nome || 'Processo automatizado', detail, context };
}
