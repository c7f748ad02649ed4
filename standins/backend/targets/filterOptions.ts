/*
 * Collects the choices for filtering a target list from the targets that the caller may see. One
 * helper gathers the distinct values of a field and turns them into sorted options; another tells
 * whether some target lacks a value, which backs the choices for "without". Both work on the same
 * list, fetched once per call. The values must match what `targetFilter` compares, so cities pass
 * through `cityFilterValue` here as well.
 */
import type {
  ResponsibleRole,
  TargetFilterOption,
  TargetFilterOptions,
} from '../../../src/client/records/target';
import { ROUTINE_TEXT_COLLATOR } from '../../../src/text/collation';
import type { Caller } from '../access';
import type { BackendData } from '../data/backendData';
import { currentResponsibleLinks, type Target } from '../data/targets';
import { cityFilterValue } from './filters';
import { personRecord } from './record';
import { listVisibleTargets, targetAccessOf } from './targetAccess';

/**
 * An undefined label falls back to the value, so a classification id that the Portal doesn't know
 * is shown as the id itself.
 */
const option = (value: string, label = value): TargetFilterOption => ({ value, label });

/** Options for the filters of a target list: only values of targets that the caller may see. */
export function targetFilterOptions(data: BackendData, caller: Caller): TargetFilterOptions {
  const { portal } = caller;
  const targets = listVisibleTargets(data, caller);

  /** Returns one option for each different value, sorted by label. */
  const optionsFor = (
    valuesOf: (target: Target) => string[],
    toOption: (value: string) => TargetFilterOption[],
  ) =>
    [...new Set(targets.flatMap(valuesOf).filter(Boolean))]
      .flatMap(toOption)
      .sort((a, b) => ROUTINE_TEXT_COLLATOR.compare(a.label, b.label));
  // Without a role, returns the users of every current link.
  const linked = (target: Target, role?: ResponsibleRole) =>
    currentResponsibleLinks(target)
      .filter(({ papel }) => role === undefined || papel === role)
      .map(({ usuario_id }) => usuario_id);
  // A user linked to several targets or in several roles gives one option, since ids are made
  // distinct before they are looked up.
  const people = (role?: ResponsibleRole) =>
    optionsFor(
      (target) => linked(target, role),
      (id) => {
        const account = data.accounts.get(id);
        // An id without an account gives no option, rather than one without a name.
        if (!account) return [];
        const { nome, identificacao_label } = personRecord(portal, account);
        return [{ ...option(id, nome), identificacao_label }];
      },
    );
  // True as soon as one visible target has no value that counts; null and empty texts don't.
  // Without visible targets it is false.
  const someLack = (valuesOf: (target: Target) => unknown[]) =>
    targets.some((target) => !valuesOf(target).some(Boolean));

  // The values of `status` are the texts that `targetFilter` gets from `String(ativo)`.
  return {
    classificacoes: optionsFor(
      ({ classificacao_ids }) => classificacao_ids,
      (id) => [option(id, portal.classificacoes.get(id)?.nome)],
    ),
    responsaveis: people(),
    responsaveis_principais: people('PRINCIPAL'),
    responsaveis_apoio: people('APOIO'),
    cidades: optionsFor(
      (target) => [cityFilterValue(target)],
      (city) => [option(city)],
    ),
    ufs: optionsFor(
      ({ estado }) => [estado ?? ''],
      (state) => [option(state)],
    ),
    status: [option('true', 'Ativo'), option('false', 'Inativo')],
    can_filter_without_responsibles: targetAccessOf(data, caller).withoutResponsibles,
    empty_options: {
      sem_classificacao: someLack(({ classificacao_ids }) => classificacao_ids),
      sem_responsaveis: someLack((target) => linked(target)),
      sem_responsavel_principal: someLack((target) => linked(target, 'PRINCIPAL')),
      sem_responsavel_apoio: someLack((target) => linked(target, 'APOIO')),
      sem_cidade: someLack(({ cidade }) => [cidade]),
      sem_uf: someLack(({ estado }) => [estado]),
    },
  };
}
