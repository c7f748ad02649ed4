/*
 * Provides the starting state of a Portal: a template for its administrators' profile, and a
 * function that completes the given facts to a whole Portal.
 */
import type { Portal } from '../../data/backendData';
import { GRANTABLE_PERMISSIONS, SEE_ALL_PERMISSIONS } from '../../data/permissionCodes';

/**
 * The protected profile of every Portal. It lists each permission instead of `*`, as some checks require the code
 * itself.
 */
export const ADMINISTRATOR_PROFILE = {
  nome: 'Administrador',
  descricao: 'Acesso a tudo neste Portal.',
  permissoes: [...GRANTABLE_PERMISSIONS, ...SEE_ALL_PERMISSIONS],
};

type PortalFacts = Pick<Portal, 'id' | 'nome' | 'nome_fantasia' | 'cnpj'>;

/**
 * Each call creates its own Maps and objects, so Portals don't share these defaults. `facts` comes
 * last and wins over them. The administrators' profile has to be passed that way in `perfis`, as
 * otherwise the Portal starts without a profile.
 */
export const emptyPortal = (facts: PortalFacts & Partial<Portal>): Portal => ({
  ativo: true,
  alvo_anexo_tamanho_max_mb: 25,
  alvo_anexo_quantidade_max: 50,
  vocabulario: {},
  imagens: { logo: null, icon: null },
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
});
