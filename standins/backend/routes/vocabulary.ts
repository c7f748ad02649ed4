/** A Portal's own terms for targets, executions and other things. */
import {
  DEFAULT_TARGET_LIST_COLUMNS,
  type PortalVocabulary,
  TARGET_DETAIL_FIELD_KEYS,
} from '../../../src/client/records/portal';
import { hasPermission, signedIn } from '../access';
import type { Portal, StoredVocabulary } from '../data/backendData';
import type { Api } from '../http/api';
import { Body } from '../http/body';
import { refusedValue } from '../http/failures';

/**
 * The keys also decide which members a save accepts, through SAVED_MEMBERS below. A new term needs
 * a line in vocabularyOf as well, or it would be stored but not returned.
 */
const DEFAULT_WORDS = {
  alvo: { singular: 'Alvo', plural: 'Alvos' },
  classificacaoAlvo: { singular: 'Classificação', plural: 'Classificações' },
  responsaveis: { singular: 'Responsável', plural: 'Responsáveis' },
  execucao: { singular: 'Execução', plural: 'Execuções' },
  formulario: { singular: 'Formulário', plural: 'Formulários' },
  revisao: { singular: 'Revisão', plural: 'Revisões' },
  rotina: { label: 'Meu Trabalho' },
};

/** Members that a save replaces. Clients never send the labels of the two responsible roles, so these stay. */
const SAVED_MEMBERS = [
  ...(Object.keys(DEFAULT_WORDS) as (keyof typeof DEFAULT_WORDS)[]),
  'detalheAlvo' as const,
  'listaAlvo' as const,
];

export function addVocabularyRoutes(api: Api): void {
  api.guarded('GET /nomenclaturas', signedIn, ({ portal }) => ({ data: vocabularyOf(portal) }));

  // readVocabulary runs to its end before the assignment, so a refused body leaves the stored
  // terms untouched.
  api.guarded('PUT /nomenclaturas', hasPermission('NOMENCLATURAS_GERENCIAR'), ({ portal }, request) => {
    portal.vocabulario = readVocabulary(portal.vocabulario, new Body(request.body));
    return { data: vocabularyOf(portal) };
  });
}

/**
 * Replaces the stored terms as a whole instead of merging them. If execucao is stored and the body
 * holds only alvo, execucao falls back to its default.
 */
function readVocabulary(stored: StoredVocabulary, body: Body): StoredVocabulary {
  const sent = SAVED_MEMBERS.filter((member) => body.has(member));
  // A body with none of the known members is a reset, and it clears the two role labels too, which
  // any other save keeps.
  if (sent.length === 0) return {};
  const saved = sent.map((member) => {
    const value = body.value(member);
    // The separate test for null is needed because typeof null is 'object' as well.
    if (typeof value !== 'object' || value === null) throw refusedValue('Informe os termos.', member);
    return [member, value];
  });
  // Carries over the two labels that the body can't set; without this, each save would lose them.
  const { responsavelPrincipal, responsavelApoio } = stored;
  return { responsavelPrincipal, responsavelApoio, ...Object.fromEntries(saved) };
}

/** The default terms, overridden by those that the Portal has stored. */
function vocabularyOf({ vocabulario: stored }: Portal): PortalVocabulary {
  // Stores hold only deviations, and spreading an absent member adds nothing, so each term is
  // completed part by part: a stored plural keeps the default singular. In detalheAlvo, campos has
  // to come after the stored members. Otherwise a stored { telefone: false } would replace the
  // full set of fields instead of switching off one. The columns of listaAlvo are not merged,
  // since their order and selection only make sense as a whole.
  return {
    alvo: { ...DEFAULT_WORDS.alvo, ...stored.alvo },
    classificacaoAlvo: { ...DEFAULT_WORDS.classificacaoAlvo, ...stored.classificacaoAlvo },
    responsavelPrincipal: { label: 'Responsável principal', ...stored.responsavelPrincipal },
    responsavelApoio: { label: 'Responsável de apoio', ...stored.responsavelApoio },
    responsaveis: { ...DEFAULT_WORDS.responsaveis, ...stored.responsaveis },
    execucao: { ...DEFAULT_WORDS.execucao, ...stored.execucao },
    formulario: { ...DEFAULT_WORDS.formulario, ...stored.formulario },
    revisao: { ...DEFAULT_WORDS.revisao, ...stored.revisao },
    rotina: { ...DEFAULT_WORDS.rotina, ...stored.rotina },
    detalheAlvo: {
      responsaveisVisivel: true,
      ocultarSemValor: false,
      ...stored.detalheAlvo,
      campos: {
        ...Object.fromEntries(TARGET_DETAIL_FIELD_KEYS.map((field) => [field, true])),
        ...stored.detalheAlvo?.campos,
      },
    },
    listaAlvo: { colunas: stored.listaAlvo?.colunas ?? DEFAULT_TARGET_LIST_COLUMNS },
  };
}
