/** The work of a whole Portal, counted. Where there is nothing to count, a figure is null. */
export interface OperationalSummary {
  cards: Record<
    | 'total_execucoes'
    | 'finalizadas'
    | 'pendentes'
    | 'em_andamento'
    | 'canceladas'
    | 'nota_media'
    | 'total_evidencias'
    | 'alvos_executados'
    | 'usuarios_executores',
    number | null
  >;
  por_status?: RankedRow[];
  ultimas_execucoes?: ExecutionFigures[];
  pontos_atencao?: ExecutionFigures[];
  /** Each begins with its leader: the largest volume, or the worst score. */
  rankings: Record<
    | 'formularios_maior_volume'
    | 'equipes_maior_volume'
    | 'usuarios_maior_volume'
    | 'alvos_maior_volume'
    | 'alvos_menor_nota',
    RankedRow[]
  >;
  /** Without gaps; the last day comes last. */
  serie_diaria?: DayFigures[];
}

export interface RankedRow {
  id?: string;
  /** In place of the id where statuses are ranked. */
  chave?: string;
  label: string;
  total: number;
  nota_media?: number | null;
}

export interface ExecutionFigures {
  id: string;
  label: string;
  formulario: string | null;
  executor: string | null;
  equipe: string | null;
  status?: string | null;
  /** The status, from older servers. */
  chave?: string | null;
  nota_media: number | null;
  finalizado_em: string | null;
  iniciado_em: string | null;
  created_at: string | null;
}

export interface DayFigures {
  data: string;
  criadas: number | null;
  finalizadas: number | null;
  nota_media: number | null;
}
