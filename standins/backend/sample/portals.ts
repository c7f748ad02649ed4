/** The two sample Portals: a supermarket chain with its own vocabulary, and a company that maintains buildings. */
import type { Portal } from '../data/backendData';
import { emptyPortal } from '../people/platform/emptyPortal';
import type { SamplePictures } from './pictures';
import { SampleRandom } from './random';

/**
 * Also part of the seed for the ids of the access profiles, so a new name changes those ids.
 */
export const SUPERMARKETS = 'Mercados Sabiá';
export const BUILDINGS = 'Ipê Manutenção Predial';

export interface SamplePortals {
  supermarkets: Portal;
  buildings: Portal;
}

/**
 * Builds both Portals with their settings but without teams, profiles or accounts, which addUsers
 * adds later. `createdAt` dates the pictures.
 */
export function createSamplePortals({ portals }: SamplePictures, createdAt: string): SamplePortals {
  // One generator serves both Portals, and draws in the order of the code below: the id of the
  // supermarkets, their categories, then the same for the buildings. One more category for the
  // supermarkets would therefore change the ids of the buildings Portal and its categories.
  const random = new SampleRandom('portals');
  // Follows the order of the drawn logos: index 0 is for the supermarkets, index 1 for the
  // buildings.
  const pictures = portals.map(({ logo, icon }) => ({
    logo: { bytes: logo, tipo: 'image/png', updated_at: createdAt },
    icon: { bytes: icon, tipo: 'image/png', updated_at: createdAt },
  }));
  // Used if there are fewer pictures than Portals.
  const noPictures = { logo: null, icon: null };
  // Keys the categories by id, in the order of the names. Of five names, those with index 0 to 3
  // are active and "Sazonais" with index 4 isn't, so both cases occur in each Portal.
  const itemCategories = (names: string[]) =>
    new Map(
      names.map((nome, index) => {
        const id = random.id();
        // the last category is inactive
        return [id, { id, nome, ativo: index < names.length - 1 }];
      }),
    );
  return {
    supermarkets: emptyPortal({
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
    buildings: emptyPortal({
      id: random.id(),
      nome: BUILDINGS,
      nome_fantasia: '',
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
