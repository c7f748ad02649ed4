/*
 * Lists the linked users, each with a button to remove them and a star to make them principal, and
 * opens a dialog to add more. The links belong to the parent: every action computes a new list
 * from `links` and passes it to `onChange`, and the rows are derived again on the next render. The
 * only state here is whether the dialog is open. What the user may change is decided in
 * `listLinkedResponsibles`, and `readOnly` further disables the buttons of the rows and hides the
 * one for adding.
 */
import AddIcon from '@mui/icons-material/Add';
import DeleteOutlinedIcon from '@mui/icons-material/DeleteOutlined';
import StarIcon from '@mui/icons-material/Star';
import StarBorderIcon from '@mui/icons-material/StarBorder';
import { Box, List, ListItem, Tooltip, Typography } from '@mui/material';
import { useRef, useState } from 'react';
import type { ResponsibleCandidate, TargetRecord } from '../../../../client/records/target';
import { ignoreSecondClick } from '../../../core/presses/secondClicks';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { ActionButton } from '../../../core/widgets/ActionButton';
import {
  addCoResponsible,
  type ResponsibleChoice,
  removeResponsible,
  setPrincipalResponsible,
} from '../../targetResponsibles';
import { TargetFormSection } from '../TargetFormSection';
import { AddResponsibleDialog } from './AddResponsibleDialog';
import {
  type LinkedResponsible,
  listAddableResponsibles,
  listLinkedResponsibles,
} from './linkedResponsibles';

interface ResponsiblesFieldProps {
  /**
   * The list as it is now in the form. A change shows only once the parent passes the new list
   * back.
   */
  links: ResponsibleChoice[];
  onChange: (links: ResponsibleChoice[]) => void;
  /**
   * May include users who can't be selected. They give a linked row its label but are not offered
   * for adding.
   */
  candidates: ResponsibleCandidate[];
  /** Has the names of responsible users who aren't in `candidates`. */
  record: TargetRecord | null;
  words: PortalWords;
  readOnly: boolean;
}

/** Edits the target's responsible users, and which one is the principal. */
export function ResponsiblesField({
  links,
  onChange,
  candidates,
  record,
  words,
  readOnly,
}: ResponsiblesFieldProps) {
  const [isAdding, setAdding] = useState(false);
  // Stays null while `readOnly` hides the button, hence the optional call when focusing.
  const addButton = useRef<HTMLButtonElement>(null);
  // Needs all three sources: the links decide who is listed, the candidates what may be changed,
  // and the record supplies names that the candidates lack.
  const people = listLinkedResponsibles(links, candidates, record);
  // Empty once every selectable candidate is linked, which disables the button for adding.
  const addable = listAddableResponsibles(links, candidates);

  // Moves the keyboard focus to the button for adding, since it would otherwise be lost along with
  // the row. Only selectable users can be removed, and they become addable again, so that button
  // is enabled once the parent has passed back the shorter list.
  function remove(id: string) {
    onChange(removeResponsible(links, id));
    // waits for the next frame, as the pressed button disappears with its row
    requestAnimationFrame(() => addButton.current?.focus());
  }

  return (
    <TargetFormSection
      title={words.Responsibles}
      action={
        !readOnly && (
          <ActionButton
            ref={addButton}
            label={`Adicionar ${words.Responsible}`}
            disabled={addable.length === 0}
            onClick={() => setAdding(true)}
          >
            <AddIcon />
          </ActionButton>
        )
      }
    >
      <Box sx={{ border: 1, borderColor: 'divider', borderRadius: 1 }}>
        {people.length === 0 && <Typography sx={{ p: 1.5 }}>Nenhum vínculo.</Typography>}
        <List disablePadding aria-label={words.Responsibles} sx={{ maxHeight: 138, overflowY: 'auto' }}>
          {people.map((person) => (
            <ResponsibleRow
              key={person.id}
              person={person}
              word={words.Responsible}
              readOnly={readOnly}
              onRemove={() => remove(person.id)}
              onTogglePrincipal={() => onChange(setPrincipalResponsible(links, person.id))}
            />
          ))}
        </List>
      </Box>
      <AddResponsibleDialog
        open={isAdding}
        people={addable}
        words={words}
        onPick={(id) => onChange(addCoResponsible(links, id))}
        onClose={() => setAdding(false)}
      />
    </TargetFormSection>
  );
}

interface ResponsibleRowProps {
  person: LinkedResponsible;
  /**
   * The portal's word for a responsible user, used in the tooltip, while the button's label has
   * the person's own name.
   */
  word: string;
  readOnly: boolean;
  onRemove: () => void;
  onTogglePrincipal: () => void;
}

/**
 * The labels contain the person's name, so that assistive technology can tell the equal buttons of
 * different rows apart. After a removal the next row moves up to the same place, where a second
 * press would hit another person. `ignoreSecondClick` is attached to the capture phase and so runs
 * before `onRemove`.
 */
function ResponsibleRow({ person, word, readOnly, onRemove, onTogglePrincipal }: ResponsibleRowProps) {
  const { label, isPrincipal, canBeRemoved, canTogglePrincipal } = person;
  return (
    <ListItem disablePadding sx={{ gap: 1 }}>
      <ActionButton
        label={`Remover ${label}`}
        tooltip={canBeRemoved ? `Remover ${word}` : 'Vínculo preservado fora do escopo atual'}
        disabled={readOnly || !canBeRemoved}
        onClickCapture={ignoreSecondClick}
        onClick={onRemove}
      >
        <DeleteOutlinedIcon />
      </ActionButton>
      <Tooltip title={label}>
        <Typography noWrap sx={{ flex: 1 }}>
          {label}
        </Typography>
      </Tooltip>
      <ActionButton
        label={`${isPrincipal ? 'Remover' : 'Definir'} principal ${label}`}
        tooltip={canTogglePrincipal ? principalTooltip(isPrincipal) : PRINCIPAL_KEPT}
        disabled={readOnly || !canTogglePrincipal}
        color={isPrincipal ? 'warning' : 'default'}
        onClick={onTogglePrincipal}
      >
        {isPrincipal ? <StarIcon /> : <StarBorderIcon />}
      </ActionButton>
    </ListItem>
  );
}

/**
 * Explains a disabled star: either this user can't be selected, or the present principal can't be
 * replaced. With `readOnly` alone, the usual tooltip stays.
 */
const PRINCIPAL_KEPT = 'Indicação atual preservada fora do escopo de edição';

/**
 * Names what a press will do, not the present state, so the principal's own star offers the
 * removal.
 */
const principalTooltip = (isPrincipal: boolean) =>
  isPrincipal ? 'Remover indicação de principal' : 'Definir como principal';
