/** Purposes for which targets are selected. Each has its own endpoint and options. */

/** One executor for all targets of a batch, or one for each. */
export type ExecutorMode = 'EXECUTOR_SELECIONADO' | 'EXECUTOR_POR_ALVO';

export type TargetSelectionSource =
  | { type: 'MANUAL_EXECUTION'; formId: string }
  | { type: 'BATCH_EXECUTION'; formId: string; executorMode: ExecutorMode; executorId?: string }
  | { type: 'FORM_APPLICATION' };

/** Endpoints that list the targets. */
export const SELECTABLE_TARGET_ENDPOINTS: Record<TargetSelectionSource['type'], string> = {
  MANUAL_EXECUTION: '/execucoes/criacao-manual/alvos-disponiveis',
  BATCH_EXECUTION: '/execucoes/lotes/alvos-disponiveis',
  FORM_APPLICATION: '/alvos',
};

export function buildTargetRequestParams(source: TargetSelectionSource, showsUnavailable: boolean): object {
  if (source.type === 'FORM_APPLICATION') return {};
  const { formId: formulario_id } = source;
  if (source.type === 'MANUAL_EXECUTION') return { formulario_id };
  return {
    formulario_id,
    executor_modo: source.executorMode,
    executor_id: source.executorId || undefined,
    incluir_indisponiveis: showsUnavailable,
  };
}
