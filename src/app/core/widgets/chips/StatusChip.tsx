import { Chip, type ChipProps } from '@mui/material';

type Look = Pick<ChipProps, 'color' | 'variant'> & { label: string };

const LOOKS = new Map<unknown, Look>([
  [true, { label: 'Ativo' }],
  [false, { label: 'Inativo' }],
  ['PENDENTE', { label: 'Pendente', color: 'warning' }],
  ['EM_ANDAMENTO', { label: 'Andamento', color: 'info' }],
  ['AGUARDANDO_REVISAO', { label: 'Aguardando revisão', color: 'info', variant: 'outlined' }],
  ['CORRECAO_SOLICITADA', { label: 'Correção solicitada', color: 'warning', variant: 'outlined' }],
  ['CANCELADA', { label: 'Cancelada', color: 'error' }],
  ['FINALIZADA', { label: 'Finalizada', color: 'success' }],
  ['REPROVADA', { label: 'Reprovada', color: 'error' }],
  ['SINCRONIZADA', { label: 'Sincronizada', color: 'success' }],
  ['PENDENTE_SYNC', { label: 'Pendente de sincronização' }],
  ['ERRO_SYNC', { label: 'Erro de sincronização', color: 'error' }],
]);

interface StatusChipProps {
  value: string | boolean | null | undefined;
  compact?: boolean;
}

export function StatusChip({ value, compact = false }: StatusChipProps) {
  const look = LOOKS.get(value) ?? { label: String(value ?? '—') };
  return <Chip size="small" {...look} sx={compact ? { height: 20, fontSize: '0.75rem' } : undefined} />;
}
