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
