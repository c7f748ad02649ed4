/** What a Portal calls things: its own words laid over the product's. */
import {
  DEFAULT_TARGET_LIST_COLUMNS,
  type NomenclatureModel,
  TARGET_DETAIL_FIELD_KEYS,
  TARGET_LIST_COLUMN_KEYS,
} from '../../../client/records/portal';

/** The server sends what it knows; older records name the work list and two target columns differently. */
export type ServerVocabulary = {
  [Member in keyof NomenclatureModel]?: Partial<NomenclatureModel[Member]>;
} & { atividades?: { label: string } };

/** Whatever a Portal arranges, a target is told by these two, and they come first. */
export const LEADING_TARGET_COLUMNS = ['codigo_externo', 'nome'];

const FORMER_RESPONSIBLE_COLUMNS = ['responsavel_nome', 'responsavel_apoio_nome'];

export const DEFAULT_NOMENCLATURE: NomenclatureModel = {
  alvo: { singular: 'Alvo', plural: 'Alvos' },
  classificacaoAlvo: { singular: 'Classificação', plural: 'Classificações' },
  responsavelPrincipal: { label: 'Responsável principal' },
  responsavelApoio: { label: 'Responsável de apoio' },
  responsaveis: { singular: 'Responsável', plural: 'Responsáveis', label: 'Responsáveis' },
  execucao: { singular: 'Execução', plural: 'Execuções' },
  formulario: { singular: 'Formulário', plural: 'Formulários' },
  revisao: { singular: 'Revisão', plural: 'Revisões' },
  rotina: { label: 'Meu Trabalho' },
  detalheAlvo: {
    campos: Object.fromEntries(TARGET_DETAIL_FIELD_KEYS.map((key) => [key, true])),
    responsaveisVisivel: true,
    ocultarSemValor: false,
  },
  listaAlvo: { colunas: DEFAULT_TARGET_LIST_COLUMNS },
};

export function nomenclatureQueryKey(empresaId: string | undefined) {
  return ['nomenclaturas', empresaId] as const;
}

export function mergeNomenclature(server?: ServerVocabulary | null): NomenclatureModel {
  const defaults = DEFAULT_NOMENCLATURE;
  const responsible = named({ ...defaults.responsaveis, plural: '', label: '' }, server?.responsaveis);
  const responsibles = responsible.plural || responsible.label || defaults.responsaveis.plural;
  return {
    alvo: named(defaults.alvo, server?.alvo),
    classificacaoAlvo: named(defaults.classificacaoAlvo, server?.classificacaoAlvo),
    responsavelPrincipal: named(defaults.responsavelPrincipal, server?.responsavelPrincipal),
    responsavelApoio: named(defaults.responsavelApoio, server?.responsavelApoio),
    responsaveis: { ...responsible, plural: responsibles, label: responsibles },
    execucao: named(defaults.execucao, server?.execucao),
    formulario: named(defaults.formulario, server?.formulario),
    revisao: named(defaults.revisao, server?.revisao),
    rotina: named(defaults.rotina, { ...server?.rotina, ...server?.atividades }),
    detalheAlvo: {
      ...defaults.detalheAlvo,
      ...server?.detalheAlvo,
      campos: { ...defaults.detalheAlvo.campos, ...server?.detalheAlvo?.campos },
    },
    listaAlvo: { colunas: targetListColumns(server?.listaAlvo?.colunas) },
  };
}

/** What a Portal has emptied keeps the product's word: everything on a screen needs a name. */
function named<Words extends { [Form in keyof Words]: string }>(defaults: Words, own: Partial<Words> = {}) {
  const filled = Object.entries<string | undefined>(own).filter(([, word]) => word?.trim());
  return { ...defaults, ...Object.fromEntries(filled) } as Words;
}

function targetListColumns(chosen: string[] | undefined): string[] {
  if (!chosen?.length) return DEFAULT_TARGET_LIST_COLUMNS;
  const known: readonly string[] = TARGET_LIST_COLUMN_KEYS;
  const named = chosen.map((key) => (FORMER_RESPONSIBLE_COLUMNS.includes(key) ? 'responsaveis' : key));
  return [...new Set([...LEADING_TARGET_COLUMNS, ...named])].filter((key) => known.includes(key));
}
