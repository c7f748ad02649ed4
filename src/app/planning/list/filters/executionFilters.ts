/** How the planners' list can be narrowed. Each filter is called as it stands in the page's address. */
import type {
  ChoiceFilter,
  FilterDefinitions,
  FilterOption,
  FilterValues,
  MultipleFilter,
  PeriodFilter,
  TextFilter,
} from '../../../core/grid/filters/filterDefinitions';
import type { PlanningWords } from '../../planningWords';
import { type ScopeOffer, scopeOptions } from '../scopes';
import type { FacetOptions } from './facets';

/** Filters by a first and a last day. */
export const PERIODS = ['criacao', 'data_programada', 'conclusao'] as const;

const NO_OPTIONS: FacetOptions = {
  status: [],
  designado: [],
  executor: [],
  responsavel_alvo: [],
  alvos: [],
  formularios: [],
};

/** Out of everybody who has ever been sent anywhere. */
function oneOf(label: string, everybody: string, options: FilterOption[]): ChoiceFilter {
  return {
    type: 'choice',
    label,
    isSearchable: true,
    options: [{ value: '', label: everybody }, ...options],
  };
}

function period(name: string, label: string): PeriodFilter {
  return { type: 'period', label, params: [`${name}_de`, `${name}_ate`] };
}

const executionNumber: TextFilter = { type: 'text', label: 'Identificador' };

/** Before the rows have come, there is nothing to choose from. */
export function executionFilters(words: PlanningWords, scopes: ScopeOffer, options = NO_OPTIONS) {
  const { Form, Forms, form, Target, Targets, ofTheTarget } = words;
  const status: MultipleFilter = { type: 'multiple', label: 'Status', options: options.status };
  const scope: ChoiceFilter = {
    type: 'choice',
    label: 'Escopo',
    options: scopeOptions(scopes, words),
    initial: scopes.initial,
  };
  const responsible = oneOf(
    `Responsável ${ofTheTarget}`,
    'Todos os responsáveis históricos',
    options.responsavel_alvo,
  );
  const targets: MultipleFilter = {
    type: 'multiple',
    label: Target,
    reportLabel: Targets,
    options: options.alvos,
    missingText: 'Alvo não encontrado',
    search: {
      label: `Pesquisar ${Targets}`,
      placeholder: 'Pesquisar por código ou nome',
      emptyText: 'Nenhuma opção',
    },
  };
  const forms: MultipleFilter = {
    type: 'multiple',
    label: Form,
    reportLabel: Forms,
    options: options.formularios,
    missingText: `Não foi possível localizar ${form}`,
  };
  return {
    numero_execucao: executionNumber,
    status,
    escopo: scope,
    designado: oneOf('Designado', 'Todos os designados permitidos', options.designado),
    executor: oneOf('Executor', 'Todos os executores', options.executor),
    responsavel_alvo: {
      ...responsible,
      help: `Responsável registrado quando ${words.theTarget} foi ${words.linkedTarget} ${words.toTheExecution}.`,
    },
    alvos: targets,
    formularios: forms,
    criacao: period('criacao', 'Criação'),
    data_programada: period('data_programada', 'Data programada'),
    conclusao: period('conclusao', 'Conclusão'),
  } satisfies FilterDefinitions;
}

export type ExecutionFilters = ReturnType<typeof executionFilters>;
export type ExecutionFilterValues = FilterValues<ExecutionFilters>;
