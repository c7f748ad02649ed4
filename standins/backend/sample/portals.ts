/** The two sample Portals: a chain of supermarkets with words of its own, and a company that looks after buildings. */
import type { Portal } from '../data/backendData';
import type { SamplePictures } from './pictures';
import { SampleRandom } from './random';

export const SUPERMARKETS = 'Mercados Sabiá';
export const BUILDINGS = 'Ipê Manutenção Predial';

export interface SamplePortals {
  supermarkets: Portal;
  buildings: Portal;
}

export function samplePortals({ portals }: SamplePictures, createdAt: string): SamplePortals {
  const random = new SampleRandom('portals');
  const pictures = portals.map(({ logo, icon }) => ({
    logo: { bytes: logo, tipo: 'image/png', updated_at: createdAt },
    icon: { bytes: icon, tipo: 'image/png', updated_at: createdAt },
  }));
  const noPictures = { logo: null, icon: null };
  const itemCategories = (names: string[]) =>
    new Map(
      names.map((nome, index) => {
        const id = random.id();
        // the last one has gone out of use
        return [id, { id, nome, ativo: index < names.length - 1 }];
      }),
    );
  return {
    supermarkets: portalWith({
      id: random.id(),
      nome: SUPERMARKETS,
      nome_fantasia: 'Sabiá',
      cnpj: '41738265000179',
      imagens: pictures[0] ?? noPictures,
      categorias_itens: itemCategories(['Equipamentos', 'Limpeza', 'Uniformes', 'Sinalização', 'Sazonais']),
      vocabulario: {
        alvo: { singular: 'Loja', plural: 'Lojas' },
        classificacaoAlvo: { singular: 'Formato', plural: 'Formatos' },
        execucao: { singular: 'Chamado', plural: 'Chamados' },
        formulario: { singular: 'Checklist', plural: 'Checklists' },
        rotina: { label: 'Meus Chamados' },
      },
    }),
    buildings: portalWith({
      id: random.id(),
      nome: BUILDINGS,
      nome_fantasia: null,
      cnpj: '27915384000129',
      imagens: pictures[1] ?? noPictures,
      categorias_itens: itemCategories(['Peças', 'Ferramentas', 'Proteção individual', 'Lâmpadas']),
      vocabulario: {
        alvo: { singular: 'Cliente', plural: 'Clientes' },
        responsaveis: { singular: 'Técnico', plural: 'Técnicos' },
        responsavelPrincipal: { label: 'Técnico titular' },
        responsavelApoio: { label: 'Técnico de apoio' },
        execucao: { singular: 'Vistoria', plural: 'Vistorias' },
      },
      politica: {
        version: 3,
        overrides: { max_sessions_per_user: 5, password_min_length: 10, password_require_number: true },
      },
    }),
  };
}

type PortalFacts = Pick<Portal, 'id' | 'nome' | 'nome_fantasia' | 'cnpj' | 'imagens' | 'vocabulario'>;

/** A new Portal as the platform makes one, with these facts. */
function portalWith(facts: PortalFacts & Partial<Portal>): Portal {
  return {
    ativo: true,
    alvo_anexo_tamanho_max_mb: 25,
    alvo_anexo_quantidade_max: 50,
    politica: { version: 0, overrides: {} },
    preferencias: new Map(),
    equipes: new Map(),
    perfis: new Map(),
    classificacoes: new Map(),
    alvos: new Map(),
    categorias_formularios: new Map(),
    categorias_itens: new Map(),
    formularios: new Map(),
    imagens_perguntas: new Map(),
    processos: new Map(),
    execucoes: new Map(),
    execucoes_excluidas: new Map(),
    ultimo_numero_execucao: 0,
    motivos_revisao: new Map(),
    pedidos_conhecidos: new Map(),
    ...facts,
  };
}
