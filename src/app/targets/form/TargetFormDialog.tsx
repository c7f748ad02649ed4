/*
 * Shows the form for creating, editing or viewing a target in a dialog. `useTargetForm` holds the
 * values, and the sections read them and report changes through it, so nothing reaches `onSave`
 * except by way of the form's editor props. The lists of classifications and responsibles are only
 * the options to choose from. Closing unmounts the editor and thereby drops its unsaved values.
 */
import { TextField } from '@mui/material';
import type {
  ClassificationRecord,
  ResponsibleCandidate,
  TargetRecord,
  TargetSave,
} from '../../../client/records/target';
import { lowerFirst } from '../../../text/words/casing';
import { usePortalWords } from '../../core/vocabulary/usePortalWords';
import { EditorDialog } from '../../core/widgets/dialogs/EditorDialog';
import { SwitchWithHelp } from '../../core/widgets/forms/fields/SwitchWithHelp';
import { ClassificationsField } from './ClassificationsField';
import { ResponsiblesField } from './responsibles/ResponsiblesField';
import { FieldRow, TargetFormSection } from './TargetFormSection';
import { TargetLocationFields } from './TargetLocationFields';
import { useTargetForm } from './useTargetForm';

/**
 * Shared by the dialog and its inner editor. `open` isn't part of it, as the editor exists only
 * while the dialog is open.
 */
interface TargetFormProps {
  /** Null for a new target. */
  initial: TargetRecord | null;
  /**
   * Options for the classifications section. The target's own links are ids in the form's values.
   */
  classifications: ClassificationRecord[];
  /**
   * People who can be offered as responsible. Those already linked are in the form's
   * `responsaveis`.
   */
  responsibles: ResponsibleCandidate[];
  readOnly?: boolean;
  /** Disables the form while its options are loading. */
  busy?: boolean;
  /**
   * Handed to the dialog as it is. The parent has to set `open` to false, as nothing here closes
   * the form by itself.
   */
  onClose: () => void;
  /** Rejects when the target could not be saved. */
  onSave: (target: TargetSave) => Promise<void>;
}

/** Creates or edits a target. Mounted at each opening, to start with fresh values. */
export function TargetFormDialog({ open, ...form }: TargetFormProps & { open: boolean }) {
  // The condition has to stay outside the editor: its hooks then start anew at each opening, with
  // the current `initial`. If the editor stayed mounted, it would keep the state of the previous
  // target.
  return open && <TargetFormEditor {...form} />;
}

/**
 * Kept apart from the dialog because hooks can't be called conditionally within one component.
 */
function TargetFormEditor(props: TargetFormProps) {
  const { initial, classifications, responsibles, readOnly = false, busy } = props;
  const words = usePortalWords(lowerFirst);
  // `readOnly` goes into the form too, since the coordinate fields read it from there to leave out
  // their capture button.
  const form = useTargetForm(initial, words.Target, readOnly);
  // `change` takes just the values that differ. The classifications section uses it to set the
  // links and the menu's selection together, so the two can't get out of step.
  const { values, field, change } = form;
  // `readOnly` is tested first, so an existing target opened for viewing is titled “Visualizar”
  // and not “Editar”. Only an editable form without `initial` gets “Criar”.
  const task = readOnly ? 'Visualizar' : initial ? 'Editar' : 'Criar';

  // The props from `form.editor` are spread last, so they would win over any of the same name
  // written above them.
  return (
    <EditorDialog
      title={`${task} ${words.Target}`}
      maxWidth="md"
      saveText="Gravar"
      readOnly={readOnly}
      busy={busy}
      onClose={props.onClose}
      {...form.editor(props.onSave)}
    >
      <TargetFormSection title={`Dados principais — ${words.Target}`}>
        <FieldRow columns={2}>
          <TextField {...field('nome')} required label="Nome/descrição" />
          <TextField
            {...field('codigo_externo')}
            required
            label={`Código de identificação — ${words.Target}`}
          />
        </FieldRow>
      </TargetFormSection>
      <ResponsiblesField
        links={values.responsaveis}
        onChange={(responsaveis) => change({ responsaveis })}
        candidates={responsibles}
        record={initial}
        words={words}
        readOnly={readOnly}
      />
      <TargetFormSection title="Dados complementares">
        <FieldRow columns={3}>
          <TextField {...field('cpf_cnpj')} label="CPF/CNPJ" />
          <TextField {...field('contato_nome')} label="Contato" />
          <TextField {...field('contato_telefone')} type="tel" label="Telefone" />
        </FieldRow>
      </TargetFormSection>
      <TargetLocationFields form={form} words={words} />
      <TextField {...field('descricao')} multiline minRows={3} label="Observações" />
      <ClassificationsField
        classifications={classifications}
        linkedIds={values.classificacao_ids}
        chosen={values.chosenClassification}
        onChange={(classificacao_ids, chosenClassification) =>
          change({ classificacao_ids, chosenClassification })
        }
        words={words}
        readOnly={readOnly}
      />
      <SwitchWithHelp {...form.flag('ativo')} label="Ativo" disabled={readOnly} />
    </EditorDialog>
  );
}
