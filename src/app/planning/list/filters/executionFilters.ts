/** Filters of the executions list. Their keys are also the parameters in the page's address. */
import type { ExecutionSummary } from '../../../../form/records/executionRecords';
import type { ScopeOffer } from '../../../../form/records/planningRecords';
import { EXECUTION_STATUSES } from '../../../../form/statuses';
import { textOrDash } from '../../../../text/cells';
import { formatExecutionNumber } from '../../../../text/executionNumbers';
import { createTextSearch } from '../../../../text/textSearch';
import { inflect, phrase } from '../../../../text/words/agreement';
import { formatFinishingWorker } from '../../../core/executions/formatFinishingWorker';
import type {
  FilterDefinitions,
  FilterOption,
  FilterValues,
  PeriodFilter,
} from '../../../core/grid/filters/filterDefinitions';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { formatTarget, formatTargetResponsible } from '../columns/executionTexts';
import { buildVisibleScopeOptions } from '../scopes';

/**
 * The fallback for the status menu, in the order in which `EXECUTION_STATUSES` lists them.
 */
const STATUS_OPTIONS = Object.entries(EXECUTION_STATUSES).map(([value, { label }]) => ({ value, label }));

/** Options of the menus, by filter name. */
export type OfferedOptions = Partial<Record<string, FilterOption[]>>;

/** Has a search field, as the menu lists everyone who ever had an execution. */
function createPersonFilter(label: string, everybody: string, options: FilterOption[] = []) {
  // The empty value means no restriction, so this first option is how a choice is taken back. `as
  // const` keeps the type as the literal 'choice'; as a plain string it wouldn't satisfy
  // `FilterDefinitions`.
  return {
    type: 'choice' as const,
    label,
    isSearchable: true,
    options: [{ value: '', label: everybody }, ...options],
  };
}

function createPeriodFilter(name: string, label: string): PeriodFilter<ExecutionSummary> {
  // The order matters, as values are read as a pair of start and end: 'criacao' gives `criacao_de`
  // and `criacao_ate`.
  return { type: 'period', label, params: [`${name}_de`, `${name}_ate`] };
}

/** `offered` is missing until the rows are loaded: then only the status filter has options. */
export function buildExecutionFilters(words: PortalWords, scopes: ScopeOffer, offered: OfferedOptions = {}) {
  // A Portal can have its own words for forms and targets, so labels are built from them. Articles
  // and participles go through `phrase` and `inflect` to agree with the word, instead of being
  // written into the text.
  const { Form, Forms, form, Target, Targets, target } = words;
  // The order of these keys is also the order of the parameters in a written address, and renaming
  // a key changes which addresses can still be read.
  return {
    numero_execucao: { type: 'text', label: 'Identificador', param: null },
    status: {
      type: 'multiple',
      label: 'Status',
      param: null,
      options: offered.status ?? STATUS_OPTIONS,
      // `valueIn` returns what a row is compared by, so it must yield the same kind of value as
      // the options hold: here the status code, not its label.
      valueIn: (row) => row.status,
    },
    escopo: {
      type: 'choice',
      label: 'Escopo',
      options: buildVisibleScopeOptions(scopes, words),
      initial: scopes.initial,
    },
    designado: {
      ...createPersonFilter('Designado', 'Todos os designados permitidos', offered.designado),
      param: 'usuario_id',
      keptAs: 'executor',
      isLeftToServer: true,
      // Although the server applies this filter, the row's id and name are still needed: they fill
      // the menu, and they give a selected person a name when only earlier rows hold that person.
      valueIn: (row) => row.usuario_id,
      labelIn: (row) => textOrDash(row.usuario_nome),
      missingText: 'Designado não encontrado',
    },
    executor: {
      ...createPersonFilter('Executor', 'Todos os executores', offered.executor),
      param: 'executor_real_id',
      keptAs: 'executor_real',
      isLeftToServer: true,
      // This is the id of whoever really carried out the execution, which may differ from the
      // designated user in `usuario_id`. Its label is also part of the searched texts, so a name
      // copied from this menu finds the same rows.
      valueIn: (row) => row.executor_real_usuario_id,
      labelIn: formatFinishingWorker,
      missingText: 'Executor não encontrado',
    },
    responsavel_alvo: {
      ...createPersonFilter(
        `Responsável ${phrase('da', Target)}`,
        'Todos os responsáveis históricos',
        offered.responsavel_alvo,
      ),
      param: 'responsavel_alvo_usuario_id',
      help: `Responsável registrado quando ${phrase('a', target)} foi ${inflect('vinculada', target)} ${phrase('à', words.execution)}.`,
      // Without `isLeftToServer`, this choice is also checked against the loaded rows: for u1,
      // only rows with that id in this field remain.
      valueIn: (row) => row.responsavel_alvo_usuario_id,
      labelIn: formatTargetResponsible,
      missingText: 'Responsável histórico não encontrado',
    },
    alvos: {
      type: 'multiple',
      label: Target,
      reportLabel: Targets,
      param: null,
      keptAs: 'alvo',
      options: offered.alvos ?? [],
      // Rows are matched by id, while the menu shows the formatted label. Two targets with the
      // same name therefore remain separate options.
      valueIn: (row) => row.alvo_id,
      labelIn: formatTarget,
      missingText: `${Target} não ${inflect('encontrada', Target)}`,
      search: {
        label: `Pesquisar ${Targets}`,
        placeholder: 'Pesquisar por código ou nome',
        emptyText: 'Nenhuma opção',
      },
    },
    formularios: {
      type: 'multiple',
      label: Form,
      reportLabel: Forms,
      param: null,
      keptAs: 'formulario',
      options: offered.formularios ?? [],
      valueIn: (row) => row.formulario_id,
      labelIn: (row) => textOrDash(row.formulario_nome),
      missingText: `Não foi possível localizar ${form}`,
    },
    criacao: createPeriodFilter('criacao', 'Criação'),
    data_programada: createPeriodFilter('data_programada', 'Data programada'),
    conclusao: createPeriodFilter('conclusao', 'Conclusão'),
  } satisfies FilterDefinitions<ExecutionSummary>;
}

/**
 * Derived from the function, so a new filter adds its key and value type here by itself. This
 * works because `satisfies` checks the object without widening it; a declared return type of
 * `FilterDefinitions` would lose the exact keys.
 */
export type ExecutionFilters = ReturnType<typeof buildExecutionFilters>;
export type ExecutionFilterValues = FilterValues<ExecutionFilters>;

/**
 * The number is listed both raw and formatted, so 7 and 000007 find the same execution. The status
 * is searched by its code, not by the label on the screen. A field added here becomes searchable
 * at once.
 */
export const searchExecutions = createTextSearch((row: ExecutionSummary) => [
  row.numero_execucao,
  formatExecutionNumber(row.numero_execucao),
  row.formulario_nome,
  row.alvo_nome,
  row.alvo_codigo_externo,
  row.equipe_nome,
  row.usuario_nome,
  formatFinishingWorker(row),
  row.status,
]);
