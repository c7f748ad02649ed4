import type { TargetRecord } from '../../../client/records/target';
import { asText } from '../../../text/cells';
import { cityStateText } from '../targetRecord';

interface TargetCardLine {
  label: string;
  value: string;
}

/** What a card tells besides name, status and people: the visible columns that hold something. */
export function targetCardLines(target: TargetRecord, visible: string[]): TargetCardLine[] {
  const shows = (...columns: string[]) => columns.some((column) => visible.includes(column));
  const filled = (column: keyof TargetRecord) => (shows(column) ? asText(target[column]).trim() : '');
  const address = [target.endereco, target.numero, target.bairro].map((part) => asText(part).trim());
  const radius = filled('raio_tolerancia_metros');
  const lines = [
    { label: 'Cidade/UF', value: shows('cidade_estado', 'cidade', 'estado') ? cityStateText(target) : '' },
    {
      label: 'Endereço',
      value: shows('endereco', 'numero', 'bairro') ? address.filter(Boolean).join(', ') : '',
    },
    { label: 'Contato', value: filled('contato_nome') },
    { label: 'Telefone', value: filled('contato_telefone') },
    { label: 'CPF/CNPJ', value: filled('cpf_cnpj') },
    { label: 'Raio de tolerância', value: radius && `${radius} m` },
    { label: 'Observações', value: filled('descricao') },
  ];
  return lines.filter((line) => line.value !== '');
}
