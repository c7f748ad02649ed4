/** Forms as clients get them, and the settings that are saved with a form. */
import { randomUUID } from 'node:crypto';
import { FORM_CODE_HINT, FORM_CODE_PATTERN } from '../../../src/form/authoring/formCode';
import type { FormListItem, FormRecord, FormSettings } from '../../../src/form/authoring/records';
import { isActiveItem } from '../../../src/form/formItems';
import type { FormSection, GeolocationMode } from '../../../src/form/records/formRecords';
import type { Portal } from '../data/backendData';
import type { Form } from '../data/forms';
import { Body } from '../http/body';
import { Failure, notFound, refusedValue } from '../http/failures';

const GEOLOCATION_MODES: GeolocationMode[] = ['NAO_EXIGE', 'EXIGE_FINALIZACAO', 'EXIGE_INICIO_E_FINALIZACAO'];

/**
 * The code, name, category and ativo have no default here, so they must come from the request when
 * a form is created with these values.
 */
export const NEW_FORM_SETTINGS = {
  descricao: null,
  geolocalizacao_modo: 'NAO_EXIGE',
  mostrar_pontuacao: true,
  exige_revisao_superior: false,
  dispensar_revisao_quando_executor_revisor: false,
} satisfies Partial<FormSettings>;

/** Creates a form without sections that all users can see. */
export const buildForm = (settings: FormSettings, updated_at: string): Form => ({
  id: randomUUID(),
  ...settings,
  excluido: false,
  updated_at,
  secoes: [],
  visibilidade: { tipo: 'TODOS', equipe_ids: [], usuario_ids: [] },
  automacao: null,
  congelado: null,
});

export function findForm({ formularios }: Portal, id: string): Form {
  const form = formularios.get(id);
  if (!form) throw notFound();
  return form;
}

/**
 * All members that aren't taken out here reach the client, so a new internal member of Form has to
 * be added to this list. Of the visibility, the client gets the type but not the teams and users.
 */
export function toFormRecord(form: Form): FormRecord {
  const { excluido: _e, secoes: _s, visibilidade, automacao: _a, congelado: _c, ...record } = form;
  return { ...record, visibilidade_tipo: visibilidade.tipo };
}

/** Settings that weren't sent keep their present value. */
export function parseFormSettings(portal: Portal, requestBody: unknown, present: object): FormSettings {
  const body = new Body(requestBody, present);
  // Whether the code is already in use isn't checked in this function; that is the task of
  // assertCodeUnused.
  const [codigo, nome, categoria_id] = [body.text('codigo'), body.text('nome'), body.text('categoria_id')];
  if (!FORM_CODE_PATTERN.test(codigo)) throw refusedValue(FORM_CODE_HINT, 'codigo');
  if (nome.length < 2) throw refusedValue('Informe um nome com pelo menos 2 caracteres.', 'nome');
  if (!portal.categorias_formularios.has(categoria_id)) {
    throw refusedValue('Escolha uma categoria deste Portal.', 'categoria_id');
  }
  return {
    codigo,
    nome,
    categoria_id,
    descricao: body.optionalText('descricao'),
    ativo: body.boolean('ativo'),
    geolocalizacao_modo: body.choice('geolocalizacao_modo', GEOLOCATION_MODES),
    mostrar_pontuacao: body.boolean('mostrar_pontuacao'),
    exige_revisao_superior: body.boolean('exige_revisao_superior'),
    dispensar_revisao_quando_executor_revisor: body.boolean('dispensar_revisao_quando_executor_revisor'),
  };
}

/**
 * The comparison is exact, so FORM-001 and form-001 count as different codes. The form in except
 * is recognized by identity.
 */
const isCodeTaken = ({ formularios }: Portal, code: string, except?: Form): boolean =>
  [...formularios.values()].some((form) => form !== except && form.codigo === code);

/**
 * When an existing form is saved, pass it as form, or its own unchanged code would count as taken.
 * The error carries a free code that the client can offer.
 */
export function assertCodeUnused(portal: Portal, code: string, form?: Form): void {
  if (!isCodeTaken(portal, code, form)) return;
  throw new Failure(409, 'FORM_CODE_EXISTS', 'Já existe um formulário com este código.', {
    codigoNovoSugerido: findUnusedCode(portal),
  });
}

/** Returns the wished code if no other form has it, else a new one. */
export function findUnusedCode(portal: Portal, wish?: string): string {
  if (wish !== undefined && !isCodeTaken(portal, wish)) return wish;
  // Pads to at least three digits: 7 gives FORM-007, and 1000 gives FORM-1000.
  const codeOf = (number: number) => `FORM-${String(number).padStart(3, '0')}`;
  // Starts after the number of forms and counts up past codes in use. With 3 forms, one of which
  // is FORM-004, the result is FORM-005.
  let number = portal.formularios.size + 1;
  while (isCodeTaken(portal, codeOf(number))) number += 1;
  return codeOf(number);
}

/**
 * Picks the members by their prefix, so a new counter of this kind in FormListItem becomes
 * available without a change here.
 */
type Counts = Pick<FormListItem, Extract<keyof FormListItem, `execucoes_${string}`>>;

/** Statuses that the list of forms counts separately. */
const COUNTERS_BY_STATUS: Partial<Record<string, keyof Counts>> = {
  PENDENTE: 'execucoes_pendentes',
  EM_ANDAMENTO: 'execucoes_em_andamento',
  FINALIZADA: 'execucoes_finalizadas',
  CANCELADA: 'execucoes_canceladas',
};

/**
 * The first pass creates an item with zero counts for each form, so forms without executions are
 * listed too. The second goes through the executions once and adds them to their items.
 */
export function listForms(portal: Portal): FormListItem[] {
  const items = new Map<string, FormListItem>();
  for (const form of portal.formularios.values()) {
    items.set(form.id, {
      ...toFormRecord(form),
      categoria_nome: portal.categorias_formularios.get(form.categoria_id)?.nome ?? '',
      tem_pontuacao: hasScoredQuestions(form.secoes),
      execucoes_total: 0,
      execucoes_pendentes: 0,
      execucoes_em_andamento: 0,
      execucoes_finalizadas: 0,
      execucoes_canceladas: 0,
    });
  }
  for (const { record } of portal.execucoes.values()) {
    const item = items.get(record.formulario_id);
    // Executions whose form isn't in the Portal are left out of the counts.
    if (!item) continue;
    item.execucoes_total += 1;
    // Each execution adds to the total, but a status without its own counter adds to nothing else.
    // Of 5 executions with one such status, the total is 5 and the separate counts sum to 4.
    const counter = COUNTERS_BY_STATUS[record.status];
    if (counter) item[counter] += 1;
  }
  return [...items.values()];
}

/**
 * Both the section and the question must be active: a scored question in an inactive section
 * doesn't count.
 */
const hasScoredQuestions = (sections: FormSection[]): boolean =>
  sections
    .filter(isActiveItem)
    .some(({ questions }) => questions.filter(isActiveItem).some(({ pontua }) => pontua));
