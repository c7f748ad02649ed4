/*
 * Asks for confirmation before a changed platform policy is applied. The impact computed
 * beforehand selects one of two forms: a plain confirmation when nothing conflicts, or a warning
 * with the list of adjustments and a checkbox that has to be ticked before saving is possible. The
 * dialog changes no policy itself; saving calls onApply, and closing calls onClose.
 */
import SuccessIcon from '@mui/icons-material/CheckCircleOutlined';
import WarningIcon from '@mui/icons-material/WarningAmber';
import { Alert, Checkbox, FormControlLabel, Typography } from '@mui/material';
import { useState } from 'react';
import type { PolicyImpact } from '../../../../../client/records/securityPolicy';
import { EditorDialog } from '../../../../core/widgets/dialogs/EditorDialog';
import { IconTitle } from '../../../../core/widgets/IconTitle';
import { PolicyAdjustmentList } from './PolicyAdjustmentList';

interface PolicyImpactDialogProps {
  impact: PolicyImpact;
  onClose: () => void;
  /**
   * Handed to EditorDialog as its save action. A rejection is not caught in this component.
   */
  onApply: () => Promise<void>;
}

/** Shows which Portals a change of the platform's policy affects. Their settings change only if the user agrees. */
export function PolicyImpactDialog({ impact, onClose, onApply }: PolicyImpactDialogProps) {
  // Starts unticked when the dialog is mounted and is not reset if impact changes later. Mount the
  // dialog anew for another impact, or the agreement given for the earlier list would carry over.
  const [isAgreed, setIsAgreed] = useState(false);
  // This flag alone decides title, colours, content and whether agreement is needed. The counts in
  // impact are only displayed, so they have to agree with it.
  const isHarmless = impact.can_apply_directly;
  return (
    <EditorDialog
      titleId="impact-preview-dialog-title"
      title={
        isHarmless ? (
          <IconTitle icon={SuccessIcon} color="success">
            Revisar e aplicar alterações
          </IconTitle>
        ) : (
          <IconTitle icon={WarningIcon} color="warning">
            Revisar ajustes necessários
          </IconTitle>
        )
      }
      maxWidth="md"
      dirty={false}
      busyText="Aplicando..."
      saveText={isHarmless ? 'Aplicar alterações' : 'Confirmar ajustes e aplicar'}
      saveColor={isHarmless ? 'primary' : 'warning'}
      canSave={isHarmless || isAgreed}
      onSave={onApply}
      onClose={onClose}
    >
      {isHarmless ? (
        <>
          <Alert severity="success">
            <strong>Nenhum ajuste adicional é necessário.</strong> As alterações respeitam as configurações
            dos {impact.total_portals_checked} Portais verificados.
          </Alert>
          <Typography>Revise a alteração e confirme para atualizar as políticas globais.</Typography>
        </>
      ) : (
        <>
          <Alert severity="warning">
            A nova regra é mais restritiva que a configuração de{' '}
            <strong>{impact.total_conflicting_portals} Portal(is)</strong> e exige {impact.total_conflicts}{' '}
            ajuste(s). Para continuar, revise abaixo os valores que serão adequados ao novo limite
            obrigatório.
          </Alert>
          <PolicyAdjustmentList title="Configurações que serão ajustadas" portals={impact.conflicts} />
          <FormControlLabel
            label="Revisei os ajustes acima e autorizo a adequação das configurações dos Portais aos novos limites."
            control={
              <Checkbox
                color="warning"
                checked={isAgreed}
                onChange={(_event, checked) => setIsAgreed(checked)}
              />
            }
            sx={{ border: 1, borderColor: 'divider', borderRadius: 1, mx: 0, pr: 1.5, py: 0.5 }}
          />
        </>
      )}
    </EditorDialog>
  );
}
