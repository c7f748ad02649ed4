/*
 * Edits which classifications a target is linked to. It keeps neither the links nor the menu's
 * selection itself: both come in as props, and each change goes back through `onChange` as a
 * complete pair. Adding moves the selected entry from the menu to the chips, and deleting a chip
 * returns it to the menu.
 */
import { Box, Button, MenuItem, TextField, Typography } from '@mui/material';
import { useRef } from 'react';
import type { TargetClassification } from '../../../client/records/target';
import type { PortalWords } from '../../core/vocabulary/portalWords';
import { ClassificationChips } from '../../core/widgets/chips/ClassificationChips';
import { TargetFormSection } from './TargetFormSection';

interface ClassificationsFieldProps {
  /** Active classifications. Links to inactive ones are kept, but not shown. */
  classifications: TargetClassification[];
  /**
   * May hold ids that `classifications` lacks. They get no chip, but stay in the list because
   * linking and unlinking both start from the whole of it.
   */
  linkedIds: string[];
  /** Selected in the menu, but not added yet. */
  chosen: string;
  /**
   * Takes both values at once, so that adding a link and clearing the menu is a single change for
   * the parent.
   */
  onChange: (linkedIds: string[], chosen: string) => void;
  words: PortalWords;
  readOnly: boolean;
}

export function ClassificationsField({
  classifications,
  linkedIds,
  chosen,
  onChange,
  words,
  readOnly,
}: ClassificationsFieldProps) {
  // Only `focus()` is needed here, as the ref of a MUI select is a handle and not a plain input
  // element.
  const select = useRef<{ focus(): void }>(null);
  const isLinked = ({ id }: TargetClassification) => linkedIds.includes(id);
  const free = classifications.filter((item) => !isLinked(item));

  // Needs a non-empty `chosen`, which the disabled button ensures. With links ['a'] and 'b'
  // chosen, the parent receives ['a', 'b'] and ''.
  function link() {
    onChange([...linkedIds, chosen], '');
    // Clearing the selection disables the button just pressed, so the focus moves to the menu for
    // the next choice.
    select.current?.focus();
  }

  // Passes `chosen` on unchanged, so removing a chip doesn't discard a selection that is still to
  // be added.
  function unlink({ id }: TargetClassification) {
    onChange(
      linkedIds.filter((linked) => linked !== id),
      chosen,
    );
    // The deleted chip disappears and would take the keyboard focus with it.
    select.current?.focus();
  }

  return (
    <TargetFormSection title={`Vínculos de ${words.Classifications} — ${words.Target}`}>
      <Typography color="textSecondary">
        Associe uma ou mais entradas de {words.Classifications} para segmentar o registro atual.
      </Typography>
      <Box sx={{ display: 'flex', gap: 1 }}>
        <TextField
          select
          fullWidth
          disabled={readOnly}
          inputRef={select}
          label={`Adicionar ${words.classification}`}
          value={chosen}
          onChange={({ target }) => onChange(linkedIds, target.value)}
          slotProps={{
            select: { displayEmpty: true },
            inputLabel: { shrink: true },
          }}
        >
          <MenuItem value="">Selecione</MenuItem>
          {free.map(({ id, nome }) => (
            <MenuItem key={id} value={id}>
              {nome}
            </MenuItem>
          ))}
        </TextField>
        {!readOnly && (
          <Button variant="outlined" disabled={!chosen} onClick={link}>
            Adicionar
          </Button>
        )}
      </Box>
      <ClassificationChips
        wraps
        classifications={classifications.filter(isLinked)}
        maxVisible={12}
        emptyLabel={`Nenhum vínculo em ${words.classifications}.`}
        onDelete={readOnly ? undefined : unlink}
      />
    </TargetFormSection>
  );
}
