/** What the actions of automations can refer to in a Portal. */
import type { ReferenceOptions } from './formPackage';

/** Forms whose tasks are waited for together before the next one is created. */
export interface ConvergenceGroup {
  id: string;
  nome: string;
  /** None means any. */
  formulario_destino_ids: string[];
  participantes: { id: string; destino_id?: string }[];
}

export interface AutomationOptions extends ReferenceOptions {
  grupos_convergencia: ConvergenceGroup[];
  /** Every saved action of the Portal that creates an execution. */
  acoes_criar_execucao: {
    formulario_origem_id: string;
    formulario_origem_codigo: string;
    formulario_origem_nome: string;
    formulario_destino_id: string;
    convergencia_grupo_id: string | null;
    convergencia_grupo_nome: string | null;
  }[];
}
