/*
 * Edits a Portal, or enters a new one if it is given none. useRecordForm holds the values and
 * supplies the props of the fields and of the dialog, while canSavePortal judges the current
 * values. Attachment limits and the active switch are offered only for an existing Portal. What is
 * entered leaves the dialog through onSave; the request itself is up to the caller.
 */
import { Alert, TextField, Typography } from '@mui/material';
import type { PlatformPortal } from '../../../../client/records/people/platform';
import { useRecordForm } from '../../../core/saving/edits/useRecordForm';
import { EditorDialog } from '../../../core/widgets/dialogs/EditorDialog';
import { NumberField } from '../../../core/widgets/forms/fields/NumberField';
import { SwitchWithHelp } from '../../../core/widgets/forms/fields/SwitchWithHelp';
import {
  ATTACHMENT_LIMITS,
  canSavePortal,
  isAttachmentLimitAllowed,
  type PortalValues,
  portalFormValues,
} from './portalForm';

interface PortalDialogProps {
  /** Null for a new Portal. */
  portal: PlatformPortal | null;
  onClose: () => void;
  onSave: (values: PortalValues) => unknown;
}

export function PortalDialog({ portal, onClose, onSave }: PortalDialogProps) {
  // Also called with null, so portalFormValues must supply the starting values of a new Portal,
  // including those whose fields aren't shown.
  const form = useRecordForm(portalFormValues(portal));
  // Compared below with the saved state, so the warning appears only when an active Portal is
  // being switched off. Its ref is a constant outside the component: an inline function would be a
  // new ref on each rendering and would scroll again with every keystroke.
  const { ativo } = form.values;
  // Only names from ATTACHMENT_LIMITS are accepted, since the name selects the form value, the
  // upper limit and the error. An emptied field is stored as 0, which lies below the range in the
  // caption.
  const numberField = (name: keyof typeof ATTACHMENT_LIMITS, label: string) => {
    const limit = form.values[name];
    // Serves as the error text too. With an upper limit of 20 it reads “De 1 a 20.”, and it
    // replaces the form's own error while the value isn't allowed.
    const caption = `De 1 a ${ATTACHMENT_LIMITS[name]}.`;
    return (
      <div data-form-field={name}>
        <NumberField
          isWhole
          label={label}
          caption={caption}
          value={limit}
          error={isAttachmentLimitAllowed(name, limit) ? form.errors[name] : caption}
          onChange={(chosen) => form.change({ [name]: chosen ?? 0 })}
        />
      </div>
    );
  };
  return (
    <EditorDialog
      title={portal ? 'Editar Portal' : 'Novo Portal'}
      saveText={portal ? 'Salvar Portal' : 'Criar Portal'}
      canSave={canSavePortal(form.values)}
      {...form.editor(onSave)}
      onClose={onClose}
    >
      <TextField {...form.field('nome')} fullWidth required label="Nome" />
      <TextField {...form.field('nome_fantasia')} fullWidth label="Nome de exibição" />
      <TextField
        {...form.field('cnpj', 'São 14 dígitos, com ou sem pontuação.')}
        fullWidth
        required
        label="CNPJ"
      />
      {portal && (
        <>
          <Typography component="h3" variant="subtitle1" sx={{ fontWeight: 700 }}>
            Anexos de Alvos
          </Typography>
          {numberField('alvo_anexo_tamanho_max_mb', 'Tamanho máximo por arquivo (MB)')}
          {numberField('alvo_anexo_quantidade_max', 'Quantidade máxima por Alvo')}
          <Typography variant="body2" color="textSecondary">
            O tamanho é validado antes da conversão de fotos. Anexos removidos não ocupam a quantidade ativa.
          </Typography>
          <SwitchWithHelp {...form.flag('ativo')} label="Portal ativo" />
          {portal.ativo && !ativo && (
            <Alert severity="warning" ref={scrollIntoView}>
              Ao salvar, ninguém mais entra neste Portal, e as sessões abertas nele são encerradas. Os dados
              ficam guardados.
            </Alert>
          )}
        </>
      )}
    </EditorDialog>
  );
}

/** Scrolls to the warning, as the end of the form is out of view in most windows. */
const scrollIntoView = (element: HTMLElement | null) => element?.scrollIntoView({ block: 'nearest' });
