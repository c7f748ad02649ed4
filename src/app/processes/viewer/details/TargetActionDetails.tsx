/*
 * Renders the details of one target action as a column of titled sections: its label and active
 * state, the stage it comes from, its classification, its trigger condition and its alerts.
 * Everything is derived from the action record and the portal's words on each render, so the
 * component holds no state and changes nothing.
 */
import { Chip, Typography } from '@mui/material';
import type { FlowTargetAction } from '../../../../form/records/processRecords';
import { phrase } from '../../../../text/words/agreement';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { targetActionLabel } from '../../drawing/flowLabels';
import { formatStageTitle } from '../view/stageTexts';
import { ConditionSection } from './ConditionSection';
import { AlertsSection, DetailsSection } from './DetailsSection';

export function TargetActionDetails({ words, action }: { words: PortalWords; action: FlowTargetAction }) {
  // Only the classification section is left out if its value is missing. The condition section is
  // rendered in either case, and gets a text for an action without a condition.
  const { ativa, classificacao, condicao, alertas } = action;
  return (
    <>
      <DetailsSection title={`AÇÃO ${phrase('na', words.target).toUpperCase()}`}>
        <Typography sx={{ fontWeight: 700, mb: 1 }}>{targetActionLabel(action, words)}</Typography>
        <Chip
          size="small"
          color={ativa ? 'success' : 'default'}
          label={ativa ? 'Ação Ativa' : 'Ação Inativa'}
        />
      </DetailsSection>
      <DetailsSection title="ORIGEM">{formatStageTitle(action, 'origem')}</DetailsSection>
      {classificacao && (
        <DetailsSection title={words.Classification.toUpperCase()}>Nome: {classificacao.nome}</DetailsSection>
      )}
      <ConditionSection
        title="CONDIÇÃO DE DISPARO"
        condition={condicao}
        emptyText="Sempre executar (sem condição restritiva)"
      />
      <AlertsSection title="ALERTAS / INCONSISTÊNCIAS" alerts={alertas} />
    </>
  );
}
