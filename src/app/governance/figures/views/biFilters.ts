/** The filters of the BI dashboard, and which of them each BI view supports. */
export const NO_FILTERS = {
  data_inicio: '',
  data_fim: '',
  equipe_id: '',
  alvo_id: '',
  formulario_id: '',
  usuario_id: '',
};

export type BiFilters = typeof NO_FILTERS;

const PERIOD = ['data_inicio', 'data_fim'] as const;

export const VIEW_FILTERS = {
  'resumo-executivo': PERIOD,
  equipes: [...PERIOD, 'equipe_id'],
  alvos: [...PERIOD, 'alvo_id'],
  formularios: [...PERIOD, 'formulario_id'],
  evidencias: [...PERIOD, 'equipe_id', 'alvo_id', 'formulario_id', 'usuario_id'],
  'usuarios-produtividade': [...PERIOD, 'usuario_id'],
} satisfies Record<string, readonly (keyof BiFilters)[]>;
