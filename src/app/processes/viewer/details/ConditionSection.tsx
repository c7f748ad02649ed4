import type { FlowCondition } from '../../../../form/records/processRecords';
import { DetailsSection } from './DetailsSection';

interface ConditionSectionProps {
  title: string;
  /** Undefined where nobody knows whether there is one. */
  condition: FlowCondition | null | undefined;
}

export function ConditionSection({ title, condition }: ConditionSectionProps) {
  if (condition === undefined) return null;
  if (!condition) {
    return (
      <DetailsSection title={title}>Sempre executar (sem condição restritiva configurada)</DetailsSection>
    );
  }
  const { descricao, operador_rotulo, pergunta_titulo, pergunta_tipo } = condition;
  return (
    <DetailsSection title={title}>
      <b>{descricao}</b>
      {operador_rotulo && <div>Operador: {operador_rotulo}</div>}
      {pergunta_titulo && (
        <div>
          Pergunta vinculada: {pergunta_titulo} ({pergunta_tipo || 'RESPOSTA'})
        </div>
      )}
    </DetailsSection>
  );
}
