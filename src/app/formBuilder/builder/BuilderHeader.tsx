/*
 * Renders the title bar of the form editor, with buttons to view the form's flow and to export the
 * form, and a chip while changes are being saved. Permissions decide which buttons appear. The
 * flow viewer is separate code that is fetched on demand, and once opened it stays mounted beside
 * the header, so its visibility is kept here as state with three values.
 */
import AccountTreeIcon from '@mui/icons-material/AccountTree';
import DownloadIcon from '@mui/icons-material/Download';
import { Button, Chip, CircularProgress } from '@mui/material';
import { memo, useState } from 'react';
import { useSearchParams } from 'react-router';
import type { FormRecord } from '../../../form/authoring/records';
import { APP_BAR_HEIGHT } from '../../core/layout/frameSizes';
import { lazyComponent } from '../../core/lazyLoading/lazyComponent';
import { useLazyDialog } from '../../core/lazyLoading/useLazyDialog';
import { useAuth } from '../../core/session/authContext';
import { usePortalWords } from '../../core/vocabulary/usePortalWords';
import { PageHeader } from '../../core/widgets/PageHeader';
import { useFormExport } from '../packages/useFormExport';

/**
 * Created once at module level: a component created during rendering would have a new type each
 * time, and React would mount it afresh, losing its state.
 */
const ProcessFlowVisualizer = lazyComponent(
  () => import('../../processes/viewer/ProcessFlowVisualizer'),
  'ProcessFlowVisualizer',
);

interface BuilderHeaderProps {
  form: FormRecord;
  isBusy: boolean;
  /** Must be a stable function, as `BuilderHeader` is memoised. */
  onClose: () => void;
}

/**
 * `memo` skips rendering while `form`, `isBusy` and `onClose` stay identical, but a change in the
 * hooks' own state or context still renders it. `SAVING_CHIP_STYLE` may be declared further down,
 * as it is read only during rendering, when the module has been evaluated.
 */
export const BuilderHeader = memo(({ form, isBusy, onClose }: BuilderHeaderProps) => {
  const words = usePortalWords();
  const { hasPermission, isPortalAdmin } = useAuth();
  // The process and its revision come from the query string. `get` returns null for a parameter
  // that the address lacks, and the viewer receives that null.
  const [address] = useSearchParams();
  const { isExporting, exportForm } = useFormExport();
  /**
   * Undefined until the flow dialog is first opened. Closing only hides the dialog, which keeps stages where the user
   * dragged them.
   */
  const [isFlowOpen, setIsFlowOpen] = useState<boolean>();
  // Opening goes through `flow.open`: `isFlowOpen` is set in the callback given to it, while
  // `flow.isLoading` drives the button's spinner.
  const flow = useLazyDialog(ProcessFlowVisualizer);
  // Any one of the three is enough. The export button below has no such exception for Portal
  // admins: it asks only for its own permission.
  const maySeeFlow =
    isPortalAdmin ||
    hasPermission('PROCESSOS_VISUALIZAR') ||
    hasPermission('FORMULARIOS_AUTOMACOES_GERENCIAR');

  return (
    <>
      <PageHeader
        title={`Editor de ${words.form}`}
        onClose={onClose}
        actions={
          <>
            {maySeeFlow && (
              <Button
                size="small"
                variant="outlined"
                startIcon={<AccountTreeIcon />}
                loading={flow.isLoading}
                loadingPosition="start"
                onClick={() => flow.open(() => setIsFlowOpen(true))}
              >
                Visualizar fluxo
              </Button>
            )}
            {hasPermission('FORMULARIOS_IMPORTAR_EXPORTAR') && (
              <Button
                size="small"
                variant="outlined"
                startIcon={<DownloadIcon />}
                loading={isExporting}
                loadingPosition="start"
                onClick={() => exportForm(form)}
              >
                Exportar {words.form}
              </Button>
            )}
            {isBusy && (
              <Chip
                size="small"
                role="status"
                icon={<CircularProgress size={14} />}
                label="Salvando..."
                sx={SAVING_CHIP_STYLE}
              />
            )}
          </>
        }
      />
      {isFlowOpen !== undefined && (
        <ProcessFlowVisualizer
          open={isFlowOpen}
          formId={form.id}
          formName={form.nome}
          formCode={form.codigo}
          processoId={address.get('processoId')}
          revisaoId={address.get('revisaoId')}
          onClose={() => setIsFlowOpen(false)}
        />
      )}
    </>
  );
});

/** Floats above the page on phones: a line of its own would shift the buttons below while the user presses them. */
const SAVING_CHIP_STYLE = {
  position: { xs: 'fixed', sm: 'static' },
  top: APP_BAR_HEIGHT.xs,
  right: 16,
  zIndex: 'appBar',
  bgcolor: { xs: 'background.paper', sm: 'action.selected' },
  boxShadow: { xs: 2, sm: 0 },
};
