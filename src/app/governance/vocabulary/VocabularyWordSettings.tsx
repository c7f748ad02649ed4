/*
 * Shows a text field for each customisable word, in groups with a heading and a hint. Fields show
 * the form's raw value, so one can be emptied while typing; the default then appears as its
 * placeholder. Each keystroke goes to the editor's form through `change`, and headings taken from
 * the vocabulary follow at once.
 */
import { Box, TextField, Typography } from '@mui/material';
import {
  DEFAULT_FORM,
  type VocabularyTabProps,
  WORD_FIELDS,
  type WordName,
  wordOrDefault,
} from './vocabularyForm';

interface WordGroup {
  /** A word of the vocabulary, or a fixed text. */
  heading: WordName | { text: string };
  /**
   * Also serves as the React key of the group, so it must differ between groups.
   */
  help: string;
  /**
   * Shown in this order, in two columns on wide screens, so a singular and its plural should be
   * neighbours. The seven words of "Operação" fill three rows and leave `rotina` alone in the
   * fourth.
   */
  words: WordName[];
}

const GROUPS: WordGroup[] = [
  {
    heading: 'alvoPlural',
    help: 'Defina os nomes usados nas telas e na importação.',
    words: ['alvoSingular', 'alvoPlural', 'classificacaoSingular', 'classificacaoPlural'],
  },
  {
    heading: { text: 'Operação' },
    help: 'Personalize os nomes dos processos operacionais.',
    words: [
      'execucaoSingular',
      'execucaoPlural',
      'formularioSingular',
      'formularioPlural',
      'revisaoSingular',
      'revisaoPlural',
      'rotina',
    ],
  },
  {
    heading: 'responsaveisPlural',
    help: 'Personalize os nomes no singular e no plural para as telas e a importação.',
    words: ['responsaveisSingular', 'responsaveisPlural'],
  },
];

export function VocabularyWordSettings({ form, change }: VocabularyTabProps) {
  return (
    <>
      <Typography color="textSecondary">Os nomes abaixo são exibidos somente neste portal.</Typography>
      {GROUPS.map(({ heading, help, words }) => (
        <section key={help}>
          <Typography component="h2" variant="h6">
            {typeof heading === 'string' ? wordOrDefault(form, heading) : heading.text}
          </Typography>
          <Typography variant="body2" color="textSecondary" sx={{ mb: 2 }}>
            {help}
          </Typography>
          <Box sx={{ display: 'grid', gridTemplateColumns: { md: '1fr 1fr' }, gap: 2 }}>
            {words.map((name) => (
              <TextField
                key={name}
                size="small"
                autoComplete="off"
                label={WORD_FIELDS[name].label}
                placeholder={DEFAULT_FORM[name]}
                helperText={`Padrão: ${DEFAULT_FORM[name]}`}
                value={form[name]}
                onChange={({ target }) => change({ [name]: target.value })}
              />
            ))}
          </Box>
        </section>
      ))}
    </>
  );
}
