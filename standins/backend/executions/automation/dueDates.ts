/** Due dates of the executions that automation creates. */
import type { AutomationAction } from '../../../../src/form/authoring/automationRecords';
import { isRecord } from '../../../../src/text/data/records';
import { isIsoDate, todayInSaoPaulo } from '../../../../src/text/time/dates';
import { type Clock, DAY } from '../../clock';
import type { Portal } from '../../data/backendData';
import type { Execution } from '../../data/executions';
import { refusedValue } from '../../http/failures';
import { isConditionMet } from './conditions';

/** Actions that would run if the execution were finished with its present answers. */
export function findTriggeredActions({ formularios }: Portal, { record }: Execution): AutomationAction[] {
  const automation = formularios.get(record.formulario_id)?.automacao;
  // Switching off the automation stops all its actions, whatever their own ativa says.
  if (!automation?.ativa) return [];
  return automation.acoes.filter(({ ativa, condicao }) => ativa && isConditionMet(record, condicao));
}

/** Actions whose due date the worker chooses when finishing the execution. */
export const scheduleProposals = (portal: Portal, execution: Execution) =>
  findTriggeredActions(portal, execution)
    .filter(
      ({ tipo, programacao_modo }) => tipo === 'CRIAR_EXECUCAO' && programacao_modo === 'DEFINIR_FINALIZACAO',
    )
    .map(({ id, formulario_destino_id = '' }) => ({
      acao_id: id,
      formulario_destino_nome: portal.formularios.get(formulario_destino_id)?.nome ?? '',
      data_programada: null,
    }));

/**
 * The calendar day in São Paulo, which near midnight can differ from the day in UTC.
 */
const today = (clock: Clock) => todayInSaoPaulo(new Date(clock.now()));

/** Dates that the worker has chosen, by id of the action. */
export function parseChosenDates(clock: Clock, value: unknown): Map<string, string> {
  const schedules = new Map<string, string>();
  // Input that isn't a list counts as no choice at all.
  for (const entry of Array.isArray(value) ? value : []) {
    const { acao_id, data_programada } = isRecord(entry) ? entry : {};
    // An entry without a date is skipped, not refused; computeDueDate then uses today.
    if (data_programada == null) continue;
    // Dates written as year, month and day sort as text in calendar order, so < suffices. Today
    // itself is accepted.
    if (
      typeof data_programada !== 'string' ||
      !isIsoDate(data_programada) ||
      data_programada < today(clock)
    ) {
      throw refusedValue('Informe uma data a partir de hoje.', 'programacoes_automaticas');
    }
    // If an action is named twice, its later date replaces the earlier one.
    schedules.set(String(acao_id), data_programada);
  }
  return schedules;
}

export function computeDueDate(clock: Clock, action: AutomationAction, { programacoes }: Execution): string {
  const { programacao_modo, programacao_quantidade = 0, programacao_unidade } = action;
  if (programacao_modo === 'DEFINIR_FINALIZACAO') return programacoes.get(action.id) ?? today(clock);
  if (programacao_modo === 'DATA_ATUAL') return today(clock);
  // Starting at noon UTC and counting in UTC keeps the calendar day clear of time zone shifts.
  let day = new Date(`${today(clock)}T12:00:00Z`);
  // Steps day by day, and days that don't count leave the remainder as it is. Two DIAS_UTEIS from
  // a Friday: Saturday and Sunday are passed over, Monday leaves 1, Tuesday 0, so Tuesday is due.
  // With another unit it would be Sunday. Only weekends are passed over, and a quantity of 0 gives
  // today.
  for (let left = programacao_quantidade; left > 0; ) {
    day = new Date(day.getTime() + DAY);
    const isWeekend = day.getUTCDay() === 0 || day.getUTCDay() === 6;
    if (programacao_unidade !== 'DIAS_UTEIS' || !isWeekend) left -= 1;
  }
  return day.toISOString().slice(0, 10);
}
