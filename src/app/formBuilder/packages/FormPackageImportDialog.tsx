/*
 * Leads the user through importing a form package: choose a file, review and configure it, then
 * confirm. `usePackageImport` holds the step, the read file, the settings and the result, while
 * this component picks the content and buttons that suit them. Once `imported` is set, it
 * overrides the step and the success message takes over. Closing goes through a protected exit, so
 * a package in progress isn't dropped without notice.
 */
import { Button, DialogActions, DialogContent, Stack, Step, StepLabel, Stepper } from '@mui/material';
import type { ImportedForm } from '../../../form/authoring/formPackage';
import { useProtectedExit } from '../../core/exit/useProtectedExit';
import { useIsPhoneWidth } from '../../core/layout/useIsPhoneWidth';
import { ignoreSecondClick } from '../../core/presses/secondClicks';
import type { PortalWords } from '../../core/vocabulary/portalWords';
import { BusyButton } from '../../core/widgets/BusyButton';
import { BaseDialog } from '../../core/widgets/dialogs/BaseDialog';
import { DialogTitleWithClose } from '../../core/widgets/dialogs/DialogTitleWithClose';
import { showSuccessNotice } from '../../core/widgets/notices/notice';
import { FormImportSuccess } from './FormImportSuccess';
import { PackageFileField } from './PackageFileField';
import { PackageImportConfirmation } from './PackageImportConfirmation';
import { PackageReview } from './review/PackageReview';
import { usePackageImport } from './usePackageImport';

interface FormPackageImportDialogProps {
  words: PortalWords;
  onClose: () => void;
  /** Opens the new form in the builder. Undefined if the user lacks the permission. */
  onBuild?: (id: string) => void;
}

/** Creates a form from a package that was exported in any Portal, in three steps. */
export function FormPackageImportDialog({ words, onClose, onBuild }: FormPackageImportDialogProps) {
  // Shared by the import hook and `close`, so the wording is the same whichever of them reports
  // the result.
  const showImportedNotice = ({ nome }: ImportedForm) =>
    showSuccessNotice(`Modelo de ${words.form} "${nome}" importado com sucesso.`);
  const packageImport = usePackageImport(showImportedNotice);
  const { step, read, imported, busy, mappings } = packageImport;
  const isPhone = useIsPhoneWidth();
  // There is something to lose only between reading a file and finishing the import. Before and
  // after that, the exit needs no protection.
  const exit = useProtectedExit({ enabled: read !== undefined && !imported });
  // The title's close button, the dialog itself and "Cancelar" or "Fechar" all use this path.
  // `onStopWaiting` bypasses it and calls `onClose` directly, so it neither asks nor shows the
  // notice.
  const requestClose = () => exit.requestExit(close);

  // Shows the notice after an import because the success message disappears with the dialog.
  function close() {
    onClose();
    if (imported) showImportedNotice(imported);
  }

  // Opens the way from review to confirmation: the code must not be blank, a category must be
  // chosen and the preview must list no `bloqueios`. A code of only spaces trims to "" and keeps
  // the button disabled.
  const isReady = mappings.codigo.trim() && mappings.categoria_id && !read?.preview.bloqueios.length;

  // The left button closes the dialog in step 0 and after the import, and otherwise goes back one
  // step. Without a read file, the file field is shown whatever the step, since the other two
  // contents need `read`. The click handler on the actions runs in the capture phase, before the
  // buttons' own handlers, which matters because the buttons change places between steps.
  // `exit.dialog` sits beside the main dialog, not inside it.
  return (
    <>
      <BaseDialog
        open
        fullWidth
        maxWidth="md"
        fullScreen={isPhone}
        busy={busy}
        onClose={requestClose}
        onStopWaiting={() => exit.bypassAndRun(onClose)}
        // same height in every step, so that the buttons don't move
        slotProps={{ paper: { sx: isPhone ? undefined : { height: 720 } } }}
      >
        <DialogTitleWithClose onClose={requestClose} disabled={busy}>
          Importar modelo de {words.form}
        </DialogTitleWithClose>
        <DialogContent>
          {imported ? (
            <FormImportSuccess form={imported} />
          ) : (
            <Stack spacing={3} sx={{ pt: 2 }}>
              <Stepper activeStep={step} alternativeLabel>
                {STEPS.map((label) => (
                  <Step key={label}>
                    <StepLabel>{label}</StepLabel>
                  </Step>
                ))}
              </Stepper>
              {(step === 0 || !read) && (
                <PackageFileField chosen={read?.file} busy={busy} onChoose={packageImport.chooseFile} />
              )}
              {step === 1 && read && <PackageReview {...{ packageImport, read, words }} />}
              {step === 2 && read && <PackageImportConfirmation {...{ packageImport, read }} />}
            </Stack>
          )}
        </DialogContent>
        <DialogActions onClickCapture={ignoreSecondClick}>
          {imported || step === 0 ? (
            <Button disabled={busy} onClick={requestClose}>
              {imported ? 'Fechar' : 'Cancelar'}
            </Button>
          ) : (
            <Button disabled={busy} onClick={packageImport.goToPreviousStep}>
              Voltar
            </Button>
          )}
          {imported?.id && onBuild && (
            <Button variant="contained" onClick={() => onBuild(imported.id)}>
              Abrir no Builder
            </Button>
          )}
          {/* after going back from the review, continues with the same file and settings */}
          {step === 0 && read && (
            <Button variant="contained" disabled={busy} onClick={packageImport.goToNextStep}>
              Avançar para revisão
            </Button>
          )}
          {!imported && step === 1 && (
            <Button variant="contained" disabled={!isReady} onClick={packageImport.goToNextStep}>
              Avançar para confirmação
            </Button>
          )}
          {!imported && step === 2 && (
            <BusyButton
              variant="contained"
              loading={busy}
              busyText="Importando..."
              onClick={packageImport.confirm}
            >
              Importar formulário
            </BusyButton>
          )}
        </DialogActions>
      </BaseDialog>
      {exit.dialog}
    </>
  );
}

/**
 * The position is the step number: 0 is the file, 1 the review, 2 the confirmation. A reordering
 * must also change the checks on `step` above. The labels double as React keys and must differ.
 */
const STEPS = ['Arquivo', 'Revisar e configurar', 'Confirmar e concluir'];
