/** Labels of a target's fields, in its history and as columns of the import's spreadsheet. */
import type { Target } from '../data/targets';

export const FIELD_LABELS = {
  codigo_externo: 'Código de identificação',
  nome: 'Nome/descrição',
  cpf_cnpj: 'CPF/CNPJ',
  contato_nome: 'Contato',
  contato_telefone: 'Telefone',
  cep: 'CEP',
  endereco: 'Endereço',
  numero: 'Número',
  complemento: 'Complemento',
  bairro: 'Bairro',
  cidade: 'Cidade',
  estado: 'UF',
  latitude: 'Latitude',
  longitude: 'Longitude',
  raio_tolerancia_metros: 'Raio de tolerância (m)',
  descricao: 'Observações',
} satisfies Partial<Record<keyof Target, string>>;

export type TargetField = keyof typeof FIELD_LABELS;

export const TARGET_FIELDS = Object.keys(FIELD_LABELS) as TargetField[];
