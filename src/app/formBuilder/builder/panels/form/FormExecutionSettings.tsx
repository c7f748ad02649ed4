/*
 * Renders the settings for geolocation, score display and review, followed by a summary of who may
 * see the form. The radio buttons and switches only change the edits held by the parent, which
 * also saves them. Visibility is different: it is loaded by a query of its own and merely
 * described here, and its button hands over to the parent.
 */
import {
  Box,
  Button,
  FormControl,
  FormControlLabel,
  FormHelperText,
  FormLabel,
  Radio,
  RadioGroup,
  Typography,
} from '@mui/material';
import { useQuery } from '@tanstack/react-query';
import type { FormRecord, FormSettings } from '../../../../../form/authoring/records';
import { type GeolocationMode, geolocationMode } from '../../../../../form/records/formRecords';
import { parse } from '../../../../../text/data/schema';
import { inflect } from '../../../../../text/words/agreement';
import { capitalizeWord } from '../../../../../text/words/casing';
import { usePortalWords } from '../../../../core/vocabulary/usePortalWords';
import { SwitchWithHelp } from '../../../../core/widgets/forms/fields/SwitchWithHelp';
import { formVisibilityQuery } from '../../visibility/visibilityQueries';
import { createFieldPropBuilders, type RecordEditing } from '../createFieldPropBuilders';
import { describeFormVisibility } from './formSettings';

/**
 * The keys are the values kept in `geolocalizacao_modo`, and their order here is the order of the
 * radio buttons. The Record type makes the compiler demand a label for each mode.
 */
const GEOLOCATION_CHOICES: Record<GeolocationMode, string> = {
  NAO_EXIGE: 'Não capturar localização',
  EXIGE_FINALIZACAO: 'Capturar ao finalizar',
  EXIGE_INICIO_E_FINALIZACAO: 'Capturar no início e ao finalizar',
};

interface FormExecutionSettingsProps {
  /**
   * Contains the edits not saved yet, so the switches show what the user has chosen, not what is
   * stored.
   */
  editing: RecordEditing<FormSettings>;
  /**
   * Supplies the id for the visibility query and is described together with its result. The fields
   * above take their values from `editing` instead.
   */
  form: FormRecord;
  onManageVisibility: () => void;
}

/** Settings for filling and reviewing the form, and for who may fill it. */
export function FormExecutionSettings({ editing, form, onManageVisibility }: FormExecutionSettingsProps) {
  const words = usePortalWords();
  const [execution, review] = [capitalizeWord(words.Execution), capitalizeWord(words.Review)];
  // `data` is undefined until the response arrives, and stays so if the first load fails. The
  // description is rendered in these cases too, from the form alone.
  const visibility = useQuery(formVisibilityQuery(form.id));
  // `change` is needed besides the builders because one switch writes two fields. Switching off
  // `exige_revisao_superior` also sets `dispensar_revisao_quando_executor_revisor` to false, in a
  // single call, as the dependent switch disappears and could no longer be switched off by the
  // user. Switching it on sends only `exige_revisao_superior: true`.
  const { values, disabled, change } = editing;
  // The radio group borrows just `onChange` from `text`, as a radio button's change event carries
  // the chosen mode in `target.value` like a text field's.
  const { text, flag } = createFieldPropBuilders(editing);

  // The order of props matters for the review switch: its own `onChange` comes after the spread of
  // `flag` and so replaces the one that would write a single field.
  return (
    <>
      <FormControl disabled={disabled}>
        <FormLabel id="captura-de-localizacao">Geolocalização</FormLabel>
        <RadioGroup
          aria-labelledby="captura-de-localizacao"
          value={parse(geolocationMode, values.geolocalizacao_modo)}
          onChange={text('geolocalizacao_modo').onChange}
        >
          {Object.entries(GEOLOCATION_CHOICES).map(([mode, label]) => (
            <FormControlLabel key={mode} value={mode} control={<Radio />} label={label} />
          ))}
        </RadioGroup>
        <FormHelperText sx={{ mx: 0 }}>
          A captura será realizada quando disponível e não impedirá a execução web.
        </FormHelperText>
      </FormControl>
      <SwitchWithHelp
        {...flag('mostrar_pontuacao')}
        label={`Mostrar pontuação após finalizar ${execution}`}
        caption="Permite visualizar a pontuação e o percentual obtido logo após a finalização."
      />
      <SwitchWithHelp
        {...flag('exige_revisao_superior')}
        label={`Exigir ${review} ao finalizar ${execution}`}
        caption={`Ao finalizar, ${execution} será ${inflect('encaminhada', words.execution)} para ${review}.`}
        onChange={(isOn) =>
          change({
            exige_revisao_superior: isOn,
            ...(!isOn && { dispensar_revisao_quando_executor_revisor: false }),
          })
        }
      />
      {values.exige_revisao_superior && (
        <Box sx={{ pl: 3 }}>
          <SwitchWithHelp
            {...flag('dispensar_revisao_quando_executor_revisor')}
            label={`Dispensar ${review} quando executor e revisor forem a mesma pessoa`}
            caption="Se o executor também for o primeiro revisor da hierarquia, esta etapa será dispensada. Se desativado, o sistema buscará o próximo superior válido. A autorrevisão nunca é permitida."
          />
        </Box>
      )}
      <div>
        <Typography variant="subtitle2" component="h3">
          Visibilidade operacional
        </Typography>
        <Typography variant="body2" color="textSecondary" sx={{ mb: 1 }}>
          {describeFormVisibility(form, visibility.data)}
        </Typography>
        <Button fullWidth variant="outlined" disabled={disabled} onClick={onManageVisibility}>
          Configurar visibilidade operacional
        </Button>
      </div>
    </>
  );
}
