/*
 * Lets an administrator choose which fields and sections the detail page of a target shows. Both
 * grids read their state from the shared form and report each click through `change`, so nothing
 * is saved here. Labels with a customisable word use the form's present value, and so follow edits
 * that aren't saved yet.
 */
import { Button, Typography } from '@mui/material';
import { TARGET_DETAIL_FIELD_KEYS } from '../../../client/records/portal';
import { CheckboxGrid } from './CheckboxGrid';
import {
  DEFAULT_FORM,
  type DetailField,
  type VocabularyForm,
  type VocabularyTabProps,
  wordOrDefault,
} from './vocabularyForm';

/** Without the fields for responsible users, which are switched as one section. */
const LABELS: Partial<Record<DetailField, string>> = {
  cpf_cnpj: 'CPF/CNPJ',
  contato: 'Contato',
  telefone: 'Telefone',
  raio_tolerancia: 'Raio de tolerância',
  endereco: 'Endereço',
  cidade_uf: 'Cidade/UF',
  geolocalizacao: 'Geolocalização',
  observacoes: 'Observações',
};

/**
 * The keys that the restore button sets back. The words and the list's columns belong to the same
 * form but keep their edits.
 */
const SWITCHES = [...TARGET_DETAIL_FIELD_KEYS, 'ocultarSemValor', 'responsaveisVisivel'] as const;

export function TargetDetailSettings({ form, change }: VocabularyTabProps) {
  // The form also holds words and a list of columns, so only a value that is exactly `true` ticks
  // a box.
  const buildEntries = (labels: Partial<Record<keyof VocabularyForm, string>>) =>
    Object.entries(labels).map(([key, label]) => ({
      key,
      label,
      isChosen: form[key as keyof VocabularyForm] === true,
    }));
  const changeSwitch = (key: string, isOn: boolean) => change({ [key]: isOn });
  return (
    <>
      <div>
        <Typography component="h2" variant="h6">
          Campos visíveis
        </Typography>
        <Typography variant="body2" color="textSecondary">
          Controla somente os campos de Dados principais. Cadastro e edição continuam disponíveis.
        </Typography>
      </div>
      <CheckboxGrid
        entries={buildEntries({ ...LABELS, classificacoes: wordOrDefault(form, 'classificacaoPlural') })}
        onChange={changeSwitch}
      />
      <CheckboxGrid
        entries={buildEntries({
          ocultarSemValor: 'Ocultar campos vazios',
          responsaveisVisivel: `Exibir seção: ${wordOrDefault(form, 'responsaveisPlural')}`,
        })}
        onChange={changeSwitch}
      />
      <Button
        variant="outlined"
        onClick={() => change(Object.fromEntries(SWITCHES.map((key) => [key, DEFAULT_FORM[key]])))}
        sx={{ alignSelf: 'start' }}
      >
        Restaurar padrão
      </Button>
    </>
  );
}
