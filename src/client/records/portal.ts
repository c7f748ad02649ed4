/** What a Portal calls things, and its images. */

export interface PortalBranding {
  logo_url: string | null;
  logo_updated_at: string | null;
  icon_url: string | null;
  icon_updated_at: string | null;
}

interface WordPair {
  singular: string;
  plural: string;
}

/** The target's details that a Portal can switch off. */
export const TARGET_DETAIL_FIELD_KEYS = [
  'responsavel_principal',
  'responsavel_apoio',
  'cpf_cnpj',
  'contato',
  'telefone',
  'raio_tolerancia',
  'endereco',
  'cidade_uf',
  'geolocalizacao',
  'observacoes',
  'classificacoes',
] as const;

export const TARGET_LIST_COLUMN_KEYS = [
  'codigo_externo',
  'nome',
  'classificacoes',
  'responsaveis',
  'cidade_estado',
  'ativo',
  'cpf_cnpj',
  'contato_nome',
  'contato_telefone',
  'endereco',
  'numero',
  'bairro',
  'cidade',
  'estado',
  'cep',
  'latitude',
  'longitude',
  'raio_tolerancia_metros',
  'descricao',
] as const;

export type TargetListColumnKey = (typeof TARGET_LIST_COLUMN_KEYS)[number];

/** What the list shows until a Portal or its people choose. */
export const DEFAULT_TARGET_LIST_COLUMNS: TargetListColumnKey[] = [
  'codigo_externo',
  'nome',
  'classificacoes',
  'responsaveis',
  'cidade_estado',
  'ativo',
];

export interface NomenclatureModel {
  alvo: WordPair;
  classificacaoAlvo: WordPair;
  responsavelPrincipal: { label: string };
  responsavelApoio: { label: string };
  responsaveis: WordPair & { label: string };
  execucao: WordPair;
  formulario: WordPair;
  revisao: WordPair;
  rotina: { label: string };
  detalheAlvo: { campos: Record<string, boolean>; responsaveisVisivel: boolean; ocultarSemValor: boolean };
  listaAlvo: { colunas: string[] };
}
