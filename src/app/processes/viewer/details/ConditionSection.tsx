/*
 * Shows a connection's trigger condition in a titled section, keeping "no condition" apart from
 * "not known".
 */
import type { FlowCondition } from '../../../../form/records/processRecords';
import { DetailsSection } from './DetailsSection';

interface ConditionSectionProps {
  title: string;
  /** Null if there is no condition, undefined if that is unknown. */
  condition: FlowCondition | null | undefined;
  emptyText: string;
}

export function ConditionSection({ title, condition, emptyText }: ConditionSectionProps) {
  // Must come before the falsy test below, which would otherwise present an unknown condition as
  // the absence of one. Undefined hides the section, and null shows `emptyText`.
  if (condition === undefined) return null;
  if (!condition) return <DetailsSection title={title}>{emptyText}</DetailsSection>;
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
