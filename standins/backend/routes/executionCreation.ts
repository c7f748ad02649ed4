/** New executions one by one, also those that a phone creates without a connection and sends later. */
import { randomUUID } from 'node:crypto';
import { isIsoDate, isValidHourMinute } from '../../../src/text/time/dates';
import { linkTo } from '../access';
import type { Portal } from '../data/backendData';
import type { Execution } from '../data/executions';
import type { Account } from '../data/people';
import { createExecution, findAssignment, mayExecute } from '../executions/assignment';
import { frozenFormOf } from '../executions/frozenForms';
import { operatorWith } from '../executions/rights';
import type { Api } from '../http/api';
import { Body } from '../http/body';
import { notFound, refusedValue } from '../http/failures';

export function executionCreationRoutes(api: Api): void {
  const { service } = api;
  const { data, clock } = service;
  const mayCreate = operatorWith('EXECUCOES_CRIAR_INDIVIDUAL');

  const activeForms = ({ formularios }: Portal) => [...formularios.values()].filter(({ ativo }) => ativo);

  api.guarded('POST /execucoes', mayCreate, (caller, request, reply) => {
    const body = new Body(request.body);
    const key = body.optionalText('chave_idempotencia');
    // The account id in front keeps equal keys of two people apart. Without a key there is no
    // search, and each request creates an execution.
    const ownKey = key && `${caller.account.id} ${key}`;
    const known = ownKey && findByKey(caller.portal, ownKey);
    // A repeated request gets the existing record with status 200 instead of 201. Its other fields
    // aren't read, so changes in them have no effect.
    if (known) return { data: known.record };
    const assignment = findAssignment(data, caller.portal, {
      formulario_id: body.value('formulario_id'),
      alvo_id: body.value('alvo_id'),
      executor_id: body.value('executor_id'),
    });
    const { record, campo } = createExecution(service, caller, assignment, readPlan(body));
    // Nothing is awaited between the search and this line, so two equal requests can't both miss
    // the key and create two executions.
    campo.chave_criacao = ownKey;
    reply.code(201);
    return { data: record };
  });

  api.guarded('GET /execucoes/executores-disponiveis', mayCreate, ({ portal }) => {
    const forms = activeForms(portal);
    // Being allowed to execute a single active form is enough to be offered here; whether a person
    // fits the chosen form is a matter for the creation.
    const executors = [...data.accounts.values()]
      .filter((account) => forms.some((form) => mayExecute(portal, form, account)))
      .map((account) => executorRecord(portal, account));
    return { data: executors.sort((a, b) => a.nome.localeCompare(b.nome, 'pt-BR')) };
  });

  api.guarded('GET /execucoes/criacao-manual/formularios-disponiveis', mayCreate, ({ portal }) => ({
    data: activeForms(portal)
      .map(({ id, nome, geolocalizacao_modo }) => ({ formulario_id: id, nome, geolocalizacao_modo }))
      .sort((a, b) => a.nome.localeCompare(b.nome, 'pt-BR')),
  }));

  api.guarded(
    'GET /execucoes/criacao-manual/formularios/:id/estrutura',
    mayCreate,
    ({ portal }, { params }) => {
      const form = portal.formularios.get(params.id);
      // An inactive form is answered like an unknown one, in keeping with the list of available
      // forms, which leaves it out.
      if (!form?.ativo) throw notFound();
      // The form is frozen just to get its sections in the shape that executions use; this route
      // stores nothing.
      return { data: frozenFormOf(form, clock.stamp(), randomUUID).snapshot.secoes };
    },
  );
}

/** Also a deleted one: its phone has long done with it. */
function findByKey({ execucoes, execucoes_excluidas }: Portal, key: string): Execution | undefined {
  // If the deleted executions were left out, a late repeat from the phone would bring a deleted
  // one back as a new execution.
  return [...execucoes.values(), ...execucoes_excluidas.values()].find(
    ({ campo }) => campo.chave_criacao === key,
  );
}

/** A day that has passed is fine: phones send late what was created on that day. */
function readPlan(body: Body) {
  const [day, time] = [body.text('data_programada_data'), body.optionalText('data_programada_hora')];
  if (!isIsoDate(day)) throw refusedValue('Informe uma data válida.', 'data_programada_data');
  // The time is optional and is checked if there is one, while the day above is required.
  if (time && !isValidHourMinute(time))
    throw refusedValue('Informe uma hora válida.', 'data_programada_hora');
  return { data_programada_data: day, data_programada_hora: time };
}

/**
 * The code appears under two names with the same value. With code 1014 the label is '1014 - ' and
 * the name; without a code it is the name alone.
 */
function executorRecord(portal: Portal, account: Account) {
  const codigo = linkTo(account, portal)?.codigo_identificacao ?? null;
  return {
    id: account.id,
    usuario_id: account.id,
    nome: account.nome,
    email: account.email,
    codigo,
    codigo_identificacao: codigo,
    identificacao_label: codigo ? `${codigo} - ${account.nome}` : account.nome,
  };
}
