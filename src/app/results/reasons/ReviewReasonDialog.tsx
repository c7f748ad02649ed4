/*
 * Edits one review reason, or enters a new one, in a form whose state and errors are held by
 * `useRecordForm`. The record is turned into form values on the way in, `validateReason` checks
 * them, and `toReasonRequest` converts them before they reach `onSave`. Text fields, decisions and
 * switches all write through the form's `change`.
 */
import {
  Checkbox,
  FormControl,
  FormControlLabel,
  FormHelperText,
  FormLabel,
  TextField,
  Typography,
} from '@mui/material';
import type { ReactNode } from 'react';
import type { ReviewReason } from '../../../form/records/reviewRecords';
import { useRecordForm } from '../../core/saving/edits/useRecordForm';
import { EditorDialog } from '../../core/widgets/dialogs/EditorDialog';
import {
  REASON_DECISIONS,
  type ReasonValues,
  toReasonFormValues,
  toReasonRequest,
  validateReason,
} from './reviewReasons';

interface ReviewReasonDialogProps {
  /** The reason to edit; null creates a new one. */
  reason: ReviewReason | null;
  onClose: () => void;
  /**
   * Gets the values already converted for the request. What it returns is passed on to the form's
   * editor, so return the promise of the save rather than dropping it.
   */
  onSave: (values: ReasonValues) => unknown;
}

/**
 * `reason` also selects the title and the button text, so null has to mean a new reason and not
 * one that is still loading.
 */
export function ReviewReasonDialog({ reason, onClose, onSave }: ReviewReasonDialogProps) {
  const form = useRecordForm(toReasonFormValues(reason), validateReason);
  const { values, errors, change } = form;
  // For checkboxes that stand alone. `Boolean` is needed because the key's type also admits the
  // text fields. The decisions below don't use this, as their shared error needs a second key in
  // each change.
  const renderCheckbox = (key: keyof ReasonValues, label: string) => (
    <FormControlLabel
      label={label}
      control={<Checkbox checked={Boolean(values[key])} onChange={(_event, on) => change({ [key]: on })} />}
    />
  );
  // Props after a spread win over the spread ones. That is how the code field replaces the form's
  // own change handler with one that upper-cases the input: typing “doc_incompleta” stores
  // “DOC_INCOMPLETA”. Spaces are not removed here. Keep these overrides below their spreads.
  return (
    <EditorDialog
      title={reason ? 'Editar motivo de revisão' : 'Novo motivo de revisão'}
      saveText={reason ? 'Salvar alterações' : 'Cadastrar motivo'}
      busyText="Salvando..."
      {...form.editor((entered) => onSave(toReasonRequest(entered)))}
      onClose={onClose}
    >
      <TextField
        {...form.field('codigo', 'Identificador único por Portal em letras maiúsculas e sem espaços.')}
        required
        label="Código identificador"
        placeholder="Ex.: DOC_INCOMPLETA, CONFORME, FOTO_ILEGIVEL"
        onChange={({ target }) => change({ codigo: target.value.toLocaleUpperCase('pt-BR') })}
      />
      <TextField
        {...form.field('nome')}
        required
        label="Nome descritivo"
        placeholder="Ex.: Documentação incompleta"
      />
      <TextField
        {...form.field('descricao')}
        multiline
        minRows={2}
        label="Descrição detalhada (opcional)"
        placeholder="Instruções para o revisor sobre quando utilizar este motivo."
      />
      <FieldGroup
        title="Decisões aplicáveis"
        text="Marque em quais decisões este motivo deve estar disponível para o revisor:"
        field="permite_aprovacao"
        error={errors.permite_aprovacao}
      >
        {REASON_DECISIONS.map(({ key, checkboxLabel }) => (
          <FormControlLabel
            key={key}
            label={checkboxLabel}
            control={
              <Checkbox
                checked={values[key]}
                // an error of any of the three decisions belongs to the field `permite_aprovacao`, so each change
                // updates it
                onChange={(_event, on) => change({ permite_aprovacao: values.permite_aprovacao, [key]: on })}
              />
            }
          />
        ))}
      </FieldGroup>
      <FieldGroup
        title="Regras de comentário complementar"
        text="Quando marcado, o revisor não poderá confirmar a decisão sem preencher um comentário complementar explicativo."
      >
        {renderCheckbox('exige_comentario', 'Exigir comentário complementar ao selecionar este motivo')}
      </FieldGroup>
      <FieldGroup text="Quando desativado, este motivo deixa de aparecer em novas decisões, mas continua visível no histórico das revisões já realizadas.">
        {renderCheckbox('ativo', 'Disponível para novas revisões')}
      </FieldGroup>
    </EditorDialog>
  );
}

/**
 * Only the group of decisions passes `field` and `error`; the other two are plain frames around a
 * checkbox.
 */
interface FieldGroupProps {
  title?: string;
  text: string;
  /** The form focuses the group by this name if it has an error. */
  field?: string;
  /**
   * Marks the whole group as invalid and is shown below its children; undefined or an empty text
   * does neither.
   */
  error?: string;
  children: ReactNode;
}

/**
 * A fieldset with a legend makes screen readers announce the title along with the checkboxes.
 * Without `field`, React leaves the data attribute out, so the form can't find the group by name.
 */
function FieldGroup({ title, text, field, error, children }: FieldGroupProps) {
  return (
    <FormControl component="fieldset" error={Boolean(error)} data-form-field={field}>
      {title && <FormLabel component="legend">{title}</FormLabel>}
      <Typography variant="body2" color="textSecondary">
        {text}
      </Typography>
      {children}
      {error && <FormHelperText sx={{ mx: 0 }}>{error}</FormHelperText>}
    </FormControl>
  );
}
