/** A target as the phone keeps it. Whatever the server sends beside these members, or in another form, is left out. */
import type { ResponsibleRole } from '../../client/records/target';
import { CodedError } from '../../text/data/codedErrors';
import { isRecord } from '../../text/data/records';

const TEXTS = [
  'codigo_externo',
  'cidade',
  'estado',
  'endereco',
  'numero',
  'complemento',
  'bairro',
  'cep',
  'descricao',
  'cpf_cnpj',
  'contato_nome',
  'contato_telefone',
  'equipe_id',
  'equipe_nome',
  'responsavel_usuario_id',
  'responsavel_nome',
  'responsavel_codigo_identificacao',
  'responsavel_apoio_usuario_id',
  'responsavel_apoio_nome',
  'responsavel_apoio_codigo_identificacao',
  'created_at',
  'updated_at',
] as const;

export interface OfflineTarget extends Record<(typeof TEXTS)[number], string | null> {
  id: string;
  nome: string;
  ativo: boolean;
  latitude: number | null;
  longitude: number | null;
  raio_tolerancia_metros: number | null;
  responsaveis: {
    usuario_id: string;
    papel: ResponsibleRole;
    nome: string;
    codigo_identificacao: string | null;
  }[];
  classificacao_ids: string[];
  classificacoes: {
    id: string;
    classificacao_alvo_id: string;
    tipo_local_id: string;
    nome: string;
    cor: string;
  }[];
}

/** Also what was stored before passes through here, and comes out as it was. */
export function normalizeTarget(value: unknown): OfflineTarget {
  const record = isRecord(value) ? value : {};
  const { id, nome } = record;
  if (textOf(id) === null || typeof nome !== 'string') throw new CodedError('TARGETS_INVALID_RECORD');
  const texts = Object.fromEntries(TEXTS.map((name) => [name, textOf(record[name])]));
  const classificacoes = classificationsOf(record.classificacoes);
  return {
    ...(texts as Record<(typeof TEXTS)[number], string | null>),
    id: id as string,
    nome: nome.trim(),
    ativo: record.ativo !== false,
    latitude: numberOf(record.latitude, -90, 90),
    longitude: numberOf(record.longitude, -180, 180),
    raio_tolerancia_metros: numberOf(record.raio_tolerancia_metros, 0, 1_000_000),
    responsaveis: responsiblesOf(record.responsaveis),
    classificacoes,
    classificacao_ids: [
      ...new Set([
        ...classificacoes.map((classification) => classification.id),
        ...listOf(record.classificacao_ids).flatMap((given) => textOf(given) ?? []),
      ]),
    ],
  };
}

function textOf(value: unknown): string | null {
  return typeof value === 'string' ? value.trim() || null : null;
}

function numberOf(value: unknown, min: number, max: number): number | null {
  if (value == null || value === '') return null;
  const number = Number(value);
  return number >= min && number <= max ? number : null;
}

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);
const recordsOf = (value: unknown) => listOf(value).filter(isRecord);

function isRole(value: string | undefined): value is ResponsibleRole {
  return value === 'PRINCIPAL' || value === 'APOIO' || value === 'CORRESPONSAVEL';
}

function responsiblesOf(value: unknown): OfflineTarget['responsaveis'] {
  const found = new Map<string, OfflineTarget['responsaveis'][number]>();
  for (const entry of recordsOf(value)) {
    const usuario_id = textOf(entry.usuario_id) ?? textOf(entry.id);
    // a link with an end is history
    if (!usuario_id || entry.vigente_ate) continue;
    const role = textOf(entry.papel)?.toUpperCase();
    const papel = isRole(role) ? role : 'CORRESPONSAVEL';
    const key = `${papel} ${usuario_id}`;
    if (found.has(key)) continue;
    found.set(key, {
      usuario_id,
      papel,
      nome: textOf(entry.nome) ?? '',
      codigo_identificacao: textOf(entry.codigo_identificacao),
    });
  }
  return [...found.values()];
}

function classificationsOf(value: unknown): OfflineTarget['classificacoes'] {
  const found = new Map<string, OfflineTarget['classificacoes'][number]>();
  for (const entry of recordsOf(value)) {
    const id = textOf(entry.id ?? entry.classificacao_alvo_id ?? entry.tipo_local_id);
    const nome = textOf(entry.nome);
    if (!id || !nome || found.has(id)) continue;
    found.set(id, {
      id,
      classificacao_alvo_id: textOf(entry.classificacao_alvo_id) ?? id,
      tipo_local_id: textOf(entry.tipo_local_id) ?? id,
      nome,
      cor: textOf(entry.cor) ?? '',
    });
  }
  return [...found.values()];
}
