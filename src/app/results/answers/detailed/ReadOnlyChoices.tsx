/*
 * Renders a question's options as a wrapping list with checkbox or radio icons that take no input.
 * The caller decides which options are chosen; nothing here limits a single-choice question to
 * one.
 */
import CheckBoxIcon from '@mui/icons-material/CheckBox';
import CheckBoxBlankIcon from '@mui/icons-material/CheckBoxOutlineBlank';
import RadioCheckedIcon from '@mui/icons-material/RadioButtonChecked';
import RadioUncheckedIcon from '@mui/icons-material/RadioButtonUnchecked';
import { Box } from '@mui/material';

interface ReadOnlyChoicesProps {
  /**
   * `key` must be unique within the list, as React tells the items apart by it; labels may repeat.
   */
  choices: { key: string; label: string; isChosen: boolean }[];
  /** Whether the question allows several options. */
  isMultiple: boolean;
}

/** Lists all options, with the chosen ones marked and the others greyed out. */
export function ReadOnlyChoices({ choices, isMultiple }: ReadOnlyChoicesProps) {
  // The names are capitalised because JSX would read a lowercase tag as an HTML element.
  const [Chosen, Other] = isMultiple
    ? [CheckBoxIcon, CheckBoxBlankIcon]
    : [RadioCheckedIcon, RadioUncheckedIcon];
  // Without any choice, all options keep the normal colour. With one of three chosen, the other
  // two turn grey.
  const hasChoice = choices.some(({ isChosen }) => isChosen);
  return (
    <Box component="ul" sx={{ display: 'flex', flexWrap: 'wrap', gap: 1, m: 0, p: 0, listStyle: 'none' }}>
      {choices.map(({ key, label, isChosen }) => (
        <Box
          key={key}
          component="li"
          sx={{
            display: 'flex',
            gap: 0.5,
            px: 1,
            py: 0.5,
            border: 1,
            borderColor: isChosen ? 'primary.main' : 'divider',
            borderRadius: 1,
            fontWeight: isChosen ? 700 : undefined,
            color: hasChoice && !isChosen ? 'text.secondary' : undefined,
            overflowWrap: 'anywhere',
          }}
        >
          {isChosen ? (
            <Chosen fontSize="small" color="primary" titleAccess="Escolhida" />
          ) : (
            <Other fontSize="small" aria-hidden />
          )}
          {label}
        </Box>
      ))}
    </Box>
  );
}
