/**
 * Creates the snapshot of a form that executions keep: active items only, in display order, each with a snapshot id
 * besides its own id. A snapshot never changes, so all executions that are created from the same state of a form share
 * one.
 */
import {
  type FormQuestion,
  type FormRule,
  type FormSection,
  formSnapshot,
  type RawFormSnapshot,
} from '../../../../src/form/records/formRecords';
import type { Form, FrozenForm } from '../../data/forms';
import { omitOptionalMembers } from '../../responseVariants/omitOptionalMembers';

interface Item {
  id: string;
  ordem: number;
}

const compareByOrder = (a: Item, b: Item) => a.ordem - b.ordem || (a.id < b.id ? -1 : 1);
const active = <T extends Item & { ativa: boolean }>(items: T[]) =>
  items.filter((item) => item.ativa).sort(compareByOrder);

export function getFrozenForm(form: Form, now: string, newId: () => string): FrozenForm {
  form.congelado ??= freeze(form, now, newId);
  return form.congelado;
}

function freeze(form: Form, createdAt: string, newId: () => string): FrozenForm {
  const frozenIds = new Map<string, string>();
  const frozen = <T extends { id: string }>(item: T) => {
    const snapshot_id = newId();
    frozenIds.set(item.id, snapshot_id);
    return { ...item, id_original: item.id, snapshot_id, deleted_at: null };
  };

  const secoes: FormSection[] = active(form.secoes).map((section) => ({
    ...frozen(section),
    questions: active(section.questions).map((question) => ({
      ...frozen(question),
      tipo_codigo: question.tipo_pergunta_codigo,
      options: active(question.options).map(frozen),
    })),
  }));

  // rules are frozen last, as they may refer to any section or question of the form
  const freezeRules = (question: FormQuestion): FormRule[] =>
    question.rules
      .filter((rule) => rule.ativa && listReferencedIds(rule).every((id) => frozenIds.has(id)))
      .map((rule) => ({
        ...frozen(rule),
        opcao_origem_snapshot_id: frozenIds.get(rule.opcao_origem_id ?? '') ?? null,
        pergunta_destino_snapshot_id: frozenIds.get(rule.pergunta_destino_id ?? '') ?? null,
        secao_destino_snapshot_id: frozenIds.get(rule.secao_destino_id ?? '') ?? null,
      }));
  for (const question of secoes.flatMap((section) => section.questions))
    question.rules = freezeRules(question);

  const { id, nome, geolocalizacao_modo, mostrar_pontuacao } = form;
  return {
    formulario_versao_id: newId(),
    snapshot_criado_em: createdAt,
    // optional members are left out here and not later in the response: digests of the snapshot must be the same
    // everywhere
    snapshot: omitOptionalMembers(formSnapshot, {
      snapshot_schema_version: 1,
      formulario: { id, nome, geolocalizacao_modo, mostrar_pontuacao },
      secoes,
    }) as RawFormSnapshot,
  };
}

const listReferencedIds = (rule: FormRule) =>
  [rule.opcao_origem_id, rule.pergunta_destino_id, rule.secao_destino_id].filter((id) => id !== null);
